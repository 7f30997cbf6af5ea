#pragma once

#include <exception>
#include <functional>
#include <string>

namespace engine {

using ErrorHandler = std::function<void(const std::string& what)>;

// The one place that hears of every error that reached an edge: a timer, a message, a touch. It logs by default.
void setErrorHandler(ErrorHandler handler);
void reportError(const std::exception_ptr& error);

// Runs one step of the program. A failed precondition ends this step only; the rest of the program goes on.
template <class Function>
void guarded(Function&& step)
{
    try {
        step();
    } catch (...) {
        reportError(std::current_exception());
    }
}

} // namespace engine
