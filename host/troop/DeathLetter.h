#pragma once

#include "host/troop/Troops.h"
#include "proto/MailPB.pb.h"

// The letter that names soldiers who died where their lord didn't see it.
tutorial::Mail deathLetter(const Request& owner, const Soldiers& dead);
