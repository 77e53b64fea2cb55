#pragma once

#include "facade/base.h"

// Notes the progress of start-up in the log.
class AppView : public Velder::View {
    TARN_TYPE(AppView, View, "AppView")
  public:
    void Created() override;
    void OnMessage(IMessage& message) override;
};
