# The lists of all players who sent a result, in memory.
from bisect import bisect_left, insort

import messages


class Row:
    def __init__(self, user_id, scores, extends_info, place):
        self.message = {"user_id": user_id, "scores": scores, "extends_info": extends_info}
        self.data = messages.write(messages.ROWS, {"userInfos": [self.message]})
        self.order = ([-score for score in scores], place, user_id)  # the larger first, of equal ones the older

    def __lt__(self, other):
        return self.order < other.order


class Ranking:
    def __init__(self):
        self.rows = []
        self.players = {}
        self.places = 0
        self.answers = {}  # encoded and scrambled, until something changes

    # With overwrite the new result takes the place of the old one, otherwise only if it is better.
    def commit(self, user_id, scores, extends_info, overwrite):
        old = self.players.get(user_id)
        if old and not overwrite and old.message["scores"] >= scores:
            return
        self.places += 1
        place = old.order[1] if old and old.message["scores"] == scores else self.places
        self._put(Row(user_id, scores, extends_info, place))

    # As good as who has this rank now, and just before him.
    def insert(self, user_id, rank, text_for):
        self._remove(user_id)
        after = self.rows[min(rank, len(self.rows)) - 1]
        scores = after.message["scores"]
        self._put(Row(user_id, scores, text_for(scores), after.order[1] - 0.5))

    def rank(self, user_id):
        return bisect_left(self.rows, self.players[user_id]) + 1

    def _put(self, row):
        user_id = row.message["user_id"]
        self._remove(user_id)
        self.players[user_id] = row
        insort(self.rows, row)
        self.answers.clear()

    def _remove(self, user_id):
        row = self.players.pop(user_id, None)
        if row:
            del self.rows[bisect_left(self.rows, row)]
