#pragma once

#include "services/backend/server/Call.h"
#include "services/backend/storage/Database.h"

namespace Backend
{

// Whoever has ordered something, or bought it for good, gets it by the name under which the phone's shop sold it then.
// So the store's catalogue keeps all names that were ever served, whatever becomes of prices and sales: those that it
// lacks now, as ways to buy that nobody is offered, and products that are gone, as "FormerProduct".
Engine::JsonDictionary KeepSoldProducts(Engine::JsonDictionary catalogue, Database& database);

} // namespace Backend
