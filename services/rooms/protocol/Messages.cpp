#include "services/rooms/protocol/Messages.h"

#include "services/rooms/protocol/Codec.h"

namespace Rooms
{

namespace
{

template<class Message>
void EncodeMessage(const Message& message, Bytes& bytes)
{
    bytes.clear();
    Encoder(bytes).Write(message);
}

template<class Message>
std::optional<Message> DecodeMessage(std::span<const std::byte> bytes)
{
    std::optional<Message> message(std::in_place);
    Decoder decoder(bytes);
    decoder.Read(*message);
    if (!decoder.IsComplete())
        message.reset();
    return message;
}

} // namespace

void Encode(const Request& request, Bytes& message)
{
    EncodeMessage(request, message);
}
void Encode(const Notice& notice, Bytes& message)
{
    EncodeMessage(notice, message);
}

std::optional<Request> DecodeRequest(std::span<const std::byte> message)
{
    return DecodeMessage<Request>(message);
}
std::optional<Notice> DecodeNotice(std::span<const std::byte> message)
{
    return DecodeMessage<Notice>(message);
}

} // namespace Rooms
