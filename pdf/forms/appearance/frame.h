#pragma once

#include <cstdint>

namespace Corvane {

class CPDFBaseField;
class CPDFStack;

struct TFrameLook {
    bool IsDown = false;  // under the pressed mouse button
    bool SinksIn = false; // a solid border is drawn as an inset one
    bool IsRound = false;
    int32_t CombCells = 0;
};

// Draws the background and the border of a widget, and limits what is drawn next to its inside.
void DrawFieldFrame(CPDFStack& stack, const CPDFBaseField& widget, const TFrameLook& look);

} // namespace Corvane
