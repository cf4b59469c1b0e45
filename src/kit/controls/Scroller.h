#pragma once
#include "base/Scheduler.h"
#include "kit/core/Control.h"

namespace dunmire::kit {

/// A window that shows a part of larger content. The content follows the finger, glides on, springs back at its
/// edges, and with snapToPages stops at a page. Dispatches "scroll" whenever it moves and "scrollComplete" when
/// a movement ends; also if scrollToPage() with a duration finds the page already shown.
class Scroller : public Control, public Animatable {
public:
    Scroller();
    ~Scroller() override;
    void dispose() override;

    // --- positions, from 0 to the maximum; outside of that while the content springs back
    float horizontalScrollPosition() const { return _x.position; }
    float verticalScrollPosition() const { return _y.position; }
    void setHorizontalScrollPosition(float value);
    void setVerticalScrollPosition(float value);
    float maxHorizontalScrollPosition() const;
    float maxVerticalScrollPosition() const;

    // --- pages; one page is as large as the visible part
    float pageWidth() const;
    float pageHeight() const;
    int horizontalPageIndex() const;
    int verticalPageIndex() const;
    int horizontalPageCount() const; ///< number of pages, at least 1
    int verticalPageCount() const;

    /// Scrolls within some seconds; a touch stops the movement. With 0 it jumps, and dispatches no
    /// "scrollComplete".
    void scrollToPosition(float x, float y, double seconds = 0);
    /// Scrolls to a page; an index outside the range means the nearest page.
    void scrollToPage(int horizontal, int vertical, double seconds = 0);
    bool isScrolling() const; ///< true if a finger or an animation moves the content

    bool snapToPages() const { return _snapToPages; }
    void setSnapToPages(bool value) { _snapToPages = value; }
    bool hasElasticEdges() const { return _elastic; }
    void setHasElasticEdges(bool value) { _elastic = value; }
    /// "auto" allows scrolling if the content is larger than the window, "off" never.
    const std::string& horizontalScrollPolicy() const { return _x.policy; }
    const std::string& verticalScrollPolicy() const { return _y.policy; }
    void setHorizontalScrollPolicy(std::string value);
    void setVerticalScrollPolicy(std::string value);

    float paddingLeft() const { return _left; }
    float paddingTop() const { return _top; }
    float paddingRight() const { return _right; }
    float paddingBottom() const { return _bottom; }
    void setPaddingLeft(float value);
    void setPaddingTop(float value);
    void setPaddingRight(float value);
    void setPaddingBottom(float value);
    DisplayObject* backgroundSkin() const { return _background.get(); }
    void setBackgroundSkin(Ref<DisplayObject> skin);

    void advanceTime(double seconds) override;
    void cancelTouch() override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    bool isSolid() const override { return true; }
    void draw() override;
    /// Puts the background behind all other children. Called by every draw().
    virtual void refreshBackground();
    /// Called whenever a position, a maximum or the page size has changed, before the frame is shown.
    virtual void refreshScrollValues() {}
    /// Updates the scrolled content for this window size, and returns the content's size.
    virtual Point drawContent(float width, float height) = 0;
    /// The container of the scrolled content; the window clips it.
    Sprite& content() const { return *_content; }
    /// The visible rectangle of the content for this window size; a negative width or height means unlimited.
    Rect visiblePart(float width, float height) const;

private:
    /// Position and movement in one direction.
    struct Axis {
        enum class Motion : uint8_t { rest, glide, spring, tween };
        float position = 0, maximum = 0, page = 0;
        std::string policy = "auto";
        Motion motion = Motion::rest;
        float from = 0, to = 0, speed = 0; ///< values at the start of the motion; speed in units per second
        double elapsed = 0, seconds = 0;
        float grabbed = 0; ///< position when the finger took hold

        void start(Motion motion, float to, float speed, double seconds);
        void advance(double seconds, bool elastic);
        float speedNow() const;
        bool outside() const { return position < 0 || position > maximum; }
        float edge() const { return std::clamp(position, 0.f, maximum); }
        void grab(bool elastic);
        void drag(float distance, bool elastic);
        void release(float speed, bool snap);
        void fit(float content, float window, bool resting);
        int pageCount() const;
        int pageIndex() const;
        float pagePosition(int index) const { return std::clamp(float(index) * page, 0.f, maximum); }
    };
    struct Finger;

    void onTouch(TouchEvent& touch);
    void stage_onTouch(TouchEvent& touch);
    void onWheel(Event& event);
    void takeOver();
    void letGo(bool thrown);
    void moved();
    void run();

    Axis _x, _y;
    Ref<Sprite> _window, _content;
    Ref<DisplayObject> _background;
    std::unique_ptr<Finger> _finger; ///< null if no finger touches the scroller
    float _left = 0, _top = 0, _right = 0, _bottom = 0;
    bool _snapToPages = false, _elastic = true;
    bool _owesComplete = false; ///< "scrollComplete" must follow when the movement ends
};

}
