"""Fills a text as the game does (app/config/Text.h): {n} is a number, {n|a chest|{n} chests} the form that it asks for."""

import re


def form(number, language):
    """Which of the forms fits. Arabic has its own for one, two, three to ten, eleven on, and hundreds."""
    if language != "arab":
        return int(number != 1)
    rest = number % 100
    return number - 1 if number in (1, 2) else 2 if 3 <= rest <= 10 else 3 if rest > 10 else 4


def fill(text, language, **places):
    text = re.sub(r"\{(\w+)\}", lambda place: f"{places[place[1]]:,}" if isinstance(places[place[1]], int) else places[place[1]], text)

    def chosen(place):
        forms = place[2].split("|")
        return forms[min(form(places[place[1]], language), len(forms) - 1)]
    return re.sub(r"\{(\w+)\|([^{}]*)\}", chosen, text)
