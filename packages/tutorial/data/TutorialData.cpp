#include "packages/tutorial/data/TutorialData.h"

#include "engine/objects/Values.h"

namespace Tutorial
{

namespace
{
const Engine::RegisteredType<TutorialData> s_data;
const Engine::RegisteredType<TutorialDataFile> s_file;
} // namespace

void TutorialData::Describe(Engine::TypeBuilder<TutorialData>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<
        &TutorialData::m_skipConditions, &TutorialData::m_conditions, &TutorialData::m_actions,
        &TutorialData::m_saveOnComplete, &TutorialData::m_isEnabled>();
}

void TutorialDataFile::Describe(Engine::TypeBuilder<TutorialDataFile>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&TutorialDataFile::m_allTutorials>();
}

} // namespace Tutorial
