/*
 * Hands its three folders to PackBundles and answers with an exit code: 0 when done, 1 after an
 * error, 2 for wrong arguments.
 */
#include "tools/pack_bundles/packer/BundlePacker.h"

#include <exception>
#include <iostream>

int main(int argumentCount, char** arguments)
{
    if (argumentCount != 4)
    {
        std::cerr << "Packs each folder of SOURCE into a bundle: pack_bundles SOURCE STREAMING_ASSETS PICTURES\n";
        return 2;
    }
    try
    {
        Tools::PackBundles(arguments[1], arguments[2], arguments[3]);
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
