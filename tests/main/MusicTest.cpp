/*
 * Follows the speaker's music through the city, the movie, the map and a battle. The music is held
 * by reference, so each check reads what plays at that moment.
 */
#include "tests/main/MainScreen.h"

#include "app/constant/WholeDefineSound.h"
#include "app/util/Scenes.h"
#include "app/util/Sounds.h"
#include "app/views/battle/BattleScenes.h"
#include "engine/sound/Speaker.h"

using namespace std::chrono_literals;

TEST_CASE("each place has its music, also for those who come back to it")
{
    TestScreen game;
    const auto& music = engine::speaker().music();
    CHECK(music == SoundFile::Music_City);
    app::enterScene("MovieScene");
    CHECK(music == SoundFile::Music_Movie);
    game.wait(1s);
    game.tap("btn_skip");
    game.wait(3s);
    CHECK(music == SoundFile::Music_City);

    for (const bool isOnMap : {false, true}) {
        CAPTURE(isOnMap);
        if (isOnMap)
            game.tap("to_map");
        game.wait(3s);
        const std::string_view own = isOnMap ? SoundFile::Music_World : SoundFile::Music_City;
        CHECK(music == own);
        enterBattle("BattleScene");
        game.wait(3s);
        CHECK(music == SoundFile::Music_World);
        // Switched off in battle, the music must stay silent after the return too. Switched on
        // again, it has to be that of the place the player is in now, not the one it stopped with.
        functionCommon::setMusicOn(false);
        CHECK(music.empty());
        leaveBattle();
        game.wait(5s);
        CHECK(music.empty());
        functionCommon::setMusicOn(true);
        CHECK(music == own);
    }
}
