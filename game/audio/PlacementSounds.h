#pragma once

namespace Game
{

// What the local player hears for a place from 1 on: when their ball has sunk, and at the end of the match.
void PlaySunkSound(int placement);
void PlayFinalSound(int placement);

} // namespace Game
