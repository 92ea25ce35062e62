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
    type.Field<&TutorialData::m_skipConditions>("m_skipConditions");
    type.Field<&TutorialData::m_conditions>("m_conditions");
    type.Field<&TutorialData::m_actions>("m_actions");
    type.Field<&TutorialData::m_saveOnComplete>("m_saveOnComplete");
    type.Field<&TutorialData::m_isEnabled>("m_isEnabled");
}

void TutorialDataFile::Describe(Engine::TypeBuilder<TutorialDataFile>& type)
{
    type.Base<Engine::Asset>();
    type.Field<&TutorialDataFile::m_allTutorials>("m_allTutorials");
}

} // namespace Tutorial
