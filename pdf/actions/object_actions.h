#pragma once

#include "core/objects/base_object.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace Corvane {

class CEntryWriter;
class IAction;

// By the numbers of PDF_EVENT_...
inline constexpr std::string_view kEventKeys[] = {"",    "/O",  "/C",  "/U",  "/E",  "/X",  "/D",  "/Fo",
                                                  "/Bl", "/K",  "/F",  "/C",  "/V",  "/PV", "/PI", "/PO",
                                                  "/PC", "/WC", "/WS", "/DS", "/WP", "/DP"};

struct TTrigger {
    int32_t Event = 0;
    IAction* Action = nullptr;
};

// The actions that an annotation, a field, a bookmark, a page or the document runs. Which events it knows is up to it.
struct TObjectActions {
    IAction* Activation = nullptr; // for a click, or for opening the document
    std::vector<TTrigger> Triggers;
    std::vector<DOCDRV::TKeptEntry> KeptTriggers; // of an imported object: those that the library doesn't know

    // An action that is there already runs first.
    void AddActivation(IAction& action);
    void SetTriggerAction(int32_t event, IAction& action);
    // Only one that is in use.
    IAction* FindTriggerAction(int32_t event) const;

    // As the host counts them: the chain of the activation, and then those of the triggers.
    std::vector<TTrigger> List() const;
    void RemoveAt(int32_t index);
    // Out of all chains.
    void Remove(const IAction& action);

    // The value of /AA.
    DOCDRV::TKeptDictionary TriggerDictionary() const;
    void ForEachChild(const DOCDRV::CBaseObject::Visitor& visit) const;
    void Write(CEntryWriter& entries, std::string_view activationKey = "/A") const;

private:
    void DropEmptyTriggers();
};

} // namespace Corvane
