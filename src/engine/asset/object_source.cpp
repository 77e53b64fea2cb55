/*
 * Parses the text of an object and replaces every "like" that can be resolved with the template it
 * names. CopyTemplates hands the tree to a Copier, which walks a node and then its children. For a
 * "like" it fetches the text through findSource, parses it with ParseObject, resolves what that
 * template copies in turn, and lays the node's own keys on top. Names and faults collect in the
 * caller's CompiledObjects, so one bad template doesn't keep the others from being resolved.
 */
#include "engine/asset/object_source.h"

#include <algorithm>
#include <set>

#include "engine/base/format.h"
#include "engine/base/text.h"

namespace engine {

namespace {

using Json = nlohmann::ordered_json;

// Looks for keys that stand twice in one object. What is no JSON at all is found by whoever parses it.
class RepeatedKeys : public nlohmann::json_sax<Json> {
  public:
    std::string first;

    bool start_object(size_t) override { return open_.emplace_back(), true; }
    bool end_object() override { return open_.pop_back(), true; }
    bool key(std::string& name) override {
        // Once `first` is set, the false returned below ends the parse, so the first repeat is the
        // one reported.
        if (!open_.back().insert(name).second) first = name;
        return first.empty();
    }
    bool null() override { return true; }
    bool boolean(bool) override { return true; }
    bool number_integer(int64_t) override { return true; }
    bool number_unsigned(uint64_t) override { return true; }
    bool number_float(double, const std::string&) override { return true; }
    bool string(std::string&) override { return true; }
    bool binary(Json::binary_t&) override { return true; }
    bool start_array(size_t) override { return true; }
    bool end_array() override { return true; }
    bool parse_error(size_t, const std::string&, const nlohmann::detail::exception&) override {
        return false;
    }

  private:
    // One set for each object still open, the innermost last, so a parent and its child may use
    // the same key.
    std::vector<std::set<std::string>> open_;
};

// Lays the keys of `over` on a copied object: records key by key, children by name, anything else as a whole.
void Overlay(Json& base, const Json& over) {
    for (const auto& [key, value] : over.items()) {
        // A key that base lacks is created here as null and so ends up in the plain assignment
        // below.
        Json& present = base[key];
        if (key == "children" && present.is_array() && value.is_array()) {
            for (const Json& child : value) {
                // Base children A and B under B and C give A, the changed B, then C. A child
                // without a name matches nothing and is added.
                const auto same = std::find_if(present.begin(), present.end(), [&](const Json& other) {
                    return child.is_object() && other.is_object() && child.contains("name") &&
                           other.contains("name") && child["name"] == other["name"];
                });
                if (same == present.end()) {
                    present.push_back(child);
                } else {
                    Overlay(*same, child);
                }
            }
        } else if (present.is_object() && value.is_object()) {
            Overlay(present, value);
        } else {
            present = value;
        }
    }
}

class Copier {
  public:
    Copier(const FindSource& findSource, CompiledObjects& result)
        : findSource_(findSource), result_(result) {}

    void Copy(Json& node) {
        if (!node.is_object()) return;
        if (node.contains("like")) TakeTemplate(node);
        // Children from the template have already lost their "like" in TakeTemplate, so this walk
        // resolves those that the node itself brought.
        if (const auto children = node.find("children"); children != node.end() && children->is_array()) {
            for (Json& child : *children) Copy(child);
        }
    }

  private:
    void TakeTemplate(Json& node) {
        const std::string name = node["like"].is_string() ? node["like"].get<std::string>() : "";
        // Erased before the overlay, which would otherwise put it back into the result. After a
        // fault the node stays with its remaining keys.
        node.erase("like");
        result_.sources.push_back(name);
        const std::optional<std::string> text = findSource_ ? findSource_(name) : std::nullopt;
        // ParseObject writes to `error` only when it fails, so an empty `error` after these steps
        // means that base holds a tree.
        std::string error = text ? "" : "there is no such template";
        std::optional<Json> base = text ? ParseObject(*text, error) : std::nullopt;
        // Ends endless copying: if a copies b and b copies a, copied_ holds a and b when a comes
        // up again, and it is refused.
        if (std::ranges::find(copied_, ToLower(name)) != copied_.end()) error = "it is a copy of itself";
        if (!error.empty()) {
            result_.errors.push_back(Format("\"like\": \"{0}\": {1}", name, error));
            return;
        }
        // The name is listed only while the template's own tree is resolved. The node's own
        // children are walked later and may name the same template again.
        copied_.push_back(ToLower(name));
        Copy(*base);
        copied_.pop_back();
        Overlay(*base, node);
        node = std::move(*base);
    }

    const FindSource& findSource_;
    CompiledObjects& result_;
    std::vector<std::string> copied_;  // the templates inside which the node stands
};

}  // namespace

// Two passes: a parser that asks back for each value takes time by the square of a list's length.
std::optional<Json> ParseObject(std::string_view source, std::string& error) {
    RepeatedKeys repeated;
    // The result is ignored because broken text fails again in Json::parse, which gives the
    // reason. Both passes accept comments in the text.
    Json::sax_parse(source, &repeated, Json::input_format_t::json, true, true);
    if (!repeated.first.empty()) {
        error = Format("the key {0} stands twice in one object", repeated.first);
        return std::nullopt;
    }
    try {
        Json json = Json::parse(source, nullptr, true, true);
        if (json.is_object()) return json;
        error = "an object in braces is missing";
    } catch (const Json::exception& exception) {
        const std::string_view text = exception.what();
        // Cuts the library's prefix, such as "[json.exception.parse_error.101] ", from the
        // message.
        error = text.substr(text.find("] ") + 2);
    }
    return std::nullopt;
}

void CopyTemplates(Json& tree, const FindSource& findSource, CompiledObjects& result) {
    Copier(findSource, result).Copy(tree);
}

}  // namespace engine
