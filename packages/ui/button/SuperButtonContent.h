#pragma once

#include "engine/graphics/Sprite.h"
#include "engine/objects/Type.h"

#include <memory>
#include <string>
#include <vector>

namespace UI
{

// The base of what a button can hold: small values, one of each type.
struct ISuperButtonContent
{
    virtual ~ISuperButtonContent() = default;
    virtual void Visit(Engine::Archive& archive) = 0;
};

struct SuperButtonText : ISuperButtonContent
{
    SuperButtonText(std::string text = {}) : m_text(std::move(text)) {}
    void Visit(Engine::Archive& archive) override;

    std::string m_text;
};

struct SuperButtonImage : ISuperButtonContent
{
    SuperButtonImage(Engine::Sprite* image = nullptr) : m_image(image) {}
    void Visit(Engine::Archive& archive) override;

    Engine::Ref<Engine::Sprite> m_image;
};

// In data a list: [{"type": "UI::SuperButtonText", "Text": "Play"}]
class SuperButtonContents
{
public:
    // The first value that is of that type or derives from it; none without one.
    template<class T>
    const T* Find() const
    {
        for (const auto& content : m_contents)
            if (const auto* match = dynamic_cast<const T*>(content.get()))
                return match;
        return nullptr;
    }

    // In place of the value of exactly that type. False when there was none.
    bool Set(std::shared_ptr<ISuperButtonContent> content);
    bool Remove(const std::type_info& type);
    bool Clear() { return !std::exchange(m_contents, {}).empty(); }

    void Visit(Engine::Archive& archive);

private:
    std::vector<std::shared_ptr<ISuperButtonContent>> m_contents; // Shared with copies, as nobody changes them.
};

namespace Detail
{
void RegisterContent(const Engine::Type& type, std::shared_ptr<ISuperButtonContent> (*make)());
} // namespace Detail

// Lets data name a type of content.
template<class T>
class RegisteredContent
{
public:
    RegisteredContent()
    {
        Detail::RegisterContent(
            Engine::Type::Of<T>(), []() -> std::shared_ptr<ISuperButtonContent> { return std::make_shared<T>(); });
    }
};

} // namespace UI
