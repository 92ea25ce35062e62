#pragma once

#include "engine/json/JsonValue.h"
#include "engine/objects/Object.h"

#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace Engine
{

class Asset;
class GameObject;

// A file that can't be used, with its path and the field at fault.
class ObjectFileError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// The one kind of file for scenes, templates and assets: JSON with either trees of scene objects or one asset.
//
//     {"objects": [{
//         "id": "goal", "name": "Goal", "layer": 3,
//         "transform": {"position": [0, 1, 0]},
//         "components": [{"type": "Game::Goal", "m_radius": 2.5, "m_next": "#exit", "m_ball": "Templates/Ball"}],
//         "children": [...]
//     }]}
//
//     {"asset": {"type": "Game::Settings", "m_speed": 3}}
//
// What is left out keeps its default; a child's transform is of its parent's kind. A reference is "#exit" for the
// object or component with that id in the same file, "Templates/Ball" for another file's main object (its asset or
// first scene object), "Templates/Ball#skin" for a part of it, or null. Where a component is asked for and a scene
// object named, the object's component of that type is meant. Ids are words; programs that write such files number
// them.
//
// A colour is [red, green, blue, alpha], from 0 to 1, or the name of one in Resources/Palette: "m_colour": "gold".
//
// An object may be a copy of another file's main object and say only what differs. Components of a type, and children
// of a name, that are there already are meant then:
//
//     {"template": "Resources/Interface/Field", "name": "Code", "components": [
//         {"id": "code", "type": "UI::SmartTextInputField", "m_CharacterLimit": 6}]}
class ObjectFile
{
public:
    // Reads the text only, so that a worker may do it. The path serves for errors.
    ObjectFile(std::string path, std::string_view text);

    struct Contents
    {
        std::vector<GameObject*> m_roots; // Detached: to be placed in a scene, or kept as templates.
        Asset* m_asset = nullptr;
        std::vector<std::pair<std::string, Object*>> m_ids;

        // None when no object or component has that id.
        Object* Find(std::string_view id) const;
    };

    // Makes the objects. The contents are filled step by step, so that files may refer to each other in a circle.
    void Load(Contents& contents) const;

private:
    std::string m_path;
    JsonValue m_root;
};

// The text of a file with these trees or this asset. References to files are kept as such.
std::string WriteObjectFile(std::span<GameObject* const> roots);
std::string WriteObjectFile(Asset& asset);

} // namespace Engine
