#!/usr/bin/python3
# The leaderboard server that the game is tested against: tests/tools/RankingServerTest.py [-k NAME]
import gzip
import hashlib
import http.client
import json
import pathlib
import socket
import ssl
import subprocess
import sys
import time
import unittest
import uuid

sys.dont_write_bytecode = True
TOOL = pathlib.Path(__file__).parents[2] / "tools/ranking"
sys.path.insert(0, str(TOOL))
import profiles  # noqa: E402

FETCH, COMMIT = "/v1/r/fetch", "/v1/r/commit"
NORMAL = "solo.global.norm.dungeon"

# Made with xxd, md5sum and a pencil, not by any code of ours: the rows from 0 to 100 of Germany, and an upload by ada.
FETCH_NID, FETCH_SIGNED = "0f8fad5b-d9cb-469f-a165-70867728950e", "b13ee100f27f280535ecbb2574893771"
FETCH_BODY = bytes.fromhex("7e680d411b411a1b176b361100141b411e420d0d1918411741100256101a17490700166e6d3d6b4a0b")
COMMIT_NID, COMMIT_SIGNED = "7c9e6679-7425-40de-944b-e07fc1f90ae7", "997af450bd50b2ff68c01ef33c94834b"
COMMIT_BODY = bytes.fromhex("7e680d411b411a1b176b361100141b411e420d0d1918411741100256101a17490700166e6c184a034d7a302a"
                            "532ad36d7b735d7d740dacd34c6e")
ONE_ROW = bytes.fromhex("7e7e732d030b19666bc82c616862703516edc9")  # ada, 305 3 7, "Zoë"


def scrambled(data, key=b"toy.box"):
    return bytes(byte ^ key[i % len(key)] for i, byte in enumerate(data))


def field(number, data):
    size = [len(data)] if len(data) < 128 else [len(data) & 127 | 128, len(data) >> 7]
    return bytes([number << 3 | 2, *size]) + data


def upload(user, scores, text=b"", overwrite=True):
    return field(1, b"toy.box") + field(2, NORMAL.encode()) + field(3, user) + field(4, b"DE") + \
        field(5, bytes(scores)) + (field(6, text) if text else b"") + (b"\x38\x01" if overwrite else b"")


def row(user, scores):
    return field(1, field(1, user) + field(2, bytes(scores)))


class ServerTest(unittest.TestCase):
    def setUp(self):
        self.server = subprocess.Popen([TOOL / "server"], stdin=subprocess.PIPE, stdout=subprocess.PIPE,
                                       stderr=subprocess.DEVNULL, text=True)
        url, self.authority, stranger = self.server.stdout.readline().split()
        self.port, self.stranger = (int(address.strip("/").split(":")[2]) for address in (url, stranger))

    def tearDown(self):
        self.server.stdin.close()
        self.assertEqual(self.server.wait(60), 0, "it ends with its input")
        self.server.stdout.close()

    def say(self, line):
        print(line, file=self.server.stdin, flush=True)
        return self.server.stdout.readline().strip()

    def connect(self, port=0, host="localhost"):
        context = ssl.create_default_context(cafile=self.authority)
        connection = http.client.HTTPSConnection(host, port or self.port, context=context, timeout=60)
        self.addCleanup(connection.close)
        return connection

    # What a game would send, but for what is given; answers the connection.
    def ask(self, data=scrambled(FETCH_BODY), path=FETCH, method="POST", key="toy.box", packed=None, headers=()):
        packed = len(data) > 1024 if packed is None else packed
        body, nid = scrambled(gzip.compress(data) if packed else data, key.encode()), str(uuid.uuid4())
        own = {"x-ass-bid": key, "x-ass-nid": nid, "x-ass-sn": hashlib.md5(body + nid.encode()).hexdigest()}
        connection = self.connect()
        connection.request(method, path, body, own | ({"content-encoding": "gzip"} if packed else {}) | dict(headers))
        return connection

    @staticmethod
    def answer(connection):
        answer = connection.getresponse()
        return answer.status, scrambled(answer.read())

    def commit(self, *what, **how):
        self.assertEqual(self.answer(self.ask(upload(*what, **how), COMMIT)), (200, b""))

    def rows(self):
        status, rows = self.answer(self.ask())
        self.assertEqual(status, 200)
        return rows

    def test_bytes_made_by_hand(self):
        for path, nid, signed, body, expected in [(COMMIT, COMMIT_NID, COMMIT_SIGNED, COMMIT_BODY, b""),
                                                  (FETCH, FETCH_NID, FETCH_SIGNED, FETCH_BODY, ONE_ROW)]:
            for status, expected in (200, expected), (403, b""):  # nobody may send it again
                connection = self.connect()
                connection.request("POST", path, body, {"x-ass-bid": "toy.box", "x-ass-nid": nid, "x-ass-sn": signed})
                answer = connection.getresponse()
                self.assertEqual((answer.status, answer.read()), (status, expected))
        received = json.loads(self.say("received"))
        self.assertEqual(received[0], {
            "path": COMMIT, "bundle_id": "toy.box", "ranking_id": NORMAL, "user_id": "ada", "user_geo": "DE",
            "score": [305, 3, 7], "extends_info": "Zoë", "is_overwrite": True})
        self.assertEqual((received[2]["start"], received[2]["end"]), (0, 100))
        self.assertEqual(self.say("received"), "[]")

    # What a browser does for a page of another address: it asks first, and has an order of its own for headers.
    def test_pages_may_ask(self):
        connection = self.connect()
        connection.request("OPTIONS", COMMIT, headers={
            "Origin": "https://play.example", "Access-Control-Request-Method": "POST",
            "Access-Control-Request-Headers": "content-encoding,x-ass-bid,x-ass-nid,x-ass-sn"})
        answer = connection.getresponse()
        self.assertEqual((answer.status, answer.read()), (200, b""))
        self.assertEqual(answer.getheader("Access-Control-Allow-Origin"), "*")
        self.assertEqual(set(answer.getheader("Access-Control-Allow-Headers").split(", ")),
                         {"content-encoding", "x-ass-bid", "x-ass-nid", "x-ass-sn"})
        self.assertEqual(self.say("received"), "[]")

        body = scrambled(gzip.compress(upload(b"ada", [1], b"x" * 2000)))
        for origin, status in ({"Origin": "https://play.example"}, 200), ({}, 403):
            nid = str(uuid.uuid4())
            connection.request("POST", COMMIT, body, {
                "content-encoding": "gzip", "x-ass-bid": "toy.box", "x-ass-nid": nid,
                "x-ass-sn": hashlib.md5(body + nid.encode()).hexdigest()} | origin)
            answer = connection.getresponse()
            self.assertEqual((answer.status, answer.read()), (status, b""))
            self.assertEqual(answer.getheader("Access-Control-Allow-Origin"), "*", "or the page cannot read why not")

    def test_refuses_what_no_game_sends(self):
        plain = upload(b"ada", [1])
        long = upload(b"ada", [1], b"x" * 2000)
        exactly = upload(b"ada", [1], b"x" * (1024 - len(plain) - 3))
        self.assertEqual(len(exactly), 1024)
        for status, reason, case in [
            (200, "", dict(data=long)),
            (200, "", dict(data=exactly)),
            (403, "1024 bytes came packed", dict(data=exactly, packed=True)),
            (403, "bytes came plain", dict(data=long, packed=False)),
            (403, "cannot be unpacked", dict(headers={"content-encoding": "gzip"})),
            (403, "x-ass-sn does not fit", dict(headers={"x-ass-sn": "0" * 32})),
            (403, "no GUID", dict(headers={"x-ass-nid": FETCH_NID.upper()})),
            (403, "differ", dict(key="other.box")),
            (403, "a form", dict(headers={"Content-Type": "application/x-www-form-urlencoded"})),
            (403, "100 Continue", dict(headers={"Expect": "100-continue"})),
            (403, "cannot be read", dict(data=plain[:-3])),
            (403, "cannot be read", dict(data=plain + field(9, b"more"))),
            (403, "cannot be read", dict(data=plain + b"\xff" * 20)),
            (403, "has defaults", dict(data=upload(b"ada", [1], overwrite=False) + b"\x38\x00")),
            (403, "another order", dict(data=plain + field(1, b"toy.box"))),
            (403, "user_id is empty", dict(data=plain.replace(field(3, b"ada"), b""))),
            (403, "score is empty", dict(data=plain.replace(field(5, b"\1"), b""))),
            (404, "nothing at this path", dict(path="/v1/r/rank")),
            (405, "only POST", dict(method="PUT")),
        ]:
            with self.subTest(reason=reason):
                self.assertEqual(self.answer(self.ask(**{"data": plain, "path": COMMIT} | case))[0], status)
                self.assertIn(reason, json.loads(self.say("received"))[0].get("refused", ""))

    def test_order(self):
        for user, scores in (b"bo", [3, 1]), (b"cy", [3, 2]), (b"di", [3, 1]), (b"ed", [9]), (b"bo", [3, 1]):
            self.commit(user, scores)
        self.commit(b"ed", [8], overwrite=False)
        self.commit(b"cy", [2, 9], overwrite=True)
        self.assertEqual(self.rows(), row(b"ed", [9]) + row(b"bo", [3, 1]) + row(b"di", [3, 1]) + row(b"cy", [2, 9]))

    def test_a_place_in_the_crowd(self):
        me = {"bundle_id": "toy.box", "ranking_id": NORMAL, "user_geo": "DE", "user_id": "me"}
        self.say("players 200")
        self.assertNotIn(field(1, b"me"), self.rows())
        for rank in 57, 1, 100:
            self.assertEqual(self.say("put " + json.dumps(me | {"rank": rank})), "ok")
            self.assertEqual(self.rows().split(field(1, b"me"))[0].count(b'"TopWave"'), rank - 1)

    def test_strangers_and_people_who_play_on(self):
        self.say("players 50 odd")
        before = self.rows()
        self.assertIn(b"W" * 10000, before)
        self.say("lively 0.01")
        while self.rows() == before:
            time.sleep(0.05)

    def test_spoiled_answers(self):
        self.say("players 3")
        first = b"\xff\x7f"
        self.commit(b"ada", first)
        good = self.rows()
        for fault, status, spoiled in [
            ("status 404", 404, lambda body: body == b""),
            ("status 302", 302, lambda body: body == b""),
            ("empty", 200, lambda body: body == b""),
            ("noise 500", 200, lambda body: len(body) == 500),
            ("cut", 200, lambda body: body == good[:-3]),
            ("babble", 200, lambda body: body.count(b'"TopWave"') == 2 and field(3, b"hello") in body),
            ("borrowed me", 200, lambda body: b'"ID" : "me"' in body and field(1, b"me") not in body),
            ("unpacked", 200, lambda body: len(body) > len(good) and b"\x12\x04" not in body),
            ("unknown", 200, lambda body: body.count(field(9, b"more")) == 5),
        ]:
            with self.subTest(fault=fault):
                self.assertEqual(self.say("fetch " + fault), "ok")
                self.commit(b"ada", first)  # the fault waits for its own request
                answer = self.answer(self.ask())
                self.assertEqual(answer[0], status)
                self.assertTrue(spoiled(answer[1]), answer[1])
        self.say("commit noise 3")
        self.assertEqual(len(self.answer(self.ask(upload(b"ada", first), COMMIT))[1]), 3)
        self.say("commit status 500")
        self.assertEqual(self.answer(self.ask(upload(b"bo", first), COMMIT))[0], 500)
        self.assertNotIn(field(1, b"bo"), self.rows())
        self.assertTrue(self.say("fetch nonsense").startswith("failed"))

    def test_spoiled_connections(self):
        self.say("players 3")
        good = self.rows()
        for fault, error in ("dropped", http.client.RemoteDisconnected), ("half", http.client.IncompleteRead):
            self.say("fetch " + fault)
            self.assertRaises(error, self.answer, self.ask())

        self.say("offline")
        self.assertRaises(OSError, lambda: self.answer(self.ask()))
        self.say("online")

        self.say("fetch late 0.5")
        begin = time.monotonic()
        self.assertEqual(self.rows(), good)
        self.assertGreaterEqual(time.monotonic() - begin, 0.5)

        self.say("reversed 2")
        first = self.ask()
        first.sock.settimeout(0.3)
        self.assertRaises(TimeoutError, first.sock.recv, 1)
        self.assertEqual(self.answer(self.ask()), (200, good))

        self.say("fetch twice")
        answer = f"HTTP/1.1 200 OK\r\nContent-Length: {len(good)}\r\nAccess-Control-Allow-Origin: *\r\n\r\n".encode()
        answer += scrambled(good)
        with self.ask().sock.makefile("rb") as stream:
            self.assertEqual(stream.read(2 * len(answer)), answer + answer)

    def test_certificates(self):
        for port, host in (self.stranger, "localhost"), (self.port, "127.0.0.1"):
            self.assertRaises(ssl.SSLCertVerificationError, self.connect(port, host).connect)

    def test_form_of_profiles(self):
        text = """
{
    "ID" : "ada",
    "Name" : "Zo\\u00EB \\uD83D\\uDE00 \\"\\\\",
    "HeadId" : 0,
    "FrameId" : 2,
    "VipLevel" : -1,
    "TopWave"  : 512,
    "Star"     : 3,
    "Heroes"   : {
    },
    "Skills"   : [
        101,
        102
    ],
    "Towers"   : {
        "1" : 7,
        "12" : 1,
        "3"  : 2
    }
}"""
        profile = profiles.read(text)
        self.assertEqual((profile["Name"], profile["Towers"]), ('Zoë 😀 "\\', {"1": 7, "12": 1, "3": 2}))
        self.assertIsNone(profiles.read(text.replace("    ", "  ")))
        self.assertIsNone(profiles.read("[]"))

    # The server is a child of the command then, and goes when that does.
    def test_beside_a_command(self):
        command = ["sh", "-c", 'test -s "$1" && echo "$0"; exit 3', "{url}", "{authority}"]
        done = subprocess.run([TOOL / "server", *command], stdout=subprocess.PIPE, text=True)
        self.assertEqual(done.returncode, 3)
        port = int(done.stdout.strip("/\n").split(":")[2])
        with self.assertRaises(ConnectionRefusedError):
            while True:
                socket.create_connection(("localhost", port)).close()
                time.sleep(0.05)


if __name__ == "__main__":
    unittest.main()
