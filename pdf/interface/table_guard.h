#pragma once

#include "pdf/interface/guard.h"
#include "pdf/tables/table.h"
#include "pdf/tables/table_canvas.h"

// The border for the functions of tables. They report to the error log of their document and never to its callback.
namespace Corvane {

// A call that a table refuses, with what the log is to say of it, if anything.
struct TTableRefusal {
    const char* Text = nullptr;
};

// What the work answers, or the answer for a failure. A null table gives 0.
template <class Result, class Work>
Result TableValue(ITable* handle, Result failed, const Work& work) noexcept
{
    if (!handle) return Result{};
    auto& table = static_cast<CTable&>(*handle);
    try {
        return static_cast<Result>(work(table));
    } catch (const TTableRefusal& refusal) {
        if (refusal.Text) LogTableProblem(*table.Document, refusal.Text);
    } catch (const CStoppedException&) { // the log has it already
    } catch (...) {
        LogTableProblem(*table.Document, DOCDRV::LogText(Border::CodeOfException()));
    }
    return failed;
}

// 1 when the work was done, 0 when it failed.
template <class Work>
int32_t TableSucceeded(ITable* handle, const Work& work) noexcept
{
    return TableValue(handle, 0, [&](CTable& table) {
        work(table);
        return 1;
    });
}

} // namespace Corvane
