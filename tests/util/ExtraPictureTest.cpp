/*
 * Checks how missing pictures are fetched, unpacked and shown, with the network replaced by a
 * function and time by a virtual clock. The helpers build a real one-file zip archive in memory,
 * and World hands it out as the service's answer. A test sets the answer, asks the atlas for a
 * frame, which starts the wait, and then advances the scheduler to let the download happen. World
 * also counts the requests, so the tests can tell how often the service was asked.
 */
#include "app/models/httpnet/HttpCmd.h"
#include "app/resmgr/ExtraPictures.h"
#include "app/resmgr/ZipArchive.h"
#include "engine/base/Files.h"
#include "engine/base/Scheduler.h"
#include "engine/graphics/Atlas.h"
#include "engine/graphics/PngFile.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "launcher/Launcher.h"
#include "tests/TemporaryFolder.h"

#include <zlib.h>

#include <filesystem>

using namespace std::chrono_literals;

namespace {

// Writes the lowest byte first, as the zip format wants its numbers: 0x1234 in two bytes becomes
// 0x34, 0x12.
std::string bytes(std::uint32_t value, int length)
{
    std::string text;
    for (int i = 0; i < length; ++i)
        text += char(value >> (8 * i));
    return text;
}

std::string deflated(const std::string& content)
{
    std::string packed(compressBound(content.size()) + 16, '\0');
    z_stream stream{};
    // Negative window bits give a raw deflate stream without the zlib header and trailer, which is
    // what a zip entry holds.
    deflateInit2(&stream, 9, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(content.data()));
    stream.avail_in = uInt(content.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = uInt(packed.size());
    // One call has to finish the stream, so the buffer was sized by compressBound with some room
    // to spare.
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::string zipOf(const std::string& name, const std::string& content)
{
    const std::string packed = deflated(content);
    const auto checksum = std::uint32_t(crc32(0, reinterpret_cast<const Bytef*>(content.data()), uInt(content.size())));
    // These fields stand in the same order in the local header and in the central directory:
    // method 8 for deflate, time and date, checksum, both sizes, and the lengths of name and extra
    // field.
    const std::string common = bytes(8, 2) + bytes(0, 4) + bytes(checksum, 4) + bytes(std::uint32_t(packed.size()), 4) +
                               bytes(std::uint32_t(content.size()), 4) + bytes(std::uint32_t(name.size()), 2) + bytes(0, 2);
    const std::string file = "PK\3\4" + bytes(20, 2) + bytes(0, 2) + common + name + packed;
    const std::string entry =
        "PK\1\2" + bytes(20, 2) + bytes(20, 2) + bytes(0, 2) + common + bytes(0, 2) + bytes(0, 2) + bytes(0, 2) + bytes(0, 4) + bytes(0, 4) + name;
    // The end record says where the directory begins, which is right behind the single file, so
    // that offset is the file's size.
    return file + entry + "PK\5\6" + bytes(0, 4) + bytes(1, 2) + bytes(1, 2) + bytes(std::uint32_t(entry.size()), 4) +
           bytes(std::uint32_t(file.size()), 4) + bytes(0, 2);
}

std::string examplePicture()
{
    const TemporaryFolder folder;
    const auto file = folder.path / "example.png";
    std::vector<std::uint32_t> pixels(30 * 20, 0xFF3366CC);
    engine::savePng(file, 30, 20, pixels);
    return engine::readFile(file);
}

// A game without a single picture, and a service that may have one.
struct World {
    World()
    {
        engine::useScheduler(std::make_unique<engine::Scheduler>(engine::Clock::Kind::Virtual));
        std::filesystem::remove_all(folder());
        engine::usePictures(&atlas);
        Launcher::setSetting("request_res_zip", "http://pictures/?");
        // The answer is read at the time of each request, so a test may change it later. The
        // function holds this object's address, and the destructor must therefore take it out of
        // HttpCmd again.
        HttpCmd::useService([this](const std::string&) {
            ++requests;
            return HttpCmd::Reply{200, answer};
        });
        extra.add("icons/770001.png");
    }
    ~World()
    {
        engine::usePictures(nullptr);
        HttpCmd::useService({});
        Launcher::setSetting("request_res_zip", "");
        std::filesystem::remove_all(folder());
    }
    static std::filesystem::path folder() { return Launcher::writablePath() / Launcher::upd / "icons"; }

    std::string answer;
    int requests = 0;
    engine::Atlas atlas{"no such folder"};
    ExtraPictures extra;
};

}

TEST_CASE("a picture that comes late takes the place of its tile")
{
    World world;
    world.answer = zipOf("icons/770001.png", examplePicture());
    // The reference is kept across the download on purpose: the same frame has to change in place
    // for those who already hold it.
    const engine::Frame& frame = engine::pictures().frame("770001.pvr.ccz");
    engine::pictures().frame("nobody has this");
    CHECK(frame.missing);
    REQUIRE(frame.sign);
    CHECK(frame.sign->name == "indicator");
    auto& image = engine::screen().root().add<engine::Image>("770001");
    CHECK(image.width() == 64);
    engine::scheduler().advance(1s);
    CHECK(!frame.missing);
    CHECK(image.size() == engine::Size{30, 20});
    image.remove();
    // The frame and the image share one request, and the name that nobody has causes none.
    CHECK(world.requests == 1);
}

TEST_CASE("what is no picture is asked for a few times, and never kept")
{
    World world;
    // Three bad answers: no archive at all, an archive without the wanted name, and the right name
    // with content that is no picture.
    for (const std::string& answer :
         {std::string("no archive"), zipOf("icons/other.png", examplePicture()), zipOf("icons/770001.png", "#!/bin/sh")}) {
        world.answer = answer;
        const engine::Frame& frame = engine::pictures().frame("770001");
        CHECK(frame.sign);
        engine::scheduler().advance(40s);
        CHECK(frame.missing);
        CHECK_FALSE(frame.sign);  // nothing turns for ever
        CHECK_FALSE(engine::pictures().frame("770001").sign);
        engine::scheduler().advance(1min);
        CHECK(std::filesystem::exists(World::folder() / "770001.png") == false);
    }
    // Each of the three answers is asked for four times; the minute at the end of a round lets the
    // next one start afresh.
    CHECK(world.requests == 3 * 4);
}

TEST_CASE("a damaged archive gives nothing")
{
    const std::string content(5000, 'x');
    const std::string archive = zipOf("a/b.txt", content);
    CHECK(readFromZip(archive, "a/b.txt", 9000) == content);
    CHECK(!readFromZip(archive, "a/b.txt", 4000));
    CHECK(!readFromZip(archive, "../b.txt", 9000));
    // Every single byte is changed once. Some, such as those of the date, do not touch the
    // content, so the true content is accepted as well as nothing, but never a third thing. Every
    // shortened archive lacks part of its end record and must give nothing.
    for (std::size_t i = 0; i < archive.size(); ++i) {
        std::string damaged = archive;
        damaged[i] = char(damaged[i] ^ 0x5A);
        const auto read = readFromZip(damaged, "a/b.txt", 9000);
        CHECK((!read || *read == content));
        CHECK(!readFromZip(std::string_view(archive).substr(0, i), "a/b.txt", 9000));
    }
}
