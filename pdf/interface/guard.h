#pragma once

#include "pdf/ground/core.h"

#include <concepts>
#include <type_traits>

// The border between C and C++. Every exported function that works on a document has this shape:
//
//     int32_t pdfSetLeading(IPDF* pdf, double value)
//     {
//         return Succeeded(pdf, "SetLeading", [&](CPDFText& text) { text.SetLeading(value); });
//     }
//
// The work names the area that it needs by its argument, CPDFCore for the core itself. Work that only asks takes it as
// const; work that may change the document is refused while that is being written or read. It fails by throwing. What
// it throws is reported under the name given, and no exception leaves the library. A null instance gives 0.
namespace Corvane {

namespace Border {

// The code of the exception being handled, which the second one reports too.
int32_t CodeOfException() noexcept;
int32_t ReportException(CPDFCore& core) noexcept;

// What a failed function answers.
template <class Type>
Type Failed(int32_t code)
{
    if constexpr (std::is_pointer_v<Type>)
        return nullptr;
    else
        return static_cast<Type>(code);
}

template <class Result, class Work, class Area>
std::type_identity<Area> AreaOf(Result (Work::*)(Area&) const);

template <class Work>
using TAreaOf = typename decltype(AreaOf(&Work::operator()))::type;

// A bool couldn't hold the code of a failure.
template <class Work, class Result = std::invoke_result_t<const Work&, TAreaOf<Work>&>>
using TValueOf = std::conditional_t<std::is_same_v<Result, bool>, int32_t, Result>;

template <class Area>
concept LeavesDocumentAlone = std::is_const_v<Area> || Area::kIsApartFromDocument;

template <class Work>
decltype(auto) Run(CPDFCore& core, const Work& work)
{
    if (!LeavesDocumentAlone<TAreaOf<Work>> && core.IsBeingWritten) throw CDrvException(Error::NotSupported);
    if constexpr (std::same_as<std::remove_const_t<TAreaOf<Work>>, CPDFCore>)
        return work(core);
    else
        return work(core.In<std::remove_const_t<TAreaOf<Work>>>());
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

// What the work returns (a handle, a count, a colour, a switch), or the negative code of its failure. A pointer is null
// then.
template <class Work>
Border::TValueOf<Work> Value(IPDF* pdf, const char* method, const Work& work) noexcept
{
    using Type = Border::TValueOf<Work>;
    if (!pdf) return Type{};
    auto& core = static_cast<CPDFCore&>(*pdf);
    const CPDFCall call(core, method);
    try {
        return Border::Run(core, work);
    } catch (...) {
        return Border::Failed<Type>(Border::ReportException(core));
    }
}

// The same for functions without a document to report to, such as those of polygon clippers.
template <class Work>
auto Unreported(const Work& work) noexcept -> std::invoke_result_t<const Work&>
{
    try {
        return work();
    } catch (...) {
        return Border::Failed<std::invoke_result_t<const Work&>>(Border::CodeOfException());
    }
}

} // namespace Corvane
