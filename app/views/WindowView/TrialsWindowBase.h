#pragma once

#include "app/views/WindowView/WindowBase.h"

// Results and facts of battles, trials and monsters: a window that ends by its own buttons, since they decide what comes
// next. The back key asks closeWindow(), which a result may answer with its usual button.
class TrialsWindowBase : public WindowBase {
public:
    // As high as what it shows. With `needAction` it unfolds and flashes up.
    explicit TrialsWindowBase(const std::string& title = {}, float height = 100, bool needAction = false);

    void SetColorBackListener();  // a tap beside it closes it too
    void SetBottomTip();          // "Tap to go on", below the window
    bool canClose() const override { return true; }

protected:
    void onEnter() override;

private:
    bool needAction_;
};
