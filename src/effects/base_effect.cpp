#include "effects/base_effect.h"

#include "engine/script/binder.h"
#include "ui/ui_manager.h"

void BaseEffect::OnDeleteImp() {
    if (std::exchange(attachedToUI, false)) UIManager::Instance()->RemoveAttachedEffect(this);
}

void BindBaseEffect(engine::script::Binder& binder) {
    binder.Class<BaseEffect>("BaseEffect").Methods<&BaseEffect::AttachToUI, &BaseEffect::DeleteEffect>();
}
