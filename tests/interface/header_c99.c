/* The header serves programs in C99 too. */
#include <corvane.h>
