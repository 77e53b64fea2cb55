#pragma once
// Pooled scene objects. Only the facade's own start-up adds it.

#include "facade/base.h"

class PoolCenter : public Velder::View {
    TARN_TYPE(PoolCenter, View, "PoolCenter")
};
