/*
 * Pairs two lists by index into a map: with a defSize of 80, two models and the one size 60 become
 * 60 and 80.
 */
#include "ui/window/irregular_screen_table.h"

#include "engine/script/binder.h"

void IrregularScreenTable::Describe(engine::TypeBuilder<IrregularScreenTable>& type) {
    using T = IrregularScreenTable;
    type.Fields<&T::defSize, &T::models, &T::sizes>();
}

void IrregularScreenTable::Init() {
    data.clear();
    // A model listed twice keeps its first size.
    for (size_t i = 0; i < models.size(); ++i) data.emplace(models[i], i < sizes.size() ? sizes[i] : defSize);
}

void BindIrregularScreenTable(engine::script::Binder& binder) {
    binder.Class<IrregularScreenTable>()
        .Methods<&IrregularScreenTable::Init>()
        .Fields<&IrregularScreenTable::data>();
}
