/*
 * Takes a web address apart and passes it to the page registered under its path. Values from the
 * address overwrite those of the same name in the form, and an unknown path gives 404.
 */
#include "host/web/WebPage.h"

#include <algorithm>
#include <charconv>

namespace {

// "%41" becomes "A" and "+" a space. A "%" without two hex digits behind it, as in "%4z", stays as
// it is.
std::string decoded(std::string_view text)
{
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        unsigned char letter = 0;
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(text.data() + i + 1, text.data() + i + 3, letter, 16).ptr == text.data() + i + 3) {
            plain += static_cast<char>(letter);
            i += 2;
        } else {
            plain += text[i] == '+' ? ' ' : text[i];
        }
    }
    return plain;
}

} // namespace

WebReply answerWeb(Host& host, std::string_view address, WebQuery form)
{
    const std::size_t mark = address.find('?');
    const std::string_view path = address.substr(0, mark);
    std::string_view query = mark == std::string_view::npos ? std::string_view{} : address.substr(mark + 1);
    while (!query.empty()) {
        const std::string_view part = query.substr(0, query.find('&'));
        // The last part has no "&" behind it, so the step is capped at what is left.
        query.remove_prefix(std::min(query.size(), part.size() + 1));
        const std::size_t equals = part.find('=');
        if (equals != std::string_view::npos)
            form[decoded(part.substr(0, equals))] = decoded(part.substr(equals + 1));
    }
    // Set after the query was read, so that no "service" in it can replace the path. Signed pages
    // look themselves up by this value.
    form["service"] = path;  // whatever the question itself says
    for (const WebPage* page : WebPage::all())
        if (page->path == path)
            return page->answer(host, form);
    return {404, ""};
}
