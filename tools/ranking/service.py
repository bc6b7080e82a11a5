# Answers the requests of games, and does what a test says.
import asyncio
import collections
import json
import random
import sys
import time

import faults
import oddities
import players
import profiles
import checks
from connection import Answer
from rankings import Ranking


class Service:
    def __init__(self):
        self.connections = set()
        self.reader = checks.Reader()
        self.rankings = {}  # by bundle, name and region
        self.crowd = 0      # how many players a list has when it is first asked for,
        self.odd = False    # and whether strange ones are among them
        self.made_up = set()  # the ids of these players
        self.received = collections.deque(maxlen=1000)
        self.faults = {"fetch": collections.deque(), "commit": collections.deque()}
        self.held = []      # answers that wait for `reversed`
        self.reversed = 0   # how many are to be held
        self.away = False

    @staticmethod
    def log(text):
        print(time.strftime("%H:%M:%S"), text, file=sys.stderr, flush=True)

    def ranking(self, message):
        key = message["bundle_id"], message["ranking_id"], message["user_geo"]
        if key not in self.rankings:
            self.rankings[key] = Ranking()
            for user_id, scores, text in players.crowd(self.crowd, message["ranking_id"]):
                self.rankings[key].commit(user_id, scores, text, True)
                self.made_up.add(user_id)
            if self.odd:
                oddities.insert(self.rankings[key])
        return self.rankings[key]

    def answer(self, connection, method, path, headers, body):
        if self.away:
            connection.transport.abort()
            return
        note = {"path": path}
        self.received.append(note)
        try:
            message = self.reader.read(method, path, headers, body)
            note |= message
            answer = self.fetch(message) if path.endswith("fetch") else self.commit(message)
        except checks.Refused as refusal:
            note["refused"] = str(refusal)
            self.log(f"{refusal.status} {method} {path}: {refusal}")
            answer = Answer(status=refusal.status)
        self.send(connection, answer)

    # Held answers go out once all have come, the last one first.
    def send(self, connection, answer):
        if not self.reversed:
            connection.send(answer)
            return
        self.held.append((connection, answer))
        if len(self.held) == self.reversed:
            for connection, answer in reversed(self.held):
                connection.send(answer)
            self.held, self.reversed = [], 0

    def fetch(self, message):
        ranking = self.ranking(message)
        key, start, end = message["bundle_id"].encode(), message["start"], message["end"]
        rows = ranking.rows[start:end]
        if self.faults["fetch"]:
            answer = Answer(b"".join(row.data for row in rows))
            self.spoil("fetch", answer, [row.message for row in rows])
            answer.body = checks.scramble(answer.body, key)
            return answer
        if (start, end) not in ranking.answers:
            ranking.answers[start, end] = checks.scramble(b"".join(row.data for row in rows), key)
        return Answer(ranking.answers[start, end])

    def commit(self, message):
        user_id, ranking = message["user_id"], self.ranking(message)
        ranking.commit(user_id, message["score"], message["extends_info"], message["is_overwrite"])
        profile = profiles.read(message["extends_info"])
        name = json.dumps(profile["Name"], ensure_ascii=False) if profile else "without a profile"
        self.log(f"{message['ranking_id']} {message['user_geo']}: {user_id} {name} has {message['score']}"
                 f" and is number {ranking.rank(user_id)}")
        answer = Answer()
        self.spoil("commit", answer, [])
        return answer

    def spoil(self, request, answer, rows):
        if self.faults[request]:
            fault, words = self.faults[request].popleft()
            fault(answer, rows, *words)

    # One line of a test or of somebody at the keyboard; the answer is a line too.
    def command(self, line):
        word, _, rest = line.partition(" ")
        if word in self.faults:
            name, *words = rest.split()
            self.faults[word].append((faults.FAULTS[name], words))
        elif word == "reversed":
            self.reversed = int(rest)
        elif word in ("offline", "online"):
            self.away = word == "offline"
        elif word == "players":
            count, *more = rest.split()
            self.crowd, self.odd = int(count), more == ["odd"]
            self.rankings.clear()
        elif word == "lively":
            self.improve(float(rest or 3))
        elif word == "put":
            self.put(json.loads(rest))
        elif word == "received":
            received = json.dumps(list(self.received))
            self.received.clear()
            return received
        else:
            raise ValueError(f"there is no command {word}")
        return "ok"

    # From now on one of the first players gets further in each list, every few seconds.
    def improve(self, seconds):
        for (_, ranking_id, _), ranking in self.rankings.items():
            row = random.choice(ranking.rows[:100]).message
            if row["user_id"] in self.made_up:
                ranking.commit(row["user_id"], *players.improve(row, ranking_id), True)
        asyncio.get_running_loop().call_later(seconds, self.improve, seconds)

    # A row as in an upload; with a "rank" it has the scores of who is there, without a text one that fits the scores.
    def put(self, row):
        user_id, ranking = row["user_id"], self.ranking(row)

        def text(scores):
            return row.get("extends_info", players.text(user_id, scores))

        if "rank" in row:
            ranking.insert(user_id, row["rank"], text)
        else:
            ranking.commit(user_id, row["score"], text(row["score"]), True)
