// A row of MailListWindow. A tap opens the mail, which then counts as read.
#pragma once
#include "common/records/MailRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class MailItemView final : public View {
public:
    void SetData(const Mail& mail);
    const std::string& About() const { return uuid; } // see ListView

private:
    void OnClickMail();

    std::string uuid;
    bool isUnread = false;
    Part<engine::Button> button{this, ".", &MailItemView::OnClickMail};
    Part<engine::Text> title{this, "title"}, date{this, "date"};
    Part<engine::Image> envelope{this, "envelope"};
    Part<> dot{this, "dot"}, gift{this, "gift"}, more{this, "more"};
};

}
