#include "host/trials/Consolation.h"

void consolation::offer(Request&)
{
}
