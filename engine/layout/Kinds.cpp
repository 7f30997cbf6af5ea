#include "engine/layout/Kinds.h"

#include "engine/effect/Figure.h"
#include "engine/effect/Particles.h"
#include "engine/widget/CheckBox.h"
#include "engine/widget/ClipNode.h"
#include "engine/widget/ColorLayer.h"
#include "engine/widget/DropDown.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/Image.h"
#include "engine/widget/ListView.h"
#include "engine/widget/PageView.h"
#include "engine/widget/ProgressBar.h"
#include "engine/widget/ScrollView.h"
#include "engine/widget/Slider.h"

namespace engine {

template <class T, auto... arguments>
static NodePtr<> make()
{
    return std::make_unique<T>(arguments...);
}

std::map<std::string, std::function<NodePtr<>()>, std::less<>> builtInKinds()
{
    return {
        {"node", make<Node>},
        {"label", make<Label>},
        {"image", make<Image>},
        {"panel", make<Image>},
        {"button", make<Button>},
        {"bar", make<ProgressBar>},
        {"check", make<CheckBox>},
        {"slider", make<Slider>},
        {"edit", make<EditBox>},
        {"drop_down", make<DropDown>},
        {"clip", make<ClipNode>},
        {"color", make<ColorLayer>},
        {"scroll", make<ScrollView>},
        {"list", make<ListView>},
        {"pages", make<PageView>},
        {"figure", make<Figure>},
        {"particles", make<Particles>},
        {"row", make<Arrange, Arrange::Kind::Row>},
        {"column", make<Arrange, Arrange::Kind::Column>},
        {"grid", make<Arrange, Arrange::Kind::Grid>},
    };
}

}  // namespace engine
