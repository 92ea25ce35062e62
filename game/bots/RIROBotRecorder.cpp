#include "game/bots/RIROBotRecorder.h"

#include "engine/device/Device.h"
#include "engine/diagnostics/CrashReporter.h"
#include "engine/text/Format.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

#include <fstream>

namespace Game
{

using InputType = PlayerInput::InputType;

void RIROBotRecorder::StartRecording(BotRecording::BotHeader header)
{
    header.m_frameFinished = 0;
    Engine::CrashReporter::Current().Log(Engine::Format(
        "New BotRecording: Level: {0} Node: {1} PlayerIndex: {2}", header.m_levelId, header.m_node,
        header.m_playerIndex));
    m_recording = {std::move(header), {}};
    m_inputs.clear();
}

void RIROBotRecorder::AddInput(Frame frame, const PlayerInput& input)
{
    if (!m_recording || input.m_type == InputType::Idle || input.m_type == InputType::Ready)
        return;
    Engine::CrashReporter::Current().Log(Engine::Format("Frame: {0}\t InputType: {1}", frame, input.m_type));
    const auto stored = std::ranges::find(m_inputs, frame, &BotKeyFrame::m_frame);
    if (stored == m_inputs.end())
        m_inputs.push_back({frame, input});
    else
        stored->m_input = input;
    if (input.m_type != InputType::Goal)
        return;
    m_recording->m_header.m_frameFinished = std::uint16_t(int(frame));
    StopRecording();
}

void RIROBotRecorder::StopRecording()
{
    if (!m_recording)
        return;
    BotRecording recording = *std::exchange(m_recording, std::nullopt);
    recording.SetKeyFrames(m_inputs);

    const BotRecording::BotHeader& header = recording.m_header;
    const std::filesystem::path folder = Engine::Device::Current().m_persistentFolder;
    const std::filesystem::path path =
        folder / BotRecording::GetFileName(header.m_levelId, header.m_node, header.m_playerIndex);
    Core::Log::Info(LogID::BOTS, "Saving recording to {0}", path.string());
    std::filesystem::create_directories(folder);
    std::ofstream file(path, std::ios::binary);
    file << recording.Write();
    file.close();
    if (!file)
        throw std::runtime_error("Can't write " + path.string());
}

} // namespace Game
