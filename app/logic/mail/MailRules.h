#pragma once

#include "app/constant/WholeDefineMail.h"
#include "proto/MailPB.pb.h"

// What client and host both know of letters.
namespace MailRules {

inline constexpr int attackers = 0;   // a battle's report goes to them; else to the defenders
inline constexpr int ransomPaid = 1;  // status of a letter about a ransom; else it is asked for

MailType boxOf(int kind);  // the box that a letter of this MessageType lies in

// What a letter gives. Each kind keeps it in its own block; a ransom's price is no gift.
using Enclosures = google::protobuf::RepeatedPtrField<tutorial::KeyValuePB>;
const Enclosures& enclosures(const tutorial::Mail& letter);

}
