#include "engine/layout/Kinds.h"

#include "engine/widget/Arrange.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"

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
        {"row", make<Arrange, Arrange::Kind::Row>},
        {"column", make<Arrange, Arrange::Kind::Column>},
        {"grid", make<Arrange, Arrange::Kind::Grid>},
    };
}

}  // namespace engine
