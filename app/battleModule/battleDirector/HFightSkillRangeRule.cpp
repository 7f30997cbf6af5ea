/*
 * Turns a target shape into the list of fighters it reaches and, for the wider shapes, a box of
 * lines and rows. GetSkillRange filters the candidates into fightPerVec_ and marks their rows in
 * rowTable_, GetRealFrontRow derives the front row and the facing from these, and reach then picks
 * by shape. The order matters, since each stage reads members that the one before has set. These
 * members serve one call: caster_ and reached_ point at its arguments, while front_ and drawn_ are
 * scratch lists that a later choice overwrites.
 */
#include "app/battleModule/battleDirector/HFightSkillRangeRule.h"

#include <algorithm>

#include "app/battleModule/battleDirector/Utils.h"

using namespace HBattleWholeDefine;

namespace {

constexpr int scanSteps = 26;  // twice over the field

}

int HFightSkillRangeRule::row(const HFightPer& fightPer) const
{
    return Utils::GetRowIndex(fightPer.GetPos());
}

// Rows off the field get no bit, so callers may add offsets to the front row without checking
// them. The first and last stay as given and are clamped by setBox. For {5, 4} the bits 5 and 4
// are set, which makes 48. The list must not be empty, as its first element is read at once.
HFightSkillRangeRule::Rows HFightSkillRangeRule::rows(std::initializer_list<int> list)
{
    Rows rows{.first = *list.begin(), .last = *(list.end() - 1)};
    for (const int row : list)
        if (row >= 1 && row <= HBATTLE_MAX_ROW_ALL)
            rows.bits |= 1u << row;
    return rows;
}

void HFightSkillRangeRule::GetSkillRange(HFightPer& caster, const CellTarget& target, const std::vector<HFightPer*>& candidates,
                                         const HFightPer* without, TargetList& reached)
{
    reached.clear();
    // The result is already cleared here, so a caster off the field reaches nobody. Past this
    // check his line and row can serve as index and starting point.
    if (caster.GetPos() < 1 || caster.GetPos() > HBATTLE_MAX_POS)
        return;
    caster_ = &caster;
    reached_ = &reached;
    fightPerVec_.clear();
    rowTable_ = 0;
    for (HFightPer* fightPer : candidates) {
        if (!fightPer->isNormal() || fightPer == without)
            continue;
        fightPerVec_.push_back(fightPer);
        // Lets isOccupied answer for a row without going through the fighters again; the searches
        // for front, middle and back rows all rest on it.
        rowTable_ |= 1u << row(*fightPer);
    }

    GetRealFrontRow();
    reach(target);
}

void HFightSkillRangeRule::reach(const CellTarget& target)
{
    TargetList& reached = *reached_;
    const int f = frontRow_;
    const int d = facing_;
    switch (target.target) {
    // The caster is reached even if he is not among the candidates, unlike in the rounds below,
    // which pick from fightPerVec_ alone.
    case CTC_SingleSelf: reached.fightPerVec.push_back(caster_); break;
    case CTC_SelfRound3: reachRound(caster_, 3); break;
    case CTC_SelfRound5: reachRound(caster_, 5); break;
    case CTC_SingleNormal:
        if (HFightPer* single = singleNormal())
            reached.fightPerVec.push_back(single);
        break;
    case CTC_SingleMiddle:
        take(middlePair());
        keepFirstInLine();
        break;
    case CTC_SingleBack:
        take(backPair());
        keepFirstInLine();
        break;
    case CTC_SinglePropLowest:
    case CTC_SinglePropHighest:
        if (HFightPer* single = extreme(fightPerVec_, target.extra, target.target == CTC_SinglePropHighest))
            reached.fightPerVec.push_back(single);
        break;
    case CTC_SingleNormalRound3: reachRound(singleNormal(), 3); break;
    case CTC_RowFront: take(rows({f, f + d})); break;
    case CTC_RowMiddle: take(middlePair()); break;
    case CTC_RowBack: take(backPair()); break;
    case CTC_RowFrontMiddle: take(rows({f, f + d, f + 2 * d, f + 3 * d})); break;
    case CTC_RowMiddleBack: take(middleBackFour()); break;
    case CTC_RowPropLowest:
    case CTC_RowPropHighest: reachRow(extreme(fightPerVec_, target.extra, target.target == CTC_RowPropHighest)); break;
    case CTC_Line:
        takeFrontAll();
        reachLine(singleNormal(), front_);
        // Without a chosen fighter reachLine leaves no box to read. Otherwise its box spans all
        // rows, and here it is cut down to run from the front row to the end of the field.
        if (!reached.rangeVec.empty())
            setBox(reached.rangeVec[0], reached.rangeVec[1], f, d > 0 ? HBATTLE_MAX_ROW_ALL : 1);
        break;
    case CTC_LinePropLowest:
    case CTC_LinePropHighest:
        takeFrontAll();
        reachLine(extreme(front_, target.extra, target.target == CTC_LinePropHighest), front_);
        break;
    case CTC_FrontAll:
        takeFrontAll();
        reached.fightPerVec = front_;
        setRowBox(f, d > 0 ? HBATTLE_MAX_ROW_ALL : 1);
        break;
    case CTC_PartyAll: reachParty(); break;
    case CTC_All:
        reached.fightPerVec = fightPerVec_;
        setRowBox(1, HBATTLE_MAX_ROW_ALL);
        break;
    case CTC_RandomOne:
    case CTC_RandomTwo:
    case CTC_RandomThree:
        reached.fightPerVec = fightPerVec_;
        // Counts on the three enumerators following one another: the one right after CTC_RandomOne
        // gives 1 + 1 = 2 targets.
        takeRandom(target.target - CTC_RandomOne + 1);
        break;
    case CTC_RandomRow: reachRow(drawOne(fightPerVec_)); break;
    case CTC_RandomLine: reachLine(drawOne(fightPerVec_), fightPerVec_); break;
    case CTC_FrontRandomOne:
    case CTC_FrontRandomTwo:
    case CTC_FrontRandomThree:
        takeFrontAll();
        reached.fightPerVec = front_;
        takeRandom(target.target - CTC_FrontRandomOne + 1);
        break;
    case CTC_FrontRandomRow:
        takeFrontAll();
        reachRow(drawOne(front_));
        break;
    case CTC_FrontRandomLine:
        takeFrontAll();
        reachLine(drawOne(front_), front_);
        break;
    case CTC_FrontRandomFrontMiddle:
        take(rows({f, f + d, f + 2 * d, f + 3 * d}));
        takeRandom(1);
        break;
    case CTC_FrontRandomMiddleBack:
        take(middleBackFour());
        takeRandom(1);
        break;
    case CTC_FrontRandomRound3:
    case CTC_FrontRandomRound5:
        takeFrontAll();
        // Only the centre must come from front_. The round around it takes in anybody near enough
        // from fightPerVec_, also those before the front row.
        reachRound(drawOne(front_), target.target == CTC_FrontRandomRound3 ? 3 : 5);
        break;
    default: break;
    }
}

void HFightSkillRangeRule::reachParty()
{
    // A single attacker among the candidates settles the half for all of them, and whoever stands
    // outside that half is left out. With no candidates the box is that of the defenders.
    const bool hasAttacker = std::any_of(fightPerVec_.begin(), fightPerVec_.end(), [](const HFightPer* per) { return per->isAttacker(); });
    const auto& half = hasAttacker ? GridRows::HAtkArmy : GridRows::HDefArmy;
    for (HFightPer* fightPer : fightPerVec_)
        if (half.contains(row(*fightPer)))
            reached_->fightPerVec.push_back(fightPer);
    setRowBox(half.first, half.last);
}

// The first row with anybody in it, looking the way the caster's side looks. Who has somebody at his back turns round,
// and so does whoever has looked as far as the field goes.
void HFightSkillRangeRule::GetRealFrontRow()
{
    const int own = row(*caster_);
    facing_ = caster_->isAttacker() ? 1 : -1;
    if (isOccupied(own - facing_))
        facing_ = -facing_;
    frontRow_ = own;
    // The caster's own row is tried first, so it is the front when a candidate stands in it,
    // perhaps he himself. From row 2, facing up, with the nearest candidate in row 5, the search
    // stops at 5. Past the edge facing_ turns and the next pass steps back onto the field; the
    // shapes then count their rows in that new direction. The limit ends the loop when there is no
    // candidate at all.
    for (int i = 0; i < scanSteps && !isOccupied(frontRow_); ++i) {
        frontRow_ += facing_;
        if (frontRow_ > HBATTLE_MAX_ROW_ALL || frontRow_ < 1)
            facing_ = -facing_;
    }
}

// Begins two and three rows past the front and slides on by one: with front row 5, facing up,
// these are 7 and 8, then 8 and 9. When n is no longer inside, the window falls back to the front
// row and its neighbour, so the front stands in for a middle where nobody was found.
HFightSkillRangeRule::Rows HFightSkillRangeRule::middlePair() const
{
    const int d = facing_;
    int t = frontRow_ + 2 * d;
    int n = frontRow_ + 3 * d;
    for (int i = 0; i < scanSteps && !isOccupied(t) && !isOccupied(n); ++i) {
        t = n;
        n += d;
        if (!isInside(n)) {
            t = frontRow_;
            n = frontRow_ + d;
        }
    }
    return rows({t, n});
}

HFightSkillRangeRule::Rows HFightSkillRangeRule::backPair() const
{
    // A copy, because only this search may turn round while facing_ keeps its value. It begins
    // four and five rows past the front, at 9 and 10 for front row 5 facing up.
    int d = facing_;
    int t = frontRow_ + 4 * d;
    int n = frontRow_ + 5 * d;
    for (int i = 0; i < scanSteps && !isOccupied(t) && !isOccupied(n); ++i) {
        t = n;
        n += d;
        if (!isInside(n)) {
            t = d > 0 ? frontRow_ + 3 : frontRow_ - 3;
            n = d > 0 ? frontRow_ + 2 : frontRow_ - 5;
            d = -d;
        }
    }
    return rows({t, n});
}

HFightSkillRangeRule::Rows HFightSkillRangeRule::middleBackFour() const
{
    int d = facing_;
    int t = frontRow_ + 2 * d;
    int n1 = frontRow_ + 3 * d;
    int n2 = frontRow_ + 4 * d;
    int n3 = frontRow_ + 5 * d;
    for (int i = 0; i < scanSteps && !isOccupied(t) && !isOccupied(n1) && !isOccupied(n2) && !isOccupied(n3); ++i) {
        t = n1;
        n1 = n2;
        n2 = n3;
        n3 += d;
        // The window returns to the four rows that begin with the front row, which ends the search
        // if anybody stands there.
        if (!isInside(n3)) {
            t = frontRow_;
            n1 = frontRow_ + d;
            n2 = frontRow_ + 2 * d;
            n3 = frontRow_ + 3 * d;
            d = -d;
        }
    }
    return rows({t, n1, n2, n3});
}

void HFightSkillRangeRule::take(const Rows& rows)
{
    for (HFightPer* fightPer : fightPerVec_)
        if (rows.bits >> row(*fightPer) & 1)
            reached_->fightPerVec.push_back(fightPer);
    setRowBox(rows.first, rows.last);
}

void HFightSkillRangeRule::takeFrontAll()
{
    front_.clear();
    // The product makes one test do for both directions. With front row 5 and facing -1, row 3
    // gives (-2) * (-1) = 2 and stays, row 6 gives -1 and drops out.
    for (HFightPer* fightPer : fightPerVec_)
        if ((row(*fightPer) - frontRow_) * facing_ >= 0)
            front_.push_back(fightPer);
}

// Replaces the targets by some of them, in the order drawn.
void HFightSkillRangeRule::takeRandom(int count)
{
    reached_->rangeVec.clear();
    // Holds the pool while the target list is refilled, so front_ no longer has to be what
    // takeFrontAll left. Drawn targets may stand scattered, and the box of the pool would not fit
    // them.
    front_ = reached_->fightPerVec;
    reached_->fightPerVec.clear();
    random_.randomIndex(static_cast<int>(front_.size()), count, drawn_);
    for (const int index : drawn_)
        reached_->fightPerVec.push_back(front_[static_cast<std::size_t>(index)]);
}

HFightPer* HFightSkillRangeRule::drawOne(const std::vector<HFightPer*>& among)
{
    random_.randomIndex(static_cast<int>(among.size()), 1, drawn_);
    // Null when nothing was drawn, which reachRow, reachLine and reachRound take as nobody to
    // reach.
    return drawn_.empty() ? nullptr : among[static_cast<std::size_t>(drawn_.front())];
}

// Of the targets only the one whose line the caster prefers.
void HFightSkillRangeRule::keepFirstInLine()
{
    auto& targets = reached_->fightPerVec;
    reached_->rangeVec.clear();
    for (const int line : lineMatrix[Utils::GetLineIndex(caster_->GetPos()) - 1]) {
        const auto found =
            std::find_if(targets.begin(), targets.end(), [line](const HFightPer* per) { return Utils::GetLineIndex(per->GetPos()) == line; });
        if (found == targets.end())
            continue;
        // Copied out first, since assign rewrites the list that the iterator points into.
        HFightPer* single = *found;
        targets.assign(1, single);
        return;
    }
    targets.clear();
}

// The lines form the outer loop, so the caster's preference among them outweighs the order of the
// army. Only the front row counts, and null means that nobody stands in it.
HFightPer* HFightSkillRangeRule::singleNormal()
{
    for (const int line : lineMatrix[Utils::GetLineIndex(caster_->GetPos()) - 1])
        for (HFightPer* fightPer : fightPerVec_)
            if (row(*fightPer) == frontRow_ && Utils::GetLineIndex(fightPer->GetPos()) == line)
                return fightPer;
    return nullptr;
}

HFightPer* HFightSkillRangeRule::extreme(const std::vector<HFightPer*>& among, int extra, bool isHighest) const
{
    HFightPer* held = nullptr;
    double best = 0;
    for (HFightPer* fightPer : among) {
        const double value = fightPer->GetFinalProperty(static_cast<HPropertyCate>(extra));
        // The first fighter is taken whatever his value, so the initial 0 never competes. The
        // strict comparison leaves a tie to whoever comes first: of 30, 20 and 20 the lowest is
        // the second.
        if (!held || (isHighest ? value > best : value < best)) {
            held = fightPer;
            best = value;
        }
    }
    return held;
}

// The row of somebody and the one behind it, seen from the caster.
void HFightSkillRangeRule::reachRow(const HFightPer* chosen)
{
    if (!chosen)
        return;
    const int r = row(*chosen);
    const int own = row(*caster_);
    // Points away from the caster, whatever facing_ says: from row 2 a target in row 5 brings in
    // row 6, from row 5 a target in row 2 brings in row 1. In his own row the caster's side
    // decides.
    const int direction = r != own ? (r > own ? 1 : -1) : caster_->isAttacker() ? 1 : -1;
    take(rows({r, r + direction}));
}

void HFightSkillRangeRule::reachLine(const HFightPer* chosen, const std::vector<HFightPer*>& among)
{
    if (!chosen)
        return;
    const int line = Utils::GetLineIndex(chosen->GetPos());
    for (HFightPer* fightPer : among)
        if (Utils::GetLineIndex(fightPer->GetPos()) == line)
            reached_->fightPerVec.push_back(fightPer);
    setBox(line, line, 1, HBATTLE_MAX_ROW_ALL);
}

void HFightSkillRangeRule::reachRound(const HFightPer* chosen, int size)
{
    if (!chosen)
        return;
    const int half = (size - 1) / 2;
    const int r = row(*chosen);
    const int line = Utils::GetLineIndex(chosen->GetPos());
    for (HFightPer* fightPer : fightPerVec_)
        if (std::abs(row(*fightPer) - r) <= half && std::abs(Utils::GetLineIndex(fightPer->GetPos()) - line) <= half)
            reached_->fightPerVec.push_back(fightPer);
    setBox(line - half, line + half, r - half, r + half);
}

// Stores the pair of lines, then the pair of rows. Both are clamped to the field but not sorted:
// facing down, a front row of 5 gives 5 before 4.
void HFightSkillRangeRule::setBox(int firstLine, int lastLine, int firstRow, int lastRow)
{
    const auto line = [](int value) { return std::clamp(value, 1, HBATTLE_MAX_LINE); };
    const auto row = [](int value) { return std::clamp(value, 1, HBATTLE_MAX_ROW_ALL); };
    reached_->rangeVec.assign({line(firstLine), line(lastLine), row(firstRow), row(lastRow)});
}
