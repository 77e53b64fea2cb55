/*
 * Writes a notice out as text, for which the type inside the std::any body is found by trying a
 * fixed list.
 */
#include "facade/message.h"

#include "engine/base/format.h"

namespace {

template <class... Kinds>
std::string TextOf(const std::any& body) {
    // Stays as the answer when the body is of a type that isn't listed, such as a struct.
    std::string text = "a value without a text";
    // The pointer form of any_cast gives null for another type instead of throwing. It matches
    // exact types, so at most one of Kinds fills the text.
    const auto take = [&](const auto* value) {
        if (value) text = engine::Format("{0}", *value);
    };
    (take(std::any_cast<Kinds>(&body)), ...);
    return text;
}

}  // namespace

std::string BodyText(const std::any& body) {
    if (!body.has_value()) return "null";
    return TextOf<std::string, std::string_view, const char*, bool, int32_t, uint32_t, int64_t, uint64_t,
                  float, double>(body);
}

std::string Message::ToString() const {
    return engine::Format("Notification Name: {0}\nBody:{1}\nType:{2}", m_name, BodyText(m_body),
                          m_type.empty() ? "null" : m_type);
}
