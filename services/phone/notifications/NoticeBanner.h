#pragma once

#include "engine/async/Task.h"

namespace Engine
{
class Application;
} // namespace Engine

namespace Phones
{

class Phone;

// Shows what the phone has to tell, as banners from above: over every application, and without keeping the person from
// using it. Who was away sees them on coming back. A tap opens the application by the notice's link.
Engine::Task<> ShowNotices(Phone& phone, Engine::Application& application);

} // namespace Phones
