#pragma once

#include "packages/ui/cheats/Cheats.h"

namespace Phones
{

class Phone;

// What the developers' menu has for a phone, which has to outlive it: the services fail, are late or keep silent.
class PhoneCheats : public UI::HasCheats
{
public:
    explicit PhoneCheats(Phone& phone) : m_phone(phone) {}
    std::vector<UI::Cheat> Cheats() override;

private:
    Phone& m_phone;
};

} // namespace Phones
