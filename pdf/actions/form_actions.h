#pragma once

#include "pdf/actions/go_to_actions.h"

#include <corvane.h>
#include <cstdint>
#include <vector>

// The actions that work on form fields. They refer to those that are in the file, and bring none there.
namespace Corvane {

class CPDFHideAction : public IAction
{
public:
    std::vector<DOCDRV::CBaseObject*> Fields;

    explicit CPDFHideAction(bool hides) : IAction(PDF_ACTION_HIDE), m_hides(hides) {}

    void AddField(DOCDRV::CBaseObject& field);

private:
    void WriteEntries(CEntryWriter& entries) const override;

    const bool m_hides;
};

// Resets the form, or submits it to an address.
class CPDFFormAction : public CPDFFileAction
{
public:
    std::vector<DOCDRV::CBaseObject*> Fields; // none stands for all
    int32_t Flags;                            // PDF_SUBMIT_...

    CPDFFormAction(int32_t type, CPDFFileSpec* address, int32_t flags) : CPDFFileAction(type, address), Flags(flags) {}

    // Whether the listed fields are included or left out holds for all of them.
    void AddField(DOCDRV::CBaseObject& field, bool isIncluded);

private:
    void WriteEntries(CEntryWriter& entries) const override;
};

} // namespace Corvane
