#pragma once

#include <random>
#include <string>

namespace Tools
{

// One of the back-end's calls, with anything in it.
struct RandomCall
{
    std::string m_path;
    std::string m_arguments; // An object of JSON.

    static RandomCall Make(std::mt19937& random);
};

} // namespace Tools
