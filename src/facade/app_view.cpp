/*
 * Listens for five start-up notices but logs just the body of UPDATE_MESSAGE; the others pass
 * without effect. Created withdraws the names before registering them, both from the same list.
 */
#include "facade/app_view.h"

#include "core/log.h"

void AppView::Created() {
    static constexpr std::string_view messages[] = {NotiConst::UPDATE_MESSAGE, NotiConst::UPDATE_EXTRACT,
                                                    NotiConst::UPDATE_DOWNLOAD, NotiConst::UPDATE_PROGRESS,
                                                    NotiConst::SOUND_MESSAGE};
    RemoveMessage(this, messages);
    RegisterMessage(this, messages);
}

void AppView::OnMessage(IMessage& message) {
    if (message.Name() == NotiConst::UPDATE_MESSAGE)
        LogMgr::LogFormat("On Message: {0}", BodyText(message.Body()));
}
