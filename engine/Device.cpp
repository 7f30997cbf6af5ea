/*
 * Answers from the environment, OpenSSL and the C library's calendar; the functions share no
 * state.
 */
#include "engine/Device.h"

#include "engine/base/Hexadecimal.h"

#include <openssl/evp.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <ctime>

namespace engine {

std::string deviceLanguage()
{
    // The first variable that names a language wins. "C" and "POSIX" name none, so the search goes
    // on to the next, and ends at "en".
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        if (!value || !*value)
            continue;
        std::string language(value);
        // "de_DE.UTF-8" becomes "de-de" and ends as "de"; "zh_TW.UTF-8" becomes "zh-tw" and stays
        // whole.
        language = language.substr(0, language.find_first_of(".@"));
        std::ranges::transform(language, language.begin(), [](unsigned char letter) { return char(std::tolower(letter)); });
        std::ranges::replace(language, '_', '-');
        if (language.starts_with("zh"))
            return language == "zh-tw" || language == "zh-hk" || language == "zh-mo" ? "zh-tw" : "zh-cn";
        if (language != "c" && language != "posix")
            return language.substr(0, 2);
    }
    return "en";
}

std::string md5(std::string_view content)
{
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest{};
    unsigned length = 0;
    EVP_Digest(content.data(), content.size(), digest.data(), &length, EVP_md5(), nullptr);
    // The buffer has room for the longest digest; only the 16 bytes that MD5 fills are passed on.
    return hexadecimal({digest.data(), length});
}

CalendarTime localTime(std::chrono::system_clock::time_point time)
{
    const std::time_t seconds = std::chrono::system_clock::to_time_t(time);
    std::tm parts{};
    localtime_r(&seconds, &parts);
    // std::tm counts years from 1900 and months from 0.
    return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour, parts.tm_min, parts.tm_sec, parts.tm_wday};
}

}  // namespace engine
