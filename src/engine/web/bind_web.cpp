#include "engine/script/binder.h"
#include "engine/web/http.h"

namespace engine {

// Whoever posts a form takes it from a script; form:AddField("name", "value") fills it.
void BindWeb(script::Binder& binder) {
    binder.Class<WebForm>("WebForm")
        .Constructor<>()
        .Methods<&WebForm::AddField>()
        .Method<&WebForm::AddBinaryData>(std::string("file"), std::string("application/octet-stream"));
}

}  // namespace engine
