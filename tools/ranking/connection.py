# One connection of a game: reads its requests, gives each its answer, one after the other.
import asyncio
import gzip

LARGEST = 1 << 20  # bytes of a request
REASONS = {200: "OK", 302: "Found", 403: "Forbidden", 404: "Not Found", 405: "Method Not Allowed"}


class Answer:
    def __init__(self, body=b"", status=200):
        self.body = body
        self.status = status
        self.headers = "Access-Control-Allow-Origin: *\r\n"  # pages of other addresses may read it
        self.delay = 0  # seconds
        self.share = 1  # of its bytes; then the connection ends
        self.times = 1
        self.packed = False

    def data(self):
        body, headers = self.body, self.headers
        if self.packed:
            body, headers = gzip.compress(body), headers + "Content-Encoding: gzip\r\n"
        head = f"HTTP/1.1 {self.status} {REASONS.get(self.status, 'Error')}\r\nContent-Length: {len(body)}\r\n"
        return (head + headers + "\r\n").encode() + body


class Connection(asyncio.Protocol):
    def __init__(self, service):
        self.service = service
        self.received = bytearray()
        self.answering = False

    def connection_made(self, transport):
        self.transport = transport
        self.service.connections.add(self)

    def connection_lost(self, _):
        self.service.connections.discard(self)

    def data_received(self, data):
        self.received += data
        self.read()

    def read(self):
        if self.answering:
            return
        try:
            request = self.take_request()
        except ValueError as error:
            self.service.log(f"not HTTP as a game speaks it: {error}")
            self.transport.abort()
            return
        if request:
            self.answering = True
            self.service.answer(self, *request)

    def send(self, answer):
        if answer.delay:
            asyncio.get_running_loop().call_later(answer.delay, self.finish, answer)
        else:
            self.finish(answer)

    def finish(self, answer):
        data = answer.data() * answer.times
        self.transport.write(data[:int(len(data) * answer.share)])
        if answer.share < 1:
            self.transport.close()
            return
        self.answering = False
        self.read()

    # Method, path, headers and body, or nothing while something is still on its way.
    def take_request(self):
        end = self.received.find(b"\r\n\r\n")
        if end < 0:
            if len(self.received) > LARGEST:
                raise ValueError("a head without an end")
            return None
        first, *lines = self.received[:end].decode().split("\r\n")
        method, path, _ = first.split(" ")
        headers = [(name.lower(), value.strip()) for name, value in (line.split(":", 1) for line in lines)]
        length = int(dict(headers).get("content-length", 0))
        if not 0 <= length <= LARGEST or "transfer-encoding" in dict(headers):
            raise ValueError("a body without a length, or too long")
        begin, end = end + 4, end + 4 + length
        if len(self.received) < end:
            return None
        body = bytes(self.received[begin:end])
        del self.received[:end]
        return method, path, headers, body
