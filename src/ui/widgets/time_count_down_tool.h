#pragma once
// Counts down to a moment in real time and writes the rest into a text, in one of ten forms; an image can show it as a
// dial. The steps follow game time. Hidden, it rests; shown again, it goes on, or ends at once when its time has come.

#include "engine/script/handles.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

class TimeCountDownTool : public engine::Component {
    TARN_TYPE(TimeCountDownTool, engine::Component, "TimeCountDownTool")
  public:
    static void Describe(engine::TypeBuilder<TimeCountDownTool>& type);

    // D days, H hours, M minutes, S seconds. THMS counts all hours, TMS, MS and MSMS all minutes.
    TARN_CLASS_ENUM(TimeFormat, int32_t, None, TMS, THMS, HMS, MS, S, DHM, DHMS, HM, MSMS)
    TARN_CLASS_ENUM(ImgTweenDir, int32_t, forward = 1, back)  // the dial empties; it fills

    engine::Ref<engine::Text> text;
    float interval = 1;              // seconds between two steps
    bool isChangTimeFormat = false;  // days and hours, then hours and minutes, then minutes
    engine::Ref<engine::Image> cdImage;
    engine::Image::FillMethod FillMethod = engine::Image::FillMethod::Radial360;
    TimeFormat timeFormat = TimeFormat::None;
    std::string textFormat;  // what the form makes of it: the Show... operations
    ImgTweenDir imgTweenDir = ImgTweenDir::forward;
    float BlinkTime = 300;  // both are kept for the scripts
    bool NeedBlink = false;

    void Setmaxtime(float time);  // of a full dial; else the first count-down's
    void SetEndCountDownCallBack(const engine::script::Table& lua, const engine::script::Function& luafunc);
    void BeginCountDown(float time);
    void ForceStopCountDown();  // without the callback

    void TextFormShow(int32_t number);  // seconds, in the form that is set
    void TextFormShowForMS(double number) { ShowMSMSFormat(number); }
    void ShowNoneFormat(int32_t seconds);
    void ShowTMSFormat(int32_t seconds);
    void ShowTHMSFormat(int32_t seconds);
    void ShowHMSFormat(int32_t seconds);
    void ShowMSFormat(int32_t seconds);
    void ShowSFormat(int32_t seconds);
    void ShowDHMFormat(int32_t seconds);
    void ShowDHMSFormat(int32_t seconds);
    void ShowHMFormat(int32_t seconds);
    void ShowMSMSFormat(double seconds);
    void ShowTHMFormat(int32_t seconds);  // the changing form

    void Enabled() override;
    void Disabled() override;

  private:
    void SetText(std::string_view shown);
    void ShowRest(double rest);
    void ShowDial(float share);
    void Start();
    engine::Routine CountDown();
    void EndCountDown();

    engine::script::Table table;
    engine::script::Function func;
    double NextTargetTime = 0;  // on the clock of real time
    float Maxtime = 0;
    bool IsSetMaxTime = false;
    bool isBegian = false;  // and not ended
    engine::RoutineHandle countDown_;
};
