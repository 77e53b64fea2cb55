#pragma once
// Curves as parameters: any list of CurveKey, such as a curve of the content's. Every file that binds a function with
// one includes this.

#include "engine/reflect/value_type.h"
#include "engine/script/binder.h"
#include "engine/script/described.h"

namespace engine::script {

template <>
struct Convert<Curve> {
    static void Push(lua_State* L, const Curve& curve) {
        Convert<std::vector<CurveKey>>::Push(L, curve.keys);
    }
    static Curve Get(lua_State* L, int index) {
        Curve curve;
        SetDescribed(L, ValueTypeOf<Curve>(), &curve, index);
        return curve;
    }
    static Fit Fits(lua_State* L, int index) { return ListFits(L, index); }
    static std::string Name() { return "list of CurveKey"; }
};

}  // namespace engine::script
