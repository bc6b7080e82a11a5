# What a test, or somebody at the keyboard, may say to the server: each line is a method and what it takes.
import asyncio
import json
import random

import faults
import players


class Commands:
    def __init__(self, service):
        self._service = service

    # The answer to a line is a line too.
    def run(self, line):
        name, _, rest = line.partition(" ")
        try:
            return getattr(self, "say_" + name)(rest) or "ok"
        except Exception as error:  # whatever is wrong with the line, its writer should read it and go on
            return f"failed: {error!r}"

    def say_fetch(self, rest, request="fetch"):
        name, *words = rest.split()
        fault = faults.FAULTS[name]
        self._service.faults[request].append(lambda answer, rows: fault(answer, rows, *words))

    def say_commit(self, rest):
        self.say_fetch(rest, "commit")

    def say_reversed(self, rest):
        self._service.reversed = int(rest)

    def say_offline(self, _):
        self._service.away = True

    def say_online(self, _):
        self._service.away = False

    def say_players(self, rest):
        count, *more = rest.split()
        self._service.crowd, self._service.odd = int(count), more == ["odd"]
        self._service.rankings.clear()

    def say_lively(self, rest):
        seconds = float(rest or 3)
        for (_, ranking_id, _), ranking in self._service.rankings.items():
            row = random.choice(ranking.rows[:100]).message
            if row["user_id"] in self._service.made_up:
                ranking.commit(row["user_id"], *players.improve(row, ranking_id), True)
        asyncio.get_running_loop().call_later(seconds, self.say_lively, seconds)

    def say_put(self, rest):
        row = json.loads(rest)
        user_id, ranking = row["user_id"], self._service.ranking(row)

        def text(scores):
            return row.get("extends_info", players.text(user_id, scores))

        if "rank" in row:
            ranking.insert(user_id, row["rank"], text)
        else:
            ranking.commit(user_id, row["score"], text(row["score"]), True)

    def say_received(self, _):
        received = json.dumps(list(self._service.received))
        self._service.received.clear()
        return received
