#include "pagelib/core/objects/ObjectExporter.h"
#include "pagelib/core/objects/Symbols.h"

namespace tyx {

void ObjectExporter::ExportAztec(const Aztec& symbol) { ExportBarcode2D(symbol); }
void ObjectExporter::ExportPDF417(const PDF417& symbol) { ExportBarcode2D(symbol); }
void ObjectExporter::ExportMaxiCode(const MaxiCode& symbol) { ExportBarcode2D(symbol); }
void ObjectExporter::ExportDataMatrix(const DataMatrix& symbol) { ExportBarcode2D(symbol); }

}
