#include "tools/check_content/checker/ContentChecker.h"

#include <exception>
#include <iostream>

int main(int argumentCount, char** arguments)
try
{
    if (argumentCount != 3)
    {
        std::cerr << "Looks for faults in the game's content: check_content FOLDER PICTURES\n";
        return 2;
    }
    const std::vector<std::string> faults = Tools::CheckContent(arguments[1], arguments[2]);
    for (const std::string& fault : faults)
        std::cerr << fault << '\n';
    return faults.empty() ? 0 : 1;
}
catch (const std::exception& error)
{
    std::cerr << error.what() << '\n';
    return 1;
}
