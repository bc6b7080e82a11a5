# Answers the requests of games.
import collections
import json
import sys
import time

import checks
import oddities
import players
import profiles
from connection import Answer
from rankings import Ranking


class Service:
    def __init__(self):
        self.connections = set()
        self.reader = checks.Reader()
        self.rankings = {}  # by bundle, name and region
        self.crowd = 0      # how many players a list has when it is first asked for,
        self.odd = False    # whether strange ones are among them,
        self.made_up = set()  # and the ids of those who are not
        self.received = collections.deque(maxlen=1000)
        self.faults = {"fetch": collections.deque(), "commit": collections.deque()}  # functions that spoil an answer
        self.held = []      # answers that wait until there are
        self.reversed = 0   # so many of them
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
        if method == "OPTIONS":
            connection.send(self.permission())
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

    # Before a page sends what no plain form could, its browser asks whether it may.
    @staticmethod
    def permission():
        answer = Answer()
        answer.headers += f"Access-Control-Allow-Headers: {', '.join(checks.HEADERS)}\r\nAccess-Control-Max-Age: 600\r\n"
        return answer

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
        answer = Answer()
        self.spoil("commit", answer, [])
        if answer.status != 200:
            return answer
        user_id, ranking = message["user_id"], self.ranking(message)
        ranking.commit(user_id, message["score"], message["extends_info"], message["is_overwrite"])
        profile = profiles.read(message["extends_info"])
        name = json.dumps(profile["Name"], ensure_ascii=False) if profile else "without a profile"
        self.log(f"{message['ranking_id']} {message['user_geo']}: {user_id} {name} has {message['score']}"
                 f" and is number {ranking.rank(user_id)}")
        return answer

    def spoil(self, request, answer, rows):
        if self.faults[request]:
            self.faults[request].popleft()(answer, rows)
