#pragma once
// Typed access to the tables of the column database.

#include "core/singleton.h"

class FieldTableWrapperCenter : public VoskSingleton<FieldTableWrapperCenter> {
    TARN_TYPE(FieldTableWrapperCenter, VoskSingleton, "FieldTableWrapperCenter")
};
