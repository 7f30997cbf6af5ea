#pragma once

#include "host/core/Request.h"
#include "proto/HeroData.pb.h"

namespace heroes {

// Those whom a player sends into a fight of heroes, with all that they wear. The error tells why one or all may not.
tutorial::HeroDetailListPB fighters(const Request& request, const google::protobuf::RepeatedPtrField<tutorial::ObjectID>& ids, int& err);

}
