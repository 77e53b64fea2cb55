#include "facade/message.h"

#include "engine/base/format.h"

std::string BodyText(const std::any& body) {
    if (!body.has_value()) return "null";
    if (const auto* text = std::any_cast<std::string>(&body)) return *text;
    return body.type().name();
}

std::string Message::ToString() const {
    return engine::Format("Notification Name: {0}\nBody:{1}\nType:{2}", m_name, BodyText(m_body),
                          m_type.empty() ? "null" : m_type);
}
