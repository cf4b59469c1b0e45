#pragma once
#include "base/Scheduler.h"
#include "kit/core/Control.h"

namespace dunmire::kit {

/// A window onto something larger. It follows the finger, glides on, springs back at its edges, and with
/// snapToPages comes to rest on a page. Dispatches "scroll" whenever it moves and "scrollComplete" when a
/// movement has come to its end; also when scrollToPage with a time finds itself there already.
class Scroller : public Control, public Animatable {
public:
    Scroller();
    ~Scroller() override;
    void dispose() override;

    // --- positions, from 0 to the maximum; beyond while it springs back
    float horizontalScrollPosition() const { return _x.position; }
    float verticalScrollPosition() const { return _y.position; }
    void setHorizontalScrollPosition(float value);
    void setVerticalScrollPosition(float value);
    float maxHorizontalScrollPosition() const;
    float maxVerticalScrollPosition() const;

    // --- pages, each as large as what can be seen at a time
    float pageWidth() const;
    float pageHeight() const;
    int horizontalPageIndex() const;
    int verticalPageIndex() const;
    int horizontalPageCount() const; ///< at least 1
    int verticalPageCount() const;

    /// With a time it moves there; touches stop it. Without, it is there at once and nothing is completed.
    void scrollToPosition(float x, float y, double seconds = 0);
    /// A page outside is the nearest that there is.
    void scrollToPage(int horizontal, int vertical, double seconds = 0);
    bool isScrolling() const; ///< by itself or by a finger

    bool snapToPages() const { return _snapToPages; }
    void setSnapToPages(bool value) { _snapToPages = value; }
    bool hasElasticEdges() const { return _elastic; }
    void setHasElasticEdges(bool value) { _elastic = value; }
    /// "auto": as far as there is something to see; "off": never.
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
    /// Puts the background behind everything. Called with every redraw.
    virtual void refreshBackground();
    /// Called whenever a position, a maximum or the page size has changed, before the frame is shown.
    virtual void refreshScrollValues() {}
    /// Brings what is scrolled up to date for the room there is and tells its size.
    virtual Point drawContent(float width, float height) = 0;
    /// What moves; clipped by the window.
    Sprite& content() const { return *_content; }
    /// The part of the content that can be seen through a window of that size; a negative side has no end.
    Rect visiblePart(float width, float height) const;

private:
    /// One direction: where it stands and how it moves by itself.
    struct Axis {
        enum class Motion : uint8_t { rest, glide, spring, tween };
        float position = 0, maximum = 0, page = 0;
        std::string policy = "auto";
        Motion motion = Motion::rest;
        float from = 0, to = 0, speed = 0; ///< when the motion began; units a second
        double elapsed = 0, seconds = 0;
        float grabbed = 0; ///< the position when the finger took hold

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
    std::unique_ptr<Finger> _finger; ///< while one is down
    float _left = 0, _top = 0, _right = 0, _bottom = 0;
    bool _snapToPages = false, _elastic = true;
    bool _owesComplete = false; ///< something moves, and its end is to be told
};

}
