#pragma once
// How the values of records pass to and from the scripts; for bind_*.cpp files only. The scripts see the
// value itself: nil, a number, a text, a buffer, table or record, an engine object, or what a script once put
// in.
//
// A script's number becomes an int32 where it is one, else an uint64 if it is whole and positive, else a
// double.

#include "engine/script/convert.h"
#include "messages/records/data.h"

namespace engine::script {

template <>
struct Convert<::Data> {
    static void Push(lua_State* L, const ::Data& value);
    static ::Data Get(lua_State* L, int index);
    static Fit Fits(lua_State* L, int index) { return Convert<Value>::Fits(L, index); }
    static std::string Name() { return "any value"; }
};

}  // namespace engine::script
