#pragma once
#include <cstdint>
#include <vector>

namespace tyx {

/// The modules of a two-dimensional symbol, from 0 at its top left corner; all are light at first.
class ModuleMatrix {
public:
    ModuleMatrix() = default;
    ModuleMatrix(int rows, int columns) : rows(rows), columns(columns), modules(std::size_t(rows) * columns) {}

    int GetRows() const { return rows; }
    int GetColumns() const { return columns; }
    bool IsDark(int row, int column) const { return modules[row * columns + column] == Module::Dark; }
    void Set(int row, int column, bool dark = true) { modules[row * columns + column] = Module(dark); }

private:
    enum class Module : std::uint8_t { Light, Dark };

    int rows = 0, columns = 0;
    std::vector<Module> modules;
};

}
