#pragma once

#include "engine/json/JsonValue.h"

#include <functional>
#include <stdexcept>

namespace Game
{

// A built-in file that can't be used, with its path and the field at fault.
class ContentError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// Reads one of the application's assets whose data has the form in which the back-end sends such data too. It may have
// comments.
//
// The reader gives back what it would write for the data. The two are compared, since faults that are forgiven to the
// back-end are errors here: every field must be there, be known, and have been read as it was meant.
void LoadContentFile(
    const std::string& path, const std::function<Engine::JsonValue(const Engine::JsonValue& data)>& read);

} // namespace Game
