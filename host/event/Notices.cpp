/*
 * Answers two requests with one list of notices, built afresh from the notice table and the
 * calendar each time. Both handlers go through notices(), whose flag decides between everything
 * open today and only what began today. Titles and contents leave as text keys, with words to fill
 * in where an alliance or an enemy is named. Nothing is stored here.
 */
#include "app/config/Table.h"
#include "app/constant/globalcmd.h"
#include "host/alliance/Alliances.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/event/Calendar.h"
#include "host/event/ContestStandings.h"
#include "host/login/Accounts.h"
#include "host/mail/PostOffice.h"
#include "host/player/Players.h"
#include "host/throne/Weeks.h"
#include "host/world/OtherKingdoms.h"
#include "proto/GMNoticePB.pb.h"

#include <array>

// The board in the city says what the calendar has open, the marquee what began today. Both speak in text keys.
namespace {

struct NoticeRow {
    int Season;
    std::string Title, Text;
    int Tag;  // where its button leads

    static NoticeRow read(const TableRow& row) { return {row.integer("Season"), row.text("Title"), row.text("Text"), row.integer("Tag")}; }
};
const Table<NoticeRow>& noticeRows()
{
    // Read at the first call and kept for as long as the host runs.
    static const Table<NoticeRow> table{"L_Notice", &NoticeRow::Season};
    return table;
}

// The reference points into the list, so the caller can still set content, tag and words.
tutorial::GMNoticeDataPB& add(tutorial::GMNoticeDataListPB& list, std::int64_t id, std::string_view title, const tutorial::TimeInfoPB& time)
{
    auto& notice = *list.add_gmnoticedata();
    notice.set_notice_id(id);
    notice.set_title(std::string{title});
    notice.set_begintime(time.begintime());
    notice.set_endtime(time.endtime());
    notice.set_status(0);
    return notice;
}

// Each war is another one, and it helps to know that in the morning.
void sayWhoIsKeenest(const Request& request, const Occasion& war, tutorial::GMNoticeDataPB& notice)
{
    // If no alliance is found the notice goes out without words.
    const int kingdom = accounts::zoneOf(request.db(), request.player);
    if (const auto alliance = alliances::find(request.db(), throne::keenest(request, kingdom, war)))
        *notice.mutable_words() = mail::words("notice_throne_" + std::to_string(throne::weekOf(request, kingdom, war).text), alliance->name);
}

tutorial::GMNoticeDataListPB notices(const Request& request, bool onlyToday)
{
    tutorial::GMNoticeDataListPB list;
    for (const NoticeRow& row : noticeRows().rows())
        for (const Occasion& occasion : calendar::ofToday(static_cast<Season>(row.Season), request.now)) {
            // Days are compared, not hours: what began yesterday and is still open stays on the
            // board but leaves the marquee.
            if (onlyToday && players::dayOf(occasion.begin) != players::dayOf(request.now))
                continue;
            auto& notice = add(list, occasion.id, row.Title, occasion.info(request.now));
            notice.set_content(onlyToday ? row.Title : row.Text);
            notice.set_tag(row.Tag);
            // Overrides the row. For content 3 the board gets notice_contest_3 and the marquee
            // contest_3, and the button follows that contest's own Tag.
            if (occasion.season == Season::Contest) {  // each day's asks for something else
                notice.set_content((onlyToday ? "contest_" : "notice_contest_") + std::to_string(occasion.content));
                notice.set_tag(contests::contest(occasion.content).Tag);
            }
            if (occasion.season == Season::Throne)
                sayWhoIsKeenest(request, occasion, notice);
        }
    // This war comes from no table row and isn't tested against onlyToday, so it stands in both
    // lists until it ends. Its beginning serves as its id.
    if (const auto war = otherKingdoms::warOfToday(request); war && war->end > request.now) {
        constexpr std::string_view title = "cross_server_title";
        auto& notice = add(list, war->begin.count(), title, due::info(request.now, war->begin, war->end));
        notice.set_content(std::string{title});
        *notice.mutable_words() = mail::words("notice_kingdoms", war->enemy);
    }
    return list;
}

void tellBoard(Request& request)
{
    request.reply(notices(request, false));
}

void tellMarquee(Request& request)
{
    request.reply(notices(request, true));
}

const Feature noticeFeature{"",
                            {{{CMD_EVENT_MODULE, CTS_REQUEST_GMNOTICEDATA}, handle<tutorial::GMNoticeDataListPB>(tellBoard)},
                             {{CMD_EVENT_MODULE, CTS_REQUEST_MARQUEEDATA}, handle<tutorial::GMNoticeDataListPB>(tellMarquee)}}};

}
