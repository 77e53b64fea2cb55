/*
 * Registers the lamp's fields with the engine and its methods with scripts, and dims by
 * multiplying the stored strength.
 */
#include "room/lamp.h"

#include "engine/script/binder.h"

void Lamp::Describe(engine::TypeBuilder<Lamp>& type) {
    type.Fields<&Lamp::mode, &Lamp::strength_>();
}

float Lamp::Dim(float share) {
    return strength_ *= share;
}

void BindLamp(engine::script::Binder& binder) {
    binder.Class<Lamp>()
        .Methods<&Lamp::Dim>()
        .Properties<&Lamp::IsOn, &Lamp::Watts>()
        .Setters<&Lamp::SetStrength>();
}
