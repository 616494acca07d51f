/* Gives lengths that cannot be. */
#include <kestrin_filter.h>

const char* flt_Receive(char* text, int32_t* length)
{
    text[*length] = 0; /* which it may do to an empty text too */
    *length = text[0] == '-' ? -5 : 100000;
    return text[0] == '>' ? text + 1 : 0;
}
