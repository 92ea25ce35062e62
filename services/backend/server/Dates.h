#pragma once

#include "services/backend/server/Call.h"

namespace Backend
{

// "2024-01-31T12:00:00Z"
std::string ToDate(Time time);

// The same read again; another text is a std::invalid_argument.
Time ParseDate(std::string_view date);

} // namespace Backend
