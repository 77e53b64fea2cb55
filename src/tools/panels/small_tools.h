#pragma once
// Small things for developers' scenes.

#include "core/data_model.h"
#include "engine/scene/component.h"

namespace engine {
class Text;
}

// The frames of a second, in builds with the debug switch.
class FPSTextShowContorller : public engine::Component {
    TARN_TYPE(FPSTextShowContorller, engine::Component, "FPSTextShowContorller")
  public:
    static void Describe(engine::TypeBuilder<FPSTextShowContorller>& type);
    float Value = 0;
    engine::Ref<engine::Text> CacheText;
    float TimeStep = 1;  // seconds from one figure to the next

    void Started() override;
    void Update() override;

  private:
    float TimeTotalNum = 0;
    int Count = 0;
};

// For trying how records tell that they change.
struct TestData : Vosk::Model::Data {
    Vosk::Model::TypedDataProperty<int> intProperty{this, "Int", 0};
    Vosk::Model::ArrayTypedDataProperty<int> arrayProperty{this, "Array", 1, 5};

    void TestChange();
};
