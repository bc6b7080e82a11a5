# The messages as they travel: numbered fields in the wire format of Protocol Buffers, version 3. Written by hand, so
# that a mistake of the game's own library is noticed here.

TEXT, NUMBER, FLAG, NUMBERS, MESSAGES = range(5)

ROW = {1: ("user_id", TEXT), 2: ("scores", NUMBERS), 3: ("extends_info", TEXT)}
ROWS = {1: ("userInfos", MESSAGES, ROW)}
FETCH = {1: ("bundle_id", TEXT), 2: ("ranking_id", TEXT), 3: ("user_geo", TEXT),
         4: ("start", NUMBER), 5: ("end", NUMBER)}
COMMIT = {1: ("bundle_id", TEXT), 2: ("ranking_id", TEXT), 3: ("user_id", TEXT), 4: ("user_geo", TEXT),
          5: ("score", NUMBERS), 6: ("extends_info", TEXT), 7: ("is_overwrite", FLAG)}

DEFAULTS = {TEXT: "", NUMBER: 0, FLAG: False, NUMBERS: [], MESSAGES: []}
PLAIN, SIZED = 0, 2  # how a value travels: as one number, or as a length and so many bytes


def write_number(value):
    data = bytearray()
    while value > 127:
        data.append(value & 127 | 128)
        value >>= 7
    data.append(value)
    return bytes(data)


def write_field(number, data):
    return write_number(number << 3 | SIZED) + write_number(len(data)) + data


# Fields in the order of their numbers; what has its default is left out.
def write(schema, message):
    data = b""
    for number, (name, kind, *inner) in schema.items():
        value = message.get(name)
        if kind == MESSAGES:
            data += b"".join(write_field(number, write(inner[0], each)) for each in value or [])
        elif not value:
            continue
        elif kind == TEXT:
            data += write_field(number, value.encode())
        elif kind == NUMBERS:
            data += write_field(number, b"".join(map(write_number, value)))
        else:
            data += write_number(number << 3 | PLAIN) + write_number(int(value))
    return data


def read_number(data, at):
    value = shift = 0
    while True:
        if at >= len(data) or shift > 63:
            raise ValueError("a number has no end")
        byte = data[at]
        value |= (byte & 127) << shift
        at += 1
        shift += 7
        if byte < 128:
            return value, at


def read_numbers(data):
    values, at = [], 0
    while at < len(data):
        value, at = read_number(data, at)
        values.append(value)
    return values


# Raises ValueError for anything that the schema does not have: the game has no reason to send it.
def read(schema, data):
    message = {name: DEFAULTS[kind] for name, kind, *_ in schema.values()}
    at = 0
    while at < len(data):
        tag, at = read_number(data, at)
        number, form = tag >> 3, tag & 7
        name, kind, *inner = schema.get(number, ("", None))
        if form != (PLAIN if kind in (NUMBER, FLAG) else SIZED) or kind is None:
            raise ValueError(f"there is no field {number} of form {form}")
        value, at = read_number(data, at)
        if form == SIZED:
            value, at = data[at:at + value], at + value
            if at > len(data):
                raise ValueError(f"{name} is longer than the message")
        if kind == TEXT:
            message[name] = value.decode()
        elif kind == NUMBERS:
            message[name] = message[name] + read_numbers(value)
        elif kind == MESSAGES:
            message[name] = message[name] + [read(inner[0], value)]
        else:
            message[name] = bool(value) if kind == FLAG else value
    return message
