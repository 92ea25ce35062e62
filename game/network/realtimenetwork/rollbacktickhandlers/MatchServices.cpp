#include "game/network/realtimenetwork/rollbacktickhandlers/MatchServices.h"

#include "engine/context/Context.h"

namespace Game
{

namespace
{
const Engine::ApplicationState<MatchServices> s_services;
} // namespace

MatchServices& MatchServices::Current()
{
    return *s_services;
}

} // namespace Game
