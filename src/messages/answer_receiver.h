#pragma once
// The game server's answers to requests. The socket client knows nothing about requests: it hands each answer
// to whoever keeps those that wait.

#include <cstdint>

namespace Velder {
class ByteBuffer;
}

namespace TarnGame {

class IAnswerReceiver {
  public:
    static inline IAnswerReceiver* current = nullptr;

    virtual ~IAnswerReceiver() = default;
    // On the main thread, while frames are being delivered. `answer` stands at the begin of the payload and
    // is used again for the next frame. No request may wait under that serial any more.
    virtual void OnAnswer(uint16_t serial, Velder::ByteBuffer& answer) = 0;
};

}  // namespace TarnGame
