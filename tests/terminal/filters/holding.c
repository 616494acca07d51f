/* Holds all text back until its empty call, which it marks with a "!". */
#include <kestrin_filter.h>
#include <string.h>

const char* flt_Process(char* text, int32_t* length)
{
    static char held[1000];
    static int32_t count;
    if (*length > 0) {
        memcpy(held + count, text, (size_t)*length);
        count += *length;
        *length = 0;
        return NULL;
    }
    held[count] = '!';
    *length = count + 1;
    count = 0;
    return held;
}
