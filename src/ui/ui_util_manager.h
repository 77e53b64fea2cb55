#pragma once
// Tips and the clipboard, for the scripts' windows.

#include "core/singleton.h"
#include "ui/text/ui_tips_util.h"
#include "ui/widgets/ui_rect_transform.h"

class UIUtilManager : public VoskSingleton<UIUtilManager> {
    TARN_TYPE(UIUtilManager, VoskSingleton, "UIUtilManager")
  public:
    UITipsUtil uiTipsUtil;
    UIUtilClipboard uiUtilClipboard;
};
