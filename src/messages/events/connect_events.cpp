/*
 * Drives a connection attempt with timeouts. _DoEvent starts it and waits; _OnTimeOver counts a
 * failure, then either reconnects and waits again or gives up, reports the error and runs the
 * configured fail event. Success during a wait is seen by BaseNetTool::OnConnect, which finishes
 * the registered event. Prepare has to come before DoEvent.
 */
#include "messages/events/connect_events.h"

#include "core/log.h"
#include "messages/events/event_center.h"

void NET_TryConnectEventOnIp::Prepare(std::shared_ptr<BaseNetTool> net, const std::string& ip, int port,
                                      int tryCount, float overTime, const std::string& connectFailEvent) {
    mNet = std::move(net);
    mIp = ip;
    mPort = port;
    mTryCount = tryCount;
    mOverTime = overTime;
    mConnectFailEventName = connectFailEvent;
}

std::string NET_TryConnectEventOnIp::IpInfo() const {
    return engine::Format("[{0}]:[{1}]", mIp, mPort);
}

bool NET_TryConnectEventOnIp::NetProcess() {
    mNet->Process(0);
    return mNet->IsOk();
}

bool NET_TryConnectEventOnIp::_DoEvent() {
    if (!mNet) return false;  // the other side has sent one
    // Finishes an earlier attempt of this connection. Event and connection now hold each other
    // until the connection lets go, in FinishConnectEvent or for another attempt.
    mNet->SetConnectEvent(shared_from_this());
    Log(engine::Format("*** Begin connect to {0} *******************", IpInfo()));
    Connect();
    if (NetProcess()) {
        Finish();
    } else {
        WaitTime(mOverTime);
    }
    return true;
}

void NET_TryConnectEventOnIp::_OnTimeOver() {
    if (mNet->IsOk()) {
        Finish();
        return;
    }
    ++mCurrentTryCount;
    // With 6 tries the first five timeouts reconnect and the sixth gives up; 0 or 1 allow only the
    // first attempt.
    if (mCurrentTryCount < mTryCount) {
        mNet->OnError(
            engine::Format("XXX Try connect fail once time >>>{0} to {1}", mCurrentTryCount, IpInfo()));
        Log(engine::Format("XXX Try [{0}] fail, now try once time to connect >>> {1} *******",
                           mCurrentTryCount, IpInfo()));
        if (GetFinished()) return;  // who heard of the error has given up, or tries elsewhere
        mNet->ReConnect();
        if (NetProcess()) {
            Finish();
        } else {
            WaitTime(mOverTime);
        }
        return;
    }
    // Finished first, so that OnConnectFail, which finishes the registered event, has no effect on
    // this one.
    Finish();
    mNet->OnConnectFail();
    mNet->OnError("XXXXXX Fail: connect to " + IpInfo());
    EventCenter* center = mNet->GetEventCenter();
    if (mConnectFailEventName.empty() || !center) return;
    if (const EventPtr evt = center->StartEvent(mConnectFailEventName)) {
        evt->set("IP", mIp);
        evt->set("PORT", mPort);
        evt->DoEvent();
    } else {
        LOG::logError("No register event > " + mConnectFailEventName);
    }
}
