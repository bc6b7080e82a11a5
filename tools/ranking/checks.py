# What must be true of every request before the service looks at what it asks for.
import gzip
import hashlib
import re
import zlib

import messages

PATHS = {"/v1/r/fetch": messages.FETCH, "/v1/r/commit": messages.COMMIT}
COMPRESSED_ABOVE = 1024  # bytes
HEADERS = ["x-ass-bid", "x-ass-nid", "x-ass-sn", "content-encoding"]
GUID = re.compile("[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}")
MAY_BE_EMPTY = {"start", "end", "extends_info", "is_overwrite"}


class Refused(Exception):
    def __init__(self, reason, status=403):
        super().__init__(reason)
        self.status = status


# Every byte meets the next one of the key, which begins anew after its last. Done twice, it is undone.
def scramble(data, key):
    repeated = (key * (len(data) // len(key) + 1))[:len(data)]
    return (int.from_bytes(data, "little") ^ int.from_bytes(repeated, "little")).to_bytes(len(data), "little")


def sign(body, nid):
    return hashlib.md5(body + nid.encode()).hexdigest() if body else ""


def need(condition, reason):
    if not condition:
        raise Refused(reason)


class Reader:
    def __init__(self):
        self.seen = set()  # the numbers of all requests

    # The message in it; headers are pairs in the order in which they came, names in small letters.
    def read(self, method, path, headers, body):
        if path not in PATHS:
            raise Refused("there is nothing at this path", 404)
        if method != "POST":
            raise Refused("this path takes only POST", 405)
        values = dict(headers)
        own = [name for name, _ in headers if name.startswith("x-ass-") or name == "content-encoding"]
        if "origin" in values:
            own.sort(key=lambda name: HEADERS.index(name) if name in HEADERS else -1)  # browsers have an order of theirs
        compressed = "content-encoding" in values
        need(own == HEADERS[:3 + compressed],
             f"these headers are missing, surplus or in another order: {own}")
        need("expect" not in values, "it waits for a 100 Continue")
        need("form" not in values.get("content-type", ""), "it calls itself a form")

        bundle, nid = values["x-ass-bid"], values["x-ass-nid"]
        need(bundle, "x-ass-bid is empty")
        need(GUID.fullmatch(nid), f"x-ass-nid is no GUID in small letters: {nid}")
        need(nid not in self.seen, f"x-ass-nid was used before: {nid}")
        self.seen.add(nid)
        need(values["x-ass-sn"] == sign(body, nid), "x-ass-sn does not fit the body")

        data = scramble(body, bundle.encode())
        if compressed:
            need(values["content-encoding"] == "gzip", "only gzip is known")
            try:
                data = gzip.decompress(data)
            except (OSError, EOFError, zlib.error) as error:
                raise Refused(f"the body cannot be unpacked: {error}") from None
        need(compressed == (len(data) > COMPRESSED_ABOVE),
             f"{len(data)} bytes came {'packed' if compressed else 'plain'}")

        schema = PATHS[path]
        try:
            message = messages.read(schema, data)
        except ValueError as error:
            raise Refused(f"the message cannot be read: {error}") from None
        need(messages.write(schema, message) == data, "the message has defaults, or fields in another order or form")
        need(message["bundle_id"] == bundle, f"bundle_id and x-ass-bid differ: {message['bundle_id']}")
        for name, value in message.items():
            need(value or name in MAY_BE_EMPTY, f"{name} is empty")
        return message
