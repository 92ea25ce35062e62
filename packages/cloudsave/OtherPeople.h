#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace CloudSave
{

// A phone that several people use is a phone of its own for each of them: while somebody else is signed in, their
// progress waits here, as they have left it. It lies in the application's save, and so gets to the disk together with
// what takes its place. It never leaves the phone.
namespace OtherPeople
{

using Progress = std::vector<std::uint8_t>; // All of it, as Core::KeyValueSave writes it.

bool Has(const std::string& user);
void Keep(const std::string& user, const Progress& progress);
// Empty when there is none.
Progress Take(const std::string& user);

// Saves of theirs that went, but for what they have paid for.
void KeepOrders(const std::string& user, const Progress& save);
std::vector<Progress> TakeOrders(const std::string& user);

// The application's save without them.
Progress Remove(Progress save);

} // namespace OtherPeople

} // namespace CloudSave
