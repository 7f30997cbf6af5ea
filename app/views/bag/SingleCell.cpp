/*
 * Fills one line of a shared layout with the icon, name and shortened count of an item, and picks
 * the entries of a result list that deserve such a line.
 */
#include "app/views/bag/SingleCell.h"

#include "app/config/DescriptionLT.h"
#include "app/util/NumberTexts.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <cmath>

SingleCell::SingleCell(int item, double count)
{
    Node& layout = addChild(loadLayout("shang_dian_xiang_mu_tiao"));
    setHeight(layout.height());
    get<ItemIcon>("icon").setIconByOid(item);
    get<Label>("lab_name").setText(DescriptionLT::GetName(item));
    get<Label>("lab_num").setText("x" + functionCommon::convertkDecimalStyle(std::int64_t(std::llround(count))));
}

ResultList SingleCell::sure(const ResultList& contents)
{
    ResultList sure;
    // Of three entries with rates 1, 0.3 and 1 the first and the last stay.
    if (contents.size() > 1)
        std::ranges::copy_if(contents, std::back_inserter(sure), [](const Result& result) { return result.rate >= 1; });
    return sure;
}
