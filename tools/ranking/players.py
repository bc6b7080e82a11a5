# People to fill a list with: how far they got follows the game's own tables, how they call themselves names.txt.
import csv
import functools
import pathlib
import random
import time
import uuid

import profiles

HERE = pathlib.Path(__file__).parent
MODES = {"solo.global.norm.dungeon": 0, "solo.global.hard.dungeon": 1, "solo.global.hell.dungeon": 2}
LEVELS_OF_A_MODE = 10000  # the first level of the second mode is 10001
VIP_OPENS = 9          # after this level
FIRST_HERO_COMES = 12  # about then
BEST_TOWER = 20        # its level
MANY_PLAY = (1, 0.4, 0.15)  # of all players, by mode


@functools.cache
def table(name):
    with open(HERE.parent.parent / f"content/tables/{name}.csv", newline="") as file:
        return list(csv.DictReader(line for line in file if not line.startswith("#")))


# How many waves the levels of a mode have, the first one first.
@functools.cache
def waves(mode):
    return [len(row["WaveID"].split()) for row in table("Level") if int(row["ID"]) // LEVELS_OF_A_MODE == mode]


# What is open to who has won so many levels: the ids of such rows.
@functools.cache
def opened(name, won):
    conditions = {row["ID"]: int(row["Condition"]) if row["UnlockType"] == "PassLevel" else FIRST_HERO_COMES
                  for row in table("UnLock") if row["Condition"]} | {"0": 0, "1": 0}
    column, key = {"TowerInfo": ("Unlock", "Key"), "Role": ("Unlock", "ID")}.get(name, ("UnlockID", "ID"))
    return [int(row[key]) for row in table(name) if conditions.get(row[column], 999) <= won]


@functools.cache
def names():
    return [name for line in (HERE / "names.txt").read_text().splitlines() for name in line.split(": ")[1].split(", ")]


# Some never choose a name, and some find theirs taken.
def name(chance):
    if chance.random() < 0.2:
        return f"Player{chance.randrange(100000):05}"
    own = chance.choice(names())
    number = str(chance.choice([7, 11, 22, 99, 123, chance.randrange(1, 100)]))
    return own + number if len(own) < 9 and own.isascii() and chance.random() < 0.4 else own


def profile(user_id, mode, top_wave, star):
    chance = random.Random(user_id)
    won = top_wave // 100 if mode == 0 else len(waves(0))  # who plays the others has seen the first
    strength = 1 + won * 0.35
    towers = {row["Key"]: row["Type"] for row in table("TowerInfo")}

    def level():
        return max(1, min(BEST_TOWER, round(chance.gauss(strength, 3))))

    own = [tower for tower in opened("TowerInfo", won) if tower < 1000]
    return {
        "ID": user_id,
        "Name": name(chance),
        "HeadId": chance.choice(opened("Head", won)),
        "FrameId": chance.choice(opened("HeadFrame", won)),
        "VipLevel": min(len(table("VIP")) - 1, int(chance.expovariate(0.6))) if won >= VIP_OPENS else -1,
        "TopWave": top_wave,
        "Star": star,
        "Heroes": {str(hero): level() for hero in opened("Role", won)},
        "Skills": [tower for tower in own if towers[str(tower)] == "Skill"],
        "Towers": {str(tower): level() for tower in own if towers[str(tower)] == "Tower"},
    }


def text(user_id, scores, mode=0):
    return profiles.write(profile(user_id, mode, scores[0], scores[1]))


# The same people every time; few are far, many have only begun.
def crowd(count, ranking_id):
    mode = MODES.get(ranking_id, 0)
    count = int(count * MANY_PLAY[mode])
    chance = random.Random(ranking_id)
    for i in range(count):
        way = len(waves(mode)) * (1 - (i / count) ** 0.3)
        level = min(int(way), len(waves(mode)) - 1)
        last = waves(mode)[level]
        wave = last if chance.random() < 0.4 else min(int((way - level) * last) + 1, last)
        stars = 3 * level - min(2 * level, int(chance.expovariate(0.8)))
        scores = [(level + 1) * 100 + wave, stars, chance.randrange(24)]
        user_id = str(uuid.UUID(int=chance.getrandbits(128), version=4))
        yield user_id, scores, text(user_id, scores, mode)


# The next result of somebody who plays on: one wave more, or the first of the next level.
def improve(row, ranking_id):
    mode, profile = MODES.get(ranking_id, 0), profiles.read(row["extends_info"])
    level, wave = divmod(profile["TopWave"], 100)
    if wave < waves(mode)[level - 1]:
        profile["TopWave"] += 1
    elif level < len(waves(mode)):
        profile["TopWave"] = (level + 1) * 100 + 1
        profile["Star"] += random.randint(1, 3)
    else:
        profile["Star"] = min(profile["Star"] + 1, 3 * level)
    tower = random.choice(list(profile["Towers"]))
    profile["Towers"][tower] = min(profile["Towers"][tower] + 1, BEST_TOWER)
    hours_left = 23 - time.localtime().tm_hour
    return [profile["TopWave"], profile["Star"], hours_left], profiles.write(profile)
