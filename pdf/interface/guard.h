#pragma once

#include "pdf/document/core.h"

#include <concepts>
#include <type_traits>

// The border between C and C++. Every exported function that works on a document has this shape:
//
//     int32_t pdfSetLeading(IPDF* pdf, double value)
//     {
//         return Succeeded(pdf, "SetLeading", [&](CPDFText& text) { text.SetLeading(value); });
//     }
//
// The work names the area that it needs by its argument, CPDFCore for the core itself. It fails by throwing. What it
// throws is reported under the name given, and no exception leaves the library. A null instance gives 0.
namespace Corvane {

namespace Border {

// Turns the exception being handled into a code and reports it.
int32_t ReportException(CPDFCore& core) noexcept;

template <class Result, class Work, class Area>
std::type_identity<Area> AreaOf(Result (Work::*)(Area&) const);

template <class Work>
using TAreaOf = typename decltype(AreaOf(&Work::operator()))::type;

template <class Work>
decltype(auto) Run(CPDFCore& core, const Work& work)
{
    if constexpr (std::same_as<TAreaOf<Work>, CPDFCore>)
        return work(core);
    else
        return work(core.In<TAreaOf<Work>>());
}

} // namespace Border

// 1 when the work was done, 0 when it failed.
template <class Work>
int32_t Succeeded(IPDF* pdf, const char* method, const Work& work) noexcept
{
    if (!pdf) return 0;
    auto& core = static_cast<CPDFCore&>(*pdf);
    const CPDFCall call(core, method);
    try {
        Border::Run(core, work);
        return 1;
    } catch (...) {
        Border::ReportException(core);
        return 0;
    }
}

// What the work returns (a handle, a count, a colour, a number), or the negative code of its failure. A pointer is null
// then.
template <class Work>
auto Value(IPDF* pdf, const char* method, const Work& work) noexcept
    -> std::invoke_result_t<const Work&, Border::TAreaOf<Work>&>
{
    using Type = std::invoke_result_t<const Work&, Border::TAreaOf<Work>&>;
    if (!pdf) return Type{};
    auto& core = static_cast<CPDFCore&>(*pdf);
    const CPDFCall call(core, method);
    try {
        return Border::Run(core, work);
    } catch (...) {
        const int32_t code = Border::ReportException(core);
        if constexpr (std::is_pointer_v<Type>)
            return nullptr;
        else
            return static_cast<Type>(code);
    }
}

// The work of a function that isn't built yet.
int32_t NotImplemented(IPDF* pdf, const char* method) noexcept;

} // namespace Corvane
