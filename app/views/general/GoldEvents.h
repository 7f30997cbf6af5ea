#pragma once

struct event_huodejinbi_tiaodong {};  // a flying gold icon has reached the bar
