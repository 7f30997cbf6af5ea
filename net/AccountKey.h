#pragma once

#include <array>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

// The secret that proves whose account it is. It never leaves the player's own file: the host keeps its public half and
// has a new challenge signed at every connection, so a proof that somebody overheard is worth nothing.
class AccountKey {
public:
    static AccountKey make();
    static AccountKey loadOrMake(const std::filesystem::path& file);  // readable by its owner alone

    std::string prove(std::string_view account, std::string_view challenge) const;

private:
    std::array<char, 32> secret_{};
};

// The public half that signed the proof, or nothing when it doesn't fit the account and the challenge.
std::optional<std::string> checkProof(std::string_view account, std::string_view challenge, std::string_view proof);
