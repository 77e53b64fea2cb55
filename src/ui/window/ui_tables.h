#pragma once
// What the design tables say about windows. Outside of the game, where there are none, the values are those of a
// fresh record.

#include <string_view>

class VoskStaticDataCanvasRootEle;
class VoskStaticDataUIEle;

namespace ui_tables {

const VoskStaticDataUIEle* FindWindow(std::string_view name);  // none when the table doesn't have it
const VoskStaticDataCanvasRootEle* FindCanvasRoot(std::string_view name);
bool HasSeveralCanvasRoots();
float DelayDestroySeconds();
int NewServerAgeDays();

}  // namespace ui_tables
