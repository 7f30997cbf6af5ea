#include "app/models/platform/SignedForm.h"

#include "app/models/login/AccountProof.h"
#include "app/models/platform/RC4Encrypt.h"
#include "net/Customer.h"

std::vector<std::pair<std::string, std::string>> signedForm(std::string_view text, std::string_view account)
{
    const std::string data = RC4Encrypt::Encrypt(text);
    return {{"data", data}, {"sign", proveAccount(customerName(account), data)}};
}
