#pragma once

#include "core/objects/base_object.h"
#include "core/text/text_string.h"
#include "pdf/actions/object_actions.h"

#include <cstdint>

namespace Corvane {

class IDestination;

// An item of the outline, or its root, which has no parent.
class CPDFBookmark : public DOCDRV::CBaseObject
{
public:
    enum TStyle : int32_t { Italic = 1, Bold = 2 };

    DOCDRV::CString Title;
    IDestination* Destination = nullptr;
    TObjectActions Actions; // one of them takes the place of the destination
    // It came from a file with both. They stay, as viewers differ in which of them they follow.
    bool HasTwoTargets = false;
    uint32_t Color = 0; // RGB
    int32_t Style = 0;
    bool IsOpen = false;

    CPDFBookmark* Parent = nullptr;
    int32_t Handle = -1;

    // Its place in the tree as the file tells it, known when the outline is complete.
    struct TLinks {
        CPDFBookmark *First = nullptr, *Last = nullptr, *Previous = nullptr, *Next = nullptr;
        int32_t VisibleCount = 0; // of those below it, when it's open
    } Links;

    CPDFBookmark() { SetUsed(); }

    // What a click on it leads to.
    DOCDRV::CBaseObject* Target() const;
    void AddAction(IAction& action);
    bool IsWithin(const CPDFBookmark& other) const;
    // What it says and does, but not its place and its style.
    void SwapContent(CPDFBookmark& other);

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

} // namespace Corvane
