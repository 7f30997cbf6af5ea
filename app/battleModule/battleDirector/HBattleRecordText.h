#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "app/battleModule/battleDirector/HBattleRecord.h"

// A whole record as text, to be kept in a file and played again. Numbers have up to 14 digits there.
std::string recordText(const HRecordList& record);

// The casts of a report, in the same form.
std::string castsText(const std::vector<CheckRecord>& casts);

// Nothing for a text that isn't a record.
std::optional<HRecordList> readRecordText(std::string_view text);
