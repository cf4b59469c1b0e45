#pragma once
#include "datas/SlotSetting.h"
#include "orvo/scene/contexts/Context.h"

namespace dunmire {

namespace kit {
class List;
}

/// What the symbols of a machine pay: a list of pages, which come from the machine's data. Swiped or turned
/// with the arrows; its own buttons close it.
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
