#pragma once

#include "engine/events/Event.h"
#include "engine/objects/Component.h"

namespace Core
{

// Gets every link by which the phone opens the application, the one that started it included.
class DeepLinkReceiver : public Engine::Component
{
public:
    void OnWake() override;

protected:
    virtual void ProcessURL(const std::string& url) = 0;

private:
    void Open(const std::string& url);
};

} // namespace Core
