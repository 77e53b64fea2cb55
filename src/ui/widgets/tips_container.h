#pragma once
// Borrows a part of a window as a tip: shows it over a button that covers the rest, and gives it back when that is
// touched.

#include "engine/ui/selectable.h"

class TipsContainer : public engine::Component {
    TARN_TYPE(TipsContainer, engine::Component, "TipsContainer")
  public:
    static void Describe(engine::TypeBuilder<TipsContainer>& type);
    engine::Ref<engine::Button> btnBg;
    engine::Ref<engine::Transform> eleLast, eleLastParent;  // what is borrowed, and from where

    void OpenTips(engine::Transform* element, engine::Transform* curParent);
    void AddElement(engine::Transform* element, engine::Transform* curParent);
    void OnBtnBgClick();
    void Created() override;

  private:
    void GiveBack();
};
