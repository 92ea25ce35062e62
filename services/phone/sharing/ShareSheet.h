#pragma once

#include <string>

namespace Phones
{

// Hands a text, and perhaps a picture as a PNG or JPEG file, to another application on the phone, if the person wants
// to. The phone keeps what was shared last: the folder "shared" holds message.txt and picture.png or picture.jpg.
//
// A picture that is neither is a std::invalid_argument.
void Share(std::string text, std::string picture = {});

} // namespace Phones
