#pragma once
#include "datas/SlotSetting.h"
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

namespace kit {
class List;
}

/// The pay table of a machine: a list of pages, which come from the machine's data. The player swipes the pages
/// or turns them with the arrows; buttons on the pay table close it.
class PaytableContext : public Context {
public:
    explicit PaytableContext(SlotSetting& setting);

    void onCreated() override;
    void onOpened() override;
    void dispose(const Value& args = {}) override;

private:
    void createList();
    Value pages() const;
    void setPage(int value);
    void turnTo(int page);
    void onButton(const char* name, std::function<void()> call);
    void setEnabled(const char* button, bool enabled);

    Ref<SlotSetting> _slotSetting;
    Ref<kit::List> _list;
    int _page = 0, _maxPage = 1;
};

}
