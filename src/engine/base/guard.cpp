/*
 * Rethrows the exception being handled to learn its type, then logs its what() text, or a fixed
 * phrase for other types.
 */
#include "engine/base/guard.h"

#include <exception>

#include "engine/base/console.h"

namespace engine {

void LogException(std::string_view whose) {
    try {
        throw;
    } catch (const std::exception& exception) {
        console::Write(LogKind::Exception, Format("{0}: {1}", whose, exception.what()));
    } catch (...) {
        console::Write(LogKind::Exception, Format("{0}: unknown exception", whose));
    }
}

}  // namespace engine
