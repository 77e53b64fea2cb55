/*
 * Splits an event's text at its commas when first asked and keeps the pieces for later calls.
 */
#include "data/schema/spells.h"

const std::vector<std::string>& voskStaticDataSpellNode::GetParsedEvent(int ev) const {
    static const std::vector<std::string> none;
    const engine::PoolText texts[] = {onEnterEvent,   onLeaveEvent,   onCustomEvent1, onCustomEvent2,
                                      onCustomEvent3, onCustomEvent4, onCustomEvent5};
    // The events run from 0 to 6; other numbers get the shared empty list.
    if (ev < 0 || ev >= static_cast<int>(std::size(texts))) return none;
    eventParamParsed.resize(std::size(texts));
    std::vector<std::string>& pieces = eventParamParsed[static_cast<size_t>(ev)];
    // Parsing leaves at least one piece, even for empty text, so a filled list is a parsed one.
    // "a,,b" gives "a", "" and "b".
    if (!pieces.empty()) return pieces;
    std::string_view text = texts[ev];
    for (size_t comma; (comma = text.find(',')) != std::string_view::npos; text.remove_prefix(comma + 1)) {
        pieces.emplace_back(text.substr(0, comma));
    }
    pieces.emplace_back(text);
    return pieces;
}
