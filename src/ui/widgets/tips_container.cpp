/*
 * Moves an element under this container and remembers its former parent, so that GiveBack can hide
 * it and return it there. At most one element is borrowed at a time; both a click on btnBg and a
 * different element lead to GiveBack.
 */
#include "ui/widgets/tips_container.h"

#include "engine/script/binder.h"

void TipsContainer::Describe(engine::TypeBuilder<TipsContainer>& type) {
    type.Fields<&TipsContainer::btnBg>();
    engine::MayBeStored<TipsContainer, &TipsContainer::OnBtnBgClick>();
}

void TipsContainer::Created() {
    if (btnBg) btnBg->onClick.Add(this, &TipsContainer::OnBtnBgClick);
}

void TipsContainer::OpenTips(engine::Transform* element, engine::Transform* curParent) {
    AddElement(element, curParent);
    Owner()->SetActive(true);
}

void TipsContainer::AddElement(engine::Transform* element, engine::Transform* curParent) {
    if (!element) return;
    if (eleLast != element) GiveBack();
    element->Owner()->SetActive(true);
    eleLast = element;
    // An element that already sits here must keep its remembered parent, or it would be given back
    // to the container itself.
    if (curParent != GetTransform()) eleLastParent = curParent;  // else it is borrowed already
    element->Owner()->SetParent(Owner());
}

void TipsContainer::GiveBack() {
    // Both references are emptied even when the element is gone, so no old parent is left for the
    // next one.
    engine::Transform* element = std::exchange(eleLast, nullptr).Get();
    const engine::Transform* parent = std::exchange(eleLastParent, nullptr).Get();
    if (!element) return;
    element->Owner()->SetActive(false);
    if (parent) element->Owner()->SetParent(parent->Owner());
}

void TipsContainer::OnBtnBgClick() {
    GiveBack();
    Owner()->SetActive(false);
}

void BindTipsContainer(engine::script::Binder& binder) {
    using T = TipsContainer;
    binder.Class<T>()
        .Methods<&T::OpenTips, &T::AddElement, &T::OnBtnBgClick>()
        .Fields<&T::eleLast, &T::eleLastParent>()
        .TakesNil();
}
