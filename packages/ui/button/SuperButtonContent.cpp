#include "packages/ui/button/SuperButtonContent.h"

#include "engine/objects/Values.h"

#include <algorithm>
#include <map>

namespace UI
{

namespace
{

// The same for all applications, and complete before any runs.
using Makers = std::map<std::string_view, std::shared_ptr<ISuperButtonContent> (*)()>;
Makers& AllMakers()
{
    static Makers s_makers;
    return s_makers;
}

const RegisteredContent<SuperButtonText> s_text;
const RegisteredContent<SuperButtonImage> s_image;

const std::type_info& TypeOf(const ISuperButtonContent& content)
{
    return typeid(content);
}

} // namespace

void Detail::RegisterContent(const Engine::Type& type, std::shared_ptr<ISuperButtonContent> (*make)())
{
    AllMakers()[type.Name()] = make;
}

void SuperButtonText::Visit(Engine::Archive& archive)
{
    archive.Field("Text", m_text);
}

void SuperButtonImage::Visit(Engine::Archive& archive)
{
    archive.Field("Image", m_image);
}

bool SuperButtonContents::Set(std::shared_ptr<ISuperButtonContent> content)
{
    for (auto& held : m_contents)
        if (TypeOf(*held) == TypeOf(*content))
        {
            held = std::move(content);
            return true;
        }
    m_contents.push_back(std::move(content));
    return false;
}

bool SuperButtonContents::Remove(const std::type_info& type)
{
    return std::erase_if(m_contents, [&](const auto& content) { return TypeOf(*content) == type; }) > 0;
}

void SuperButtonContents::Visit(Engine::Archive& archive)
{
    m_contents.resize(archive.ListSize(m_contents.size()));
    for (std::size_t i = 0; i < m_contents.size(); ++i)
    {
        archive.BeginItem(i);
        std::string type;
        for (const auto& [name, make] : AllMakers())
            if (m_contents[i] && TypeOf(*m_contents[i]) == TypeOf(*make()))
                type = name;
        archive.Require("type", type);
        if (archive.IsReading())
        {
            const auto make = AllMakers().find(type);
            if (make == AllMakers().end())
                archive.Fail("there is no content '" + type + "'");
            m_contents[i] = make->second();
        }
        m_contents[i]->Visit(archive);
        archive.EndItem();
    }
}

} // namespace UI
