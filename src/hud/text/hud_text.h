#pragma once
// A number or word that flies off whoever was hit or healed. Its font draws letters as pictures: "%" is the word for a
// pierced defence, "A" to "J" the small digits of a bonus, and so on.

#include "engine/base/maths.h"
#include "engine/reflect/enum.h"
#include "hud/base_hud.h"

namespace engine {
class Animator;
class RectTransform;
class Text;
class TextMesh;
}  // namespace engine
class UITranslation;

class HudText : public BaseHud {
    TARN_TYPE(HudText, BaseHud, "HudText")
  public:
    TARN_CLASS_ENUM(TextHudType, int32_t, TextHit, TextHurt, TextReHp, TextReMp, TextSoulHit, TextSoulHurt,
                    TextSpeHit, TextKill)

    static void Describe(engine::TypeBuilder<HudText>& type);
    engine::Vec2 offset{30, 10};  // pixels by which a kill's text may stray
    bool Enable3DText = false;    // it stands in the world
    engine::Ref<engine::TextMesh> numberText3D, wordText3D;
    engine::Ref<engine::Text> numberText, wordText;
    TextHudType hudType = TextHudType::TextHit;
    std::string TypeName;  // of its template; names its pool

    void Show(std::string_view type, uint32_t uid, std::string_view number, engine::Color hurtColor,
              bool isfly2, bool isPet);
    void AddCompletedEvent(engine::Animator* ani);  // it is over when the motion is
    void CompleteAnimationCallBack();
    void HideWindowByTransforming(bool hide);

    // The text with a bonus behind it, in the small digits. A flag of 'L' leaves out a bonus of nothing.
    static std::string ModifyNumber(const std::string& number, char flag, double factor);

    void Created() override;

  private:
    enum class Side { none, right, left };
    Side SetStartPos3D(uint32_t uid);
    bool SetStartPos(uint32_t uid);
    void ShowKill(uint32_t uid);
    void Write(std::string_view number, std::string_view word);
    void ColorAll(engine::Color color);

    engine::Ref<UITranslation> uiTrans;
    engine::Color _initColor, _hurtColor;
};
