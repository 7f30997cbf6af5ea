#pragma once

#include "app/config/technology/TechnologyLT.h"
#include "app/constant/ObjectId.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

#include <optional>
#include <vector>

class TimeLBSpeedUpAndCancelView;

// The trees of research, and above them whatever is sealed.
class AcademyScrollViewLayer {
public:
    struct Entry {
        const TechTree* tree = nullptr;  // nothing for the sealed technologies
    };

    explicit AcademyScrollViewLayer(ListView& listView) : listView(&listView) {}

    void refreshScroll();

private:
    std::vector<Entry> entries() const;
    ListView* listView;
};

// The research institute: what its scholars are at, and what they could turn to.
class AcademyViewController final : public SimpleControllerBase {
public:
    explicit AcademyViewController(ObjectId institute);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void btnMoreInfoCallback() override;
    void showJob();

    ObjectId institute_;
    Node* panel_job = nullptr;
    std::optional<AcademyScrollViewLayer> categories_;
    TimeLBSpeedUpAndCancelView* bar_ = nullptr;
};
