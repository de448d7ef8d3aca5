#pragma once

#include "core/objects/stream_obj.h"
#include "core/text/text_string.h"
#include "pdf/actions/action.h"

#include <corvane.h>
#include <cstdint>
#include <vector>

// The actions that have the viewer run a script or a command, or show something else on the same page.
namespace Corvane {

class CPDFJavaScriptAction : public IAction
{
public:
    explicit CPDFJavaScriptAction(DOCDRV::CString script);
    // With the script of an imported file, which is read when somebody asks for it.
    explicit CPDFJavaScriptAction(const DOCDRV::CStreamObj& source) : IAction(PDF_ACTION_JAVASCRIPT), m_source(&source)
    {}

    const DOCDRV::CString& Script() const;
    void SetScript(DOCDRV::CString script);

private:
    void ForEachOwnChild(const Visitor& visit) const override;
    void WriteEntries(CEntryWriter& entries) const override;

    // A long script is written as a stream.
    struct TScript : DOCDRV::CBaseObject {
        TScript() { SetUsed(); }
        void Write(CPDFWriter& writer) override;

        DOCDRV::CString Text;
    };
    bool HasStream() const;

    mutable TScript m_script;
    mutable const DOCDRV::CStreamObj* m_source = nullptr;
};

class CPDFNamedAction : public IAction
{
public:
    explicit CPDFNamedAction(int32_t command); // PDF_NAMED_...

    int32_t Command() const { return m_command; }

private:
    void WriteEntries(CEntryWriter& entries) const override;

    const int32_t m_command;
};

// Switches layers.
class CPDFSetOCGStateAction : public IAction
{
public:
    struct TLayers {
        std::vector<DOCDRV::CBaseObject*> On, Off, Toggle;
    };

    CPDFSetOCGStateAction(const TLayers& layers, bool preservesRadioButtons);

private:
    void ForEachOwnChild(const Visitor& visit) const override;
    void WriteEntries(CEntryWriter& entries) const override;

    DOCDRV::TKeptArray m_state;
    const bool m_preservesRadioButtons;
};

} // namespace Corvane
