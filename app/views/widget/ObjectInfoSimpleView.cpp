/*
 * Shows one object from the "object_info" layout: the constructor binds the nodes and sets up the
 * button once, then refreshView fills in icon, name and text, and can be called again for another
 * object.
 */
#include "app/views/widget/ObjectInfoSimpleView.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "engine/layout/Layout.h"

ObjectInfoSimpleView::ObjectInfoSimpleView(const Param& param)
{
    Node& layout = addChild(loadLayout("object_info"));
    setSize(layout.size());
    bindNodes(layout, {{"btn_down", btn_down}, {"icon", icon}, {"lab_object_name", lab_object_name}, {"lab_desc", lab_desc}});
    btn_down->setTitle(param.btnTitle.empty() ? textOf("btn_unequip") : param.btnTitle);
    btn_down->setVisible(param.isShowBtn);
    // The callback is copied into the tap handler, so param need not outlive the constructor; an
    // empty one makes a tap do nothing.
    btn_down->onTap([callback = param.callback] {
        if (callback)
            callback();
    });
    refreshView(param.oid);
}

void ObjectInfoSimpleView::refreshView(int oid)
{
    icon->setIconByOid(oid);
    lab_object_name->setText(DescriptionLT::GetName(oid));
    lab_desc->setText(DescriptionLT::GetDes(oid));
}
