/* Filters of the serial terminal Kestrin.
 *
 * A filter is a shared library named *.flt beside the program. It sees every text before it is logged or sent, and may
 * change it. This is a whole one, which shows what arrives in capitals:
 *
 *     #include <ctype.h>
 *     #include <kestrin_filter.h>
 *
 *     const char* flt_Receive(char* text, int32_t* length)
 *     {
 *         for (int32_t i = 0; i < *length; ++i) text[i] = (char)toupper((unsigned char)text[i]);
 *         return 0;
 *     }
 *
 * Build it with "cc -shared -fPIC -I include capitals.c -o capitals.flt" and tick it in the settings. A filter needs
 * one of flt_Receive, flt_Transmit and flt_Process; the rest is optional. All calls come from the window's thread. Of
 * several filters, the one whose file name comes last filters first.
 */
#ifndef KESTRIN_FILTER_H
#define KESTRIN_FILTER_H
#include <stdint.h>

#define KESTRIN_VERSION 4218

/* Answers a new QWidget above the log, as many pixels high as the parameter says; a click on it calls flt_Config. It is
 * destroyed after flt_Unload. Only during flt_Load: at any other time the answer is 0. */
#define KESTRIN_CREATE_WINDOW 0x8001
/* Answers the file descriptor of the primary port, or -1 while that is closed. */
#define KESTRIN_GET_PORT 0x8002

/* The main window; valid until the filter is unloaded. */
typedef struct kestrin_window {
    void* widget; /* its QWidget */
    intptr_t (*send)(uint32_t message, intptr_t parameter);
} kestrin_window;

#ifdef __cplusplus
extern "C" {
#endif
#pragma GCC visibility push(default)

/* `text` holds *length bytes, which may be zeros, and one more zero. Either change them where they are, lower *length
 * if you wish, and answer null; or answer a text of your own, valid until the next call, and set *length to its length.
 *
 * flt_Receive sees all that is logged, in pieces cut anywhere: received, forwarded and echoed text. When the port falls
 * silent it is called once with an empty text, and can hand out what it held back. What is forwarded is never changed. */
const char* flt_Receive(char* text, int32_t* length);
const char* flt_Transmit(char* text, int32_t* length); /* a typed line with its line end */
const char* flt_Process(char* text, int32_t* length);  /* stands for flt_Receive when both of the above are missing */

/* After loading; 0 refuses. The settings file is an INI file in which the filter may keep a section of its own. */
int32_t flt_Load(const kestrin_window* window, const char* settings_file, int32_t version);
void flt_Unload(void);

/* The user wants to configure the filter. After a double click in the settings, anything but 0 ticks it. */
int32_t flt_Config(void);

#pragma GCC visibility pop
#ifdef __cplusplus
}
#endif
#endif
