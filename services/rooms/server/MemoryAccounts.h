#pragma once

#include "services/rooms/server/Budget.h"

#include <cstddef>

namespace Rooms
{

// How much memory the server uses, in bytes: in all, and for each address that clients come from. It only counts.
class MemoryAccounts
{
public:
    struct Account
    {
        std::size_t m_properties = 0;
        std::size_t m_messages = 0; // Buffered ones, from and to clients.
        std::size_t m_connections = 0;
        std::size_t m_rooms = 0;

        // For each connection, since thousands of players may share the address of a mobile operator.
        std::size_t ShareOfRooms(std::size_t added = 0) const;
    };
    using Item = std::size_t Account::*;

    // A part of all memory, and of what an address has, for as long as this object lives. Accounts have to outlive it.
    class Holding
    {
    public:
        Holding(MemoryAccounts& accounts, Account& address, Item item, std::size_t size)
            : m_ofAll(accounts.m_all.*item, size),
              m_ofAddress(address.*item, size)
        {
        }

        std::size_t Size() const { return m_ofAll.Size(); }
        void Resize(std::size_t size)
        {
            m_ofAll.Resize(size);
            m_ofAddress.Resize(size);
        }

    private:
        Share m_ofAll;
        Share m_ofAddress;
    };

    MemoryAccounts(std::size_t limit, std::size_t limitPerAddress) : m_limit(limit), m_limitPerAddress(limitPerAddress)
    {
    }

    const Account& All() const { return m_all; }

    // Whether so much more may be kept. A quarter of the memory is for connected clients and their messages alone.
    bool HasSpace(std::size_t size) const { return SizeWithoutMessages() + size <= m_limit / 4 * 3; }
    bool HasSpaceForConnections() const { return SizeWithoutMessages() <= m_limit / 8 * 7; }
    bool HasSpace(const Account& address, std::size_t size) const
    {
        return address.m_properties + size <= m_limitPerAddress / 4 * 3;
    }

    // Whether there is more than so many sixteenths of a limit, either in all or for the address.
    bool HoldsTooMuch(const Account& address, std::size_t sixteenths = 16) const
    {
        return SizeWithoutMessages() + m_all.m_messages > m_limit / 16 * sixteenths ||
               address.m_properties + address.m_messages > m_limitPerAddress / 16 * sixteenths;
    }

private:
    std::size_t SizeWithoutMessages() const;

    Account m_all;
    const std::size_t m_limit;
    const std::size_t m_limitPerAddress;
};

} // namespace Rooms
