#pragma once

#include "app/constant/WholeDefineMail.h"
#include "proto/MailPB.pb.h"

// Mail rules that client and host share.
namespace MailRules {

inline constexpr int attackers = 0;   // a battle's report goes to them; else to the defenders
inline constexpr int ransomPaid = 1;  // status of a letter about a ransom; else it is asked for

MailType boxOf(int kind);  // the box that a letter of this MessageType lies in

// Enclosures of a letter. Each kind keeps them in its own block; a ransom's price is no gift.
using Enclosures = google::protobuf::RepeatedPtrField<tutorial::KeyValuePB>;
const Enclosures& enclosures(const tutorial::Mail& letter);

}
