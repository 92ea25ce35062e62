/*
 * Hands two folders from the command line to MakePictures. It exits with 2 for a wrong number of
 * arguments and 1 for an exception.
 */
#include "tools/draw_pictures/maker/PictureMaker.h"

#include <exception>
#include <iostream>

int main(int argumentCount, char** arguments)
{
    if (argumentCount != 3)
    {
        std::cerr << "Makes sprites of all drawings below CONTENT: draw_pictures CONTENT OUTPUT\n";
        return 2;
    }
    try
    {
        Tools::MakePictures(arguments[1], arguments[2]);
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
