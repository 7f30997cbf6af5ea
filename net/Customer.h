#pragma once

#include <string>
#include <string_view>

// The name in which an account signs what it wants of services: purchases, codes, the forum. It is another one than at the
// login, where the host chooses what is signed. Else a foreign host could have receipts signed there.
inline std::string customerName(std::string_view account)
{
    return "customer " + std::string{account};
}

// The text that a customer signs: it counts for this service alone, and for some minutes.
inline std::string customerText(std::string_view service, std::string_view seconds, std::string_view data)
{
    std::string text{service};
    return text.append("\n").append(seconds).append("\n").append(data);
}
