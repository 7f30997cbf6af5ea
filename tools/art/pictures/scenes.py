"""Large composed pictures: the login's backdrop, the city's ground, the yard of the upgrade screen."""

SLOW = set()
NEEDS_PACKAGE = set()
