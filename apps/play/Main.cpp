#include "apps/play/PlayedGame.h"
#include "packages/options/Options.h"

#include <cstdio>

int main(int count, char** arguments)
try
{
    std::string error;
    const auto options = PlayOptions::Read(std::span(arguments + 1, std::size_t(count - 1)), error);
    if (const std::optional<int> ending = Options::TellHelp(options, error, PlayOptions::Help))
        return *ending;
    PlayedGame(*options).Run();
}
catch (const Engine::NoDisplay& error)
{
    std::fprintf(stderr, "%s: ./simulate plays a match without one, and --offscreen WxH draws one\n", error.what());
    return 1;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "play: %s\n", error.what());
    return 1;
}
