/*
 * Takes one named file out of a zip archive that lies in memory. readFromZip finds the end record,
 * follows it to the directory and walks the entries until the name fits; content then finds the
 * data, unpacks it and compares its checksum. Numbers are read without trust in the offsets, so a
 * damaged archive ends in an empty result.
 */
#include "app/resmgr/ZipArchive.h"

#include <zlib.h>

#include <cstdint>

namespace {

constexpr std::string_view entryMark{"PK\1\2", 4};
constexpr std::string_view fileMark{"PK\3\4", 4};
constexpr std::string_view endMark{"PK\5\6", 4};
constexpr std::size_t entryLength = 46;
constexpr std::size_t fileHeadLength = 30;
constexpr std::size_t endLength = 22;

enum Method : std::uint16_t { Stored = 0, Deflated = 8 };

// Reads numbers, lowest byte first. What lies beyond the end is 0 and fails the checks that follow.
std::uint32_t number(std::string_view bytes, std::size_t at, std::size_t length)
{
    // The bytes 34 12 (hex) give 0x1234: the loop begins with the last byte, 12, shifts it up and
    // adds 34.
    std::uint32_t value = 0;
    for (std::size_t i = length; i-- > 0;)
        value = value << 8 | (at + i < bytes.size() ? static_cast<unsigned char>(bytes[at + i]) : 0u);
    return value;
}

bool hasMark(std::string_view bytes, std::size_t at, std::string_view mark)
{
    // The position is compared first because substr throws when it lies beyond the end.
    return at <= bytes.size() && bytes.substr(at).starts_with(mark);
}

std::optional<std::string> inflated(std::string_view packed, std::size_t size)
{
    std::string content(size, '\0');
    z_stream stream{};
    // Negative window bits tell zlib that the data is raw, without a header of its own.
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK)
        return {};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
    stream.avail_in = static_cast<uInt>(packed.size());
    stream.next_out = reinterpret_cast<Bytef*>(content.data());
    stream.avail_out = static_cast<uInt>(content.size());
    const int result = inflate(&stream, Z_FINISH);
    // The buffer has exactly the announced size. Longer data can't reach the end of the stream,
    // and shorter data fails the comparison of lengths.
    const bool isWhole = result == Z_STREAM_END && stream.total_out == size;
    inflateEnd(&stream);
    return isWhole ? std::optional{std::move(content)} : std::nullopt;
}

std::optional<std::string> content(std::string_view archive, std::size_t entry, std::size_t largest)
{
    const std::size_t method = number(archive, entry + 10, 2);
    const std::uint32_t checksum = number(archive, entry + 16, 4);
    const std::size_t packedSize = number(archive, entry + 20, 4);
    const std::size_t size = number(archive, entry + 24, 4);
    const std::size_t file = number(archive, entry + 42, 4);
    // The size is checked before inflated reserves that much memory.
    if (size > largest || !hasMark(archive, file, fileMark))
        return {};
    // The lengths of name and extra field are read again from the file's own head, as they may
    // differ from those in the directory.
    const std::size_t begin = file + fileHeadLength + number(archive, file + 26, 2) + number(archive, file + 28, 2);
    // `begin` is tested first, so the subtraction can't wrap around.
    if (begin > archive.size() || packedSize > archive.size() - begin)
        return {};
    const std::string_view packed = archive.substr(begin, packedSize);
    std::optional<std::string> found;
    if (method == Stored && packedSize == size)
        found = std::string{packed};
    else if (method == Deflated)
        found = inflated(packed, size);
    if (found && crc32(0, reinterpret_cast<const Bytef*>(found->data()), static_cast<uInt>(found->size())) != checksum)
        return {};
    return found;
}

}

std::optional<std::string> readFromZip(std::string_view archive, std::string_view name, std::size_t largest)
{
    const std::size_t end = archive.rfind(endMark);
    if (end == std::string_view::npos || archive.size() - end < endLength)
        return {};
    std::size_t entry = number(archive, end + 16, 4);
    while (hasMark(archive, entry, entryMark)) {
        const std::size_t nameLength = number(archive, entry + 28, 2);
        if (archive.substr(std::min(entry + entryLength, archive.size()), nameLength) == name)
            return content(archive, entry, largest);
        // Each round moves on by at least 46 bytes, and past the end hasMark fails, so the walk
        // comes to a stop.
        entry += entryLength + nameLength + number(archive, entry + 30, 2) + number(archive, entry + 32, 2);
    }
    return {};
}
