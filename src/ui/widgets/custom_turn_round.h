#pragma once
// A tilted turntable with a card for each of a few avatars: the one in front is full size, those behind are smaller. The
// player turns it with a finger, and it comes to rest with a card in front. The window's script fills the cards, which
// are the children "item1", "item2" and so on of `avatorRoot`. They are placed as the canvas counts, so that has to lie in the
// middle of the canvas:
//     turntable:RegisterLuaEvent(self, self.FillCards)
//     turntable:InitTurnView(4)

#include "engine/script/handles.h"
#include "engine/ui/event_system.h"
#include "engine/ui/rect_transform.h"

class CustomTurnRound : public engine::Component {
    TARN_TYPE(CustomTurnRound, engine::Component, "CustomTurnRound")
  public:
    static void Describe(engine::TypeBuilder<CustomTurnRound>& type);
    static constexpr int32_t mostCards = 360;  // of which each is a whole degree from the next

    engine::Ref<engine::RectTransform> transTurnTable;
    engine::Ref<engine::Transform> transLocation;      // part of the turntable; gets a marker for each card
    engine::Ref<engine::Transform> transLocationItem;  // the markers' template, which stands in front
    engine::Ref<engine::Transform> avatorRoot;
    engine::Ref<engine::SceneObject> avatorPrefab;      // the cards' template
    engine::Ref<engine::RectTransform> centerItemPict;  // lies behind the lowest card and over the others
    float radius = 500;
    float minScale = 0.5f;
    int32_t avaterCount = 2;
    int32_t halfSize = 0;  // half the number of cards; those after it are counted from the far side

    // The first time it makes the cards; later it puts them back, and the count only changes the steps of a turn.
    void InitTurnView(int count);
    void RegisterLuaEvent(engine::script::Table table,
                          engine::script::Function func);  // func(table) after that
    void MoveToTargetPosByIndex(int index,
                                float delayTime);  // cards count from 1; not while a finger turns it

    void OnTurntableBeginDrag(engine::SceneObject* dragged, engine::UiEvent& event);
    void OnTurntableDrag(engine::SceneObject* dragged, engine::UiEvent& event);
    void OnTurntableEndDrag(engine::SceneObject* dragged, engine::UiEvent& event);

    void Disabled() override { isBeginDrag = false; }  // it won't hear of the end

  private:
    struct Avatar {
        engine::Ref<engine::SceneObject> marker;
        engine::Ref<engine::RectTransform> card;
        float frontAngle;  // of the turntable, when the card is in front
    };

    bool HasParts() const;
    void CreateCards();
    void ListenTo(engine::SceneObject* object);
    void UpdateCards();
    void SortCards();
    void TurnTo(float angle, float seconds);
    engine::Vec2 PlaceOf(const engine::Transform& transform) const;  // within the canvas

    engine::Ref<engine::RectTransform> canvasRectTrans;
    std::vector<Avatar> avatars_;
    engine::Vec2 originPos{0, 0}, refDir{0, 0};
    engine::Vec3 m_vTuntableOriginAngel{0, 0, 0};
    float beginPointerX = 0;
    float beginEulerZ = 0;  // where the turntable rests, in degrees
    bool isBeginDrag = false;
    int finger_ = 0;  // that turns it; table and cards all listen, so others may drag one of them
    engine::script::Table eventTable;
    engine::script::Function eventFunc;
};
