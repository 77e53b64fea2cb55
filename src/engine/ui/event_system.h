#pragma once
// Brings pointers and keys to the user interface. An event goes to the first object, from the one hit
// upwards, with a handler of its kind. A tap is press, release, click; the click comes only when the pointer
// is released over the object that took the press, and not when the press has become a drag of another
// object.
//
// A handler that a finger has pressed or dragged is that finger's until it is lifted. Others press, drag and click it
// in vain, unless it takes several.

#include <array>
#include <memory>
#include <vector>

#include "engine/base/callback.h"
#include "engine/reflect/enum.h"
#include "engine/scene/component.h"

namespace engine {

class Camera;
class Canvas;
struct Touch;

// The numbers are those that scripts and stored triggers use.
TARN_ENUM(UiEventKind, uint8_t, PointerEnter = 0, PointerExit = 1, PointerDown = 2, PointerUp = 3,
          PointerClick = 4, Drag = 5, Drop = 6, Scroll = 7, UpdateSelected = 8, Select = 9, Deselect = 10,
          Move = 11, InitializePotentialDrag = 12, BeginDrag = 13, EndDrag = 14, Submit = 15, Cancel = 16)

struct UiHit {
    Ref<SceneObject> object;
    Ref<Canvas> canvas;
    Ref<Camera> camera;  // none for overlays
};

struct UiEvent {
    int pointer = 0;  // a finger's number; the mouse is -1
    Vec2 position{0, 0}, delta{0, 0}, pressPosition{0, 0};
    Vec2 scroll{0, 0};
    Vec2 move{0, 0};           // direction of a Move
    UiHit hit;                 // what is under the pointer now
    UiHit pressHit;            // what was when it was pressed
    Ref<SceneObject> pressed;  // whoever took the press
    Ref<SceneObject> dragged;  // whoever will get the drag
    bool isDragging = false;
    bool useDragThreshold = true;  // cleared by a handler that wants drags from the first pixel
    bool mayClick = false;
    bool tookKeys = false;  // set by a handler of UpdateSelected that reads the keyboard itself
    int clickCount = 0;
    float clickTime = 0;

    const Camera* PressCamera() const { return pressHit.camera.Get(); }
};

// A component that takes events. It names the kinds in its constructor; the others pass it by on their way
// up.
class UiEventHandler {
  public:
    virtual ~UiEventHandler() = default;
    virtual void HandleEvent(UiEventKind kind, UiEvent& event) = 0;
    bool Handles(UiEventKind kind) const { return handledKinds_ >> static_cast<int>(kind) & 1; }
    virtual bool TakesSeveralFingers() const { return false; }

  protected:
    UiEventHandler(std::initializer_list<UiEventKind> kinds) { AlsoHandle(kinds); }
    void AlsoHandle(std::initializer_list<UiEventKind> kinds) {
        for (UiEventKind kind : kinds) handledKinds_ |= 1u << static_cast<int>(kind);
    }

  private:
    uint32_t handledKinds_ = 0;
};

// A canvas without one lets every pointer through.
class GraphicRaycaster : public Component {
    TARN_TYPE(GraphicRaycaster, Component, "GraphicRaycaster")
};

// Handlers that code or scripts add one by one.
class EventTrigger : public Component, public UiEventHandler {
    TARN_TYPE(EventTrigger, Component, "EventTrigger")
  public:
    EventTrigger();
    struct Entry {
        UiEventKind kind;
        Callback<void(UiEvent&)> call;
    };
    std::vector<Entry> entries;
    void HandleEvent(UiEventKind kind, UiEvent& event) override;
};

class EventSystem : public Component {
    TARN_TYPE(EventSystem, Component, "EventSystem")
  public:
    static void Describe(TypeBuilder<EventSystem>& type);
    static EventSystem* Current();  // null when the scene has none
    static void UpdateCurrent();    // step 2 of the frame

    SceneObject* Selected() const { return selected_.Get(); }
    void SetSelected(SceneObject* object);
    bool IsPointerOverUi(int pointer = -1) const;
    // Whether a touch may mean what lies behind the user interface: it came down beside all of that (but for one object),
    // whatever has closed since, and no other finger was down meanwhile. Holds until the frame in which it ends is over.
    bool IsMeantForWorld(const Touch& touch, const SceneObject* exception = nullptr) const;

    // Everything under a point of the screen, front first.
    void RaycastAll(const Vec2& position, std::vector<UiHit>& hits) const;
    UiHit Raycast(const Vec2& position) const;  // the first of them

    // One kind of event on exactly this object, or on this component; true when somebody took it.
    static bool Execute(SceneObject* object, UiEventKind kind, UiEvent& event);
    static bool Execute(Component& component, UiEventKind kind, UiEvent& event);
    // On the first object upwards that has one, which is returned.
    static SceneObject* ExecuteUpwards(SceneObject* object, UiEventKind kind, UiEvent& event);
    static SceneObject* HandlerFor(SceneObject* object, UiEventKind kind);

    int dragThreshold = 10;  // pixels

    void Enabled() override;
    void Disabled() override;

  private:
    struct Sample {
        int id;
        Vec2 position;
        bool pressed, released, cancelled, isTouch;
    };

    struct Pointer {
        UiEvent event;
        Ref<SceneObject> hovered;
        std::vector<Ref<Component>> held;  // until it is lifted
        bool inUse = false, isDown = false, isLifted = false;
        bool isBesideUi = false, wasAlone = false;  // when it came down; since then
    };

    void Process();
    void ReadPointers();
    void ProcessPointer(const Sample& sample);
    void Press(Pointer& pointer);
    void DragOn(UiEvent& event);
    void Release(Pointer& pointer, bool cancelled);
    void Hover(Pointer& pointer, SceneObject* object);
    void ProcessKeys();
    Pointer& PointerOf(int number);
    const Pointer* FindPointer(int number) const;
    void Hold(Component& component, int number);
    bool IsHeldByAnother(const Component& component, int number) const;
    bool IsFreeFor(int number, const SceneObject& object, UiEventKind kind) const;

    std::array<Pointer, 12> pointers_;
    Ref<SceneObject> selected_;
    bool selecting_ = false;
};

}  // namespace engine
