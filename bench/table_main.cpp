// The main function of every benchmark program. It prints one line for each figure, beside its
// goal, so that the lines of all programs make one table. The program fails when a benchmark does
// not run, but not for a goal that is missed: times are those of a busy machine.

#include <cstdio>
#include <filesystem>

#include "ratio.h"

namespace {

class TableRows : public benchmark::BenchmarkReporter {
public:
    explicit TableRows(std::string subject) : subject_(std::move(subject)) {}

    bool ReportContext(const Context&) override { return true; }

    void ReportRuns(const std::vector<Run>& runs) override
    {
        for (const Run& run : runs) {
            std::string name = run.run_name.function_name;
            if (!name.starts_with(subject_ + "/")) name = subject_ + "/" + name;
            if (!run.run_name.args.empty()) name += "/" + run.run_name.args;

            if (run.counters.empty()) {
                std::printf("%-68s failed\n", name.c_str());
                has_failed_ = true;
            }
            print_figure(name, run.counters, kRatio);
            for (const auto& [figure, value] : run.counters) {
                if (figure == kRatio || figure.starts_with(kGoalOf)) continue;
                print_figure(name + ", " + figure, run.counters, figure);
            }
        }
        std::fflush(stdout);
    }

    bool has_failed() const { return has_failed_; }

private:
    static void print_figure(const std::string& name, const benchmark::UserCounters& counters,
                             const std::string& figure)
    {
        const auto value = counters.find(figure), goal = counters.find(kGoalOf + figure);
        if (value == counters.end()) return;
        std::printf("%-68s %9.3f", name.c_str(), value->second.value);
        if (goal != counters.end()) {
            std::printf(" %7g%s", goal->second.value,
                        value->second.value > goal->second.value ? "  missed" : "");
        }
        std::printf("\n");
    }

    std::string subject_;
    bool has_failed_ = false;
};

}  // namespace

int main(int count, char** arguments)
{
    const std::string program = std::filesystem::path(arguments[0]).filename();
    benchmark::Initialize(&count, arguments);
    if (benchmark::ReportUnrecognizedArguments(count, arguments)) return 2;
    TableRows rows(program.substr(0, program.rfind("_bench")));
    benchmark::RunSpecifiedBenchmarks(&rows);
    return rows.has_failed();
}
