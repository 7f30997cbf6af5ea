/*
 * Builds the group of figures for a march's look and arranges it around the leader. The
 * constructor takes the names from the table, adds the figures in that order and, for a look above
 * the plain one, puts a banner together. Afterwards head gives them their places and direction,
 * and play gives them one action. Both work on the figures that the constructor collected, whose
 * order decides who stands where.
 */
#include "app/views/march/MarchCompany.h"

#include "app/config/DescriptionLT.h"
#include "app/logic/march/MarchLogic.h"
#include "engine/widget/ClipNode.h"
#include "engine/widget/ColorLayer.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <array>

namespace {

struct Company {
    int look;
    // Fewer than five may be named; the rest stay empty and are left out by the constructor. A
    // name needs a second figure with "_red" at its end, for foreign marches.
    std::array<std::string_view, 5> figures;  // the leader first
};

constexpr Company plain{MarchLogic::plainLook, {"city_cavalry", "city_soldier", "city_soldier"}};
constexpr Company column{0, {"city_cavalry", "city_soldier", "city_soldier", "human_ranged", "human_ranged"}};  // of looks that nobody can buy yet
// Searched from the front by look, so gaps in the numbers do no harm, and a further look needs
// only its own line.
constexpr std::array companies{
    Company{8001, {"human_heavy_cavalry", "human_heavy_cavalry", "human_heavy_cavalry", "city_cavalry", "city_cavalry"}},
    Company{8002, {"elf_heavy_cavalry", "elf_heavy_cavalry", "elf_heavy_cavalry", "elf_cavalry", "elf_cavalry"}},
    Company{8003, {"academy_flight", "academy_heavy_cavalry", "academy_heavy_cavalry", "academy_cavalry", "academy_cavalry"}},
    Company{8004, {"city_cavalry", "mana", "mana", "womana", "mana"}},
    Company{8005, {"city_cavalry", "manb", "manb", "manb", "manb"}},
    Company{8006, {"dwarf_leader", "dwarf_infantry", "dwarf_infantry", "dwarf_infantry", "dwarf_infantry"}},
    Company{8007, {"human_leader", "mana", "mana", "cow", "cow"}},
    Company{8008, {"elf_leader", "manb", "manb", "elf_siege", "elf_siege"}},
    Company{8009, {"dwarf_heavy_cavalry", "dwarf_heavy_infantry", "dwarf_heavy_infantry", "dwarf_siege", "dwarf_siege"}},
    Company{8010, {"human_heavy_cavalry", "manb", "manb", "mana", "mana"}},
    Company{8011, {"academy_leader", "academy_cavalry", "academy_cavalry", "cow", "cow"}},
    Company{8012, {"elf_cavalry", "cow", "cow", "elf_ranged", "elf_ranged"}},
    Company{8013, {"human_leader", "human_heavy_cavalry", "human_heavy_cavalry", "cow", "cow"}},
    Company{8014, {"manb", "cow", "cow", "cow", "cow"}},
    Company{8015, {"orc_heavy_cavalry", "orc_heavy_cavalry", "orc_heavy_cavalry", "orc_cavalry", "orc_cavalry"}},
    Company{8016, {"academy_cavalry", "cow", "cow", "academy_cavalry", "academy_cavalry"}},
    Company{8017, {"human_heavy_infantry", "mana", "mana", "human_heavy_infantry", "human_heavy_infantry"}},
    Company{8018, {"human_flight", "human_flight", "human_flight", "city_cavalry", "city_cavalry"}},
    Company{8019, {"human_leader", "human_heavy_infantry", "human_heavy_infantry", "human_leader", "human_leader"}},
    Company{8020, {"academy_heavy_cavalry", "cow", "cow", "academy_heavy_cavalry", "academy_heavy_cavalry"}},
    // Under a beast's banner walks somebody of its kind, and soldiers of one people.
    Company{8021, {"10031", "human_ranged", "human_ranged", "manb", "manb"}},
    Company{8022, {"elf_flight", "elf_ranged", "elf_ranged", "elf_ranged", "elf_ranged"}},
    Company{8023, {"dwarf_heavy_cavalry", "dwarf_infantry", "dwarf_infantry", "dwarf_ranged", "dwarf_ranged"}},
    Company{8024, {"elf_heavy_cavalry", "elf_infantry", "elf_infantry", "elf_ranged", "elf_ranged"}},
    Company{8025, {"10016", "undead_infantry", "undead_infantry", "undead_ranged", "undead_ranged"}},
    Company{8026, {"stoat", "human_infantry", "human_infantry", "human_ranged", "human_ranged"}},
    Company{8027, {"10002", "elf_cavalry", "elf_cavalry", "elf_ranged", "elf_ranged"}},
    Company{8028, {"boar", "orc_infantry", "orc_infantry", "orc_ranged", "orc_ranged"}},
    Company{8029, {"academy_cavalry", "academy_ranged", "academy_ranged", "academy_ranged", "academy_ranged"}},
    Company{8030, {"10003", "academy_mage", "academy_mage", "academy_infantry", "academy_infantry"}},
    Company{8031, {"bear", "human_heavy_infantry", "human_heavy_infantry", "human_heavy_infantry", "human_heavy_infantry"}},
    Company{8032, {"10013", "human_ballista", "human_ballista", "human_ballista", "human_ballista"}},
    Company{8033, {"wolf", "orc_cavalry", "orc_cavalry", "orc_cavalry", "orc_cavalry"}},
    Company{8034, {"eagle", "academy_heavy_infantry", "academy_heavy_infantry", "academy_ranged", "academy_ranged"}},
    Company{8035, {"orc_siege", "orc_infantry", "orc_infantry", "orc_infantry", "orc_infantry"}},
    Company{8036, {"dwarf_cavalry", "dwarf_heavy_infantry", "dwarf_heavy_infantry", "dwarf_infantry", "dwarf_infantry"}},
    Company{8039, {"naga_leader", "naga", "naga", "naga", "naga"}},
    Company{8040, {"academy_flight", "academy_infantry", "academy_infantry", "academy_infantry", "academy_infantry"}},
    Company{8041, {"dwarf_ballista", "dwarf_ranged", "dwarf_ranged", "dwarf_ranged", "dwarf_ranged"}},
    Company{8042, {"10010", "human_cavalry", "human_cavalry", "human_infantry", "human_infantry"}},
    Company{8047, {"10012", "elf_infantry", "elf_infantry", "elf_mage", "elf_mage"}},
};

// The plain look and whatever lies below it get the plain company. A higher look without a line,
// such as 8037, gets the column. What is returned are constants, so the reference stays good.
const Company& companyOf(int look)
{
    if (look <= MarchLogic::plainLook)
        return plain;
    const auto own = std::ranges::find(companies, look, &Company::look);
    return own == companies.end() ? column : *own;
}

}

MarchCompany::MarchCompany(int look, bool isForeign, float scale) : scale_(scale)
{
    setSize({100 * scale, 90 * scale});
    // The leader's feet are the node's position: half of the width and a fifth of the height. head
    // counts from the same point, so both have to be changed together.
    setAnchor({0.5f, 0.2f});
    for (const std::string_view name : companyOf(look).figures)
        if (!name.empty()) {
            // For a foreign march "human_ranged" becomes "human_ranged_red".
            Figure& figure = add<Figure>(std::string{name} + (isForeign ? "_red" : ""));
            figure.setScale(scale);
            figures_.push_back(&figure);
        }
    if (look > MarchLogic::plainLook) {
        banner_ = &add<Node>();
        banner_->setScale(scale);
        // Takes a bar's place and size in the banner's own units; the scale of the banner node
        // enlarges them.
        const auto wood = [this](const Rect& place) {
            banner_->add<ColorLayer>(Color::hex(0x8A6238), Size{place.width, place.height}).setPosition({place.x, place.y});
        };
        // The pole is 3 wide and begins at -1.5, so it stands in the middle; the crossbar below,
        // 46 wide from -23, does the same.
        wood({-1.5f, -78, 3, 114});
        Image& cloth = banner_->add<Image>(isForeign ? "pennant_red" : "pennant_blue");
        cloth.setSize({40, 66});
        wood({-23, 31, 46, 4});
        ClipNode& round = banner_->add<ClipNode>(Clip::Shape::Circle);  // many signs have a dark ground of their own
        round.setAnchor({0.5f, 0.5f});
        round.setSize({34, 34});
        round.setPosition({0, 8});
        round.add<Image>(DescriptionLT::GetIcon(look)).setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    }
    // Comes last, because it places the figures and the banner made above. Without it they would
    // lie on one spot until somebody calls head.
    head({1, 0});
}

void MarchCompany::head(Vec2 way)
{
    // A march whose ends are the same has no direction; it looks to the right, and nothing is
    // divided by zero.
    const Vec2 ahead = way.length() > 0 ? way * (1 / way.length()) : Vec2{1, 0};
    // A quarter turn to the left of the way: for somebody who walks to the right it points up.
    const Vec2 aside{-ahead.y, ahead.x};
    const Vec2 foot{width() * 0.5f, height() * 0.2f};
    // The first number runs along the way, the second across it. Walking straight up at a scale of
    // 1.1, the second figure's {-30, 14} becomes 15.4 to the left and 33 below the leader. There
    // must be as many places as the table has figures, since the index isn't checked.
    constexpr std::array<Vec2, 5> places{Vec2{0, 0}, Vec2{-30, 14}, Vec2{-30, -14}, Vec2{-60, 14}, Vec2{-60, -14}};  // behind him and to the side
    for (std::size_t i = 0; i < figures_.size(); ++i) {
        const Vec2 place = (ahead * places[i].x + aside * places[i].y) * scale_;
        figures_[i]->setPosition(foot + place);
        // Who stands lower on the screen is nearer and gets the higher order: 33 below the leader
        // makes 233 against his 200, 33 above makes 167.
        figures_[i]->setOrder(200 - int(place.y));
        figures_[i]->lookTo(way);
    }
    if (banner_)
        banner_->setPosition(foot + ahead * (-38 * scale_) + Vec2{0, 92 * scale_});
}

void MarchCompany::play(std::string_view action)
{
    // The action isn't kept here, so a company that takes another's place has to be told again.
    for (Figure* const figure : figures_)
        figure->play(action);
}
