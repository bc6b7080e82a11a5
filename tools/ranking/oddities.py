# What a list of strangers may hold, once somebody writes his row himself.
import json

import players

PROFILES = [
    {"Name": "<size=300><color=#FF0000>BIG</color></size>"},
    {"Name": '<sprite name="crown"/>{0} %s &amp;'},
    {"Name": "a\nb\tc\0d\x07e\x1b[31mf"},
    {"Name": "W" * 10000},
    {"Name": "\u202Eolleh \u200B\u200D\uFEFF"},  # right to left, and nothing to see
    {"Name": "Z" + "\u0301" * 500 + "oe"},       # a tower of accents
    {"Name": "\uD83D"},                          # half an emoji
    {"Name": ""},
    {"Name": " \u3000 "},
    {"HeadId": 999, "FrameId": -7, "VipLevel": 2**31 - 1},
    {"TopWave": 2**31 - 1, "Star": 2**31 - 1},
    {"TopWave": -1, "Star": -1},
    {"Heroes": {"-1": 0, "77": 5}, "Skills": list(range(3000)), "Towers": {str(i): 2**31 - 1 for i in range(3000)}},
    {"HeadId": 2**40, "Star": 1.5},
    {"HeadId": "3"},
    {"Name": None, "Heroes": []},
    {"Towers": {"one": 1}},
]
TEXTS = ["", "hello", "null", "[]", "{}", '{"ID" : 1e999}', "[" * 100000]


# Each gets a rank among the first, so that everybody sees it.
def insert(ranking):
    for i, odd in enumerate(PROFILES + TEXTS):
        user_id = f"odd-{i}"

        def text(scores):
            return odd if odd in TEXTS else json.dumps(players.profile(user_id, 0, *scores[:2]) | odd)

        ranking.insert(user_id, 2 + i * 2, text)
