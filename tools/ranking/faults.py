# What may go wrong with an answer. Each takes the answer, the rows in it, and what the command says more.
import random

import messages
import profiles


def status(answer, _, value="500"):
    answer.status, answer.body = int(value), b""
    if answer.status == 302:
        answer.headers = "Location: /moved\r\n"  # nobody may go there


def late(answer, _, value="9"):
    answer.delay = float(value)


def dropped(answer, *_):
    answer.share = 0


def half(answer, *_):
    answer.share = 0.5


def twice(answer, *_):
    answer.times = 2


# No fault, but not every service does it.
def packed(answer, *_):
    answer.packed = True


def empty(answer, *_):
    answer.body = b""


def noise(answer, _, value="1000"):
    answer.body = random.Random(7).randbytes(int(value))


# The message ends inside its last row.
def cut(answer, *_):
    answer.body = answer.body[:-3]


def rewrite(answer, rows):
    answer.body = messages.write(messages.ROWS, {"userInfos": rows})


# The last row has a text that is no profile.
def babble(answer, rows, value="hello"):
    *others, last = rows
    rewrite(answer, [*others, last | {"extends_info": value}])


# The last row says in its text that it is somebody else's.
def borrowed(answer, rows, value):
    babble(answer, rows, profiles.write(profiles.read(rows[-1]["extends_info"]) | {"ID": value}))


# Every score is a field of its own.
def unpacked(answer, rows, *_):
    answer.body = b"".join(messages.write_field(1, messages.write(messages.ROW, row | {"scores": []}) + b"".join(
        messages.write_number(2 << 3 | messages.PLAIN) + messages.write_number(score) for score in row["scores"]))
        for row in rows)


# A later version of the service has more to tell, in each row and after them.
def unknown(answer, rows, *_):
    more = messages.write_field(9, b"more")
    answer.body = b"".join(messages.write_field(1, messages.write(messages.ROW, row) + more) for row in rows) + more


FAULTS = {fault.__name__: fault for fault in
          (status, late, dropped, half, twice, packed, empty, noise, cut, babble, borrowed, unpacked, unknown)}
