#pragma once

#include "host/core/Request.h"
#include "proto/MailPB.pb.h"

#include <cstdint>
#include <optional>
#include <span>

// A player's letters as they are kept, for the features of the post office.
namespace letters {

std::optional<tutorial::Mail> find(const Request& request, std::int64_t id);
std::optional<tutorial::Mail> findKept(const Request& request, std::int64_t id);

// Players who are named in a letter are known before it comes.
void introduceNamed(Request& reader, std::span<const tutorial::Mail* const> letters);

}
