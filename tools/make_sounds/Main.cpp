/*
 * Turns a folder of recipes into one bank, or into separate sound files if the target's name
 * doesn't end in ".bank"; wrong usage gives 2 and an exception 1.
 */
#include "tools/make_sounds/synthesis/SoundBank.h"

#include <exception>
#include <fstream>
#include <iostream>

int main(int argumentCount, char** arguments)
{
    if (argumentCount != 3)
    {
        std::cerr << "Makes the sounds of the recipes in SOURCE: make_sounds SOURCE FILE.bank\n"
                     "To listen to them one by one: make_sounds SOURCE FOLDER\n";
        return 2;
    }
    try
    {
        const std::filesystem::path target = arguments[2];
        if (target.extension() != ".bank")
        {
            Tools::WriteSounds(arguments[1], target);
            return 0;
        }
        // The bank is complete in memory before the file is opened, so a faulty recipe leaves an
        // earlier bank as it was.
        const std::string bank = Tools::MakeSoundBank(arguments[1]);
        std::ofstream file(target, std::ios::binary);
        file << bank;
        // Closing writes out what is still buffered; only after it does the check see all errors.
        file.close();
        if (!file)
            throw std::runtime_error("Can't write " + target.string());
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
