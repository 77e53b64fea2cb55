/*
 * Looks up the lower and upper rjt bound of an equipment row for a given equipment level. Both
 * getters list their fifteen columns in band order and leave the choice to BandValue.
 */
#include "data/schema/item_rules.h"

namespace {

// Each band of nine equipment levels has bounds of its own.
using Bound = int32_t VoskStaticDataEquipAttrEle::*;

// Levels 0 to 8 use the first band and 126 to 134 the last: level 20 gives 20 / 9 = 2, the third
// column. Levels from 135 up, or from -9 down, give 0. The reference to an array of 15 makes a
// column list of another length fail to compile.
int BandValue(const VoskStaticDataEquipAttrEle& row, const Bound (&bands)[15], int equipLv) {
    const int band = equipLv / 9;
    return band >= 0 && band < 15 ? row.*bands[band] : 0;
}

}  // namespace

int VoskStaticDataEquipAttrEle::GetRJTMin(int equipLv) const {
    using Row = VoskStaticDataEquipAttrEle;
    static constexpr Bound bands[] = {&Row::rjt1Min,  &Row::rjt2Min,  &Row::rjt3Min,  &Row::rjt4Min,
                                      &Row::rjt5Min,  &Row::rjt6Min,  &Row::rjt7Min,  &Row::rjt8Min,
                                      &Row::rjt9Min,  &Row::rjt10Min, &Row::rjt11Min, &Row::rjt12Min,
                                      &Row::rjt13Min, &Row::rjt14Min, &Row::rjt15Min};
    return BandValue(*this, bands, equipLv);
}

int VoskStaticDataEquipAttrEle::GetRJTMax(int equipLv) const {
    using Row = VoskStaticDataEquipAttrEle;
    static constexpr Bound bands[] = {&Row::rjt1Max,  &Row::rjt2Max,  &Row::rjt3Max,  &Row::rjt4Max,
                                      &Row::rjt5Max,  &Row::rjt6Max,  &Row::rjt7Max,  &Row::rjt8Max,
                                      &Row::rjt9Max,  &Row::rjt10Max, &Row::rjt11Max, &Row::rjt12Max,
                                      &Row::rjt13Max, &Row::rjt14Max, &Row::rjt15Max};
    return BandValue(*this, bands, equipLv);
}
