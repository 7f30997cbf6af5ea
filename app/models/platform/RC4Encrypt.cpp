/*
 * Enciphers a text with the key that the settings hold.
 */
#include "app/models/platform/RC4Encrypt.h"

#include "launcher/Launcher.h"
#include "net/StreamCipher.h"

std::string RC4Encrypt::Encrypt(std::string_view text)
{
    return enciphered(text, Launcher::setting("cipherKey"));
}
