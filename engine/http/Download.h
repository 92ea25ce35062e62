#pragma once

#include "engine/http/HttpTransport.h"

namespace Engine
{

// Fetches what lies at a web address into a file. One that breaks off on the way goes on where it was after a moment,
// or begins anew where the server can't tell that it still has the same; a few times, then it ends. The result is what
// went wrong, a server's refusal too; empty when all is in the file.
Task<std::string>
Download(std::string url, std::filesystem::path file, std::shared_ptr<std::atomic<float>> progress = nullptr);

} // namespace Engine
