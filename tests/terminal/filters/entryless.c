/* A library that filters nothing. */
#include <kestrin_filter.h>

int32_t flt_Config(void) { return 1; }
