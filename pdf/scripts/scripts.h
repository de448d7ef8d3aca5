#pragma once

#include "core/text/text_string.h"
#include "pdf/ground/core.h"

#include <cstddef>
#include <cstdint>

namespace Corvane {

class CPDFJavaScriptAction;
class CPDFNameTree;

// The scripts that a viewer runs when it opens the document: a name tree of actions, known by their index in it.
class CPDFScripts : public CPDFArea
{
public:
    explicit CPDFScripts(CPDFCore& core) : CPDFArea(core) {}

    int32_t Count() const;
    CPDFJavaScriptAction& Script(int32_t index) const;
    const DOCDRV::CString& Name(int32_t index) const;
    // -1 when none has the name.
    int32_t Find(const DOCDRV::CString& name) const;

    int32_t Add(DOCDRV::CString name, DOCDRV::CString script);
    void Rename(int32_t index, DOCDRV::CString name);
    void Delete();
    // Those that anything else runs, and with them all triggers, whatever they run.
    void DeleteActions();

private:
    // Throws unless it has the index.
    CPDFNameTree& TreeWith(int32_t index) const;
};

} // namespace Corvane
