# A player as the list shows him, and his text in the form in which games send it.
import json

FIELDS = ("ID", "Name", "HeadId", "FrameId", "VipLevel", "TopWave", "Star", "Heroes", "Skills", "Towers")


def write_text(text):
    escapes = {"\n": "\\n", "\r": "\\r", "\t": "\\t", "\f": "\\f", "\b": "\\b", '"': '\\"', "\\": "\\\\"}
    units = text.encode("utf-16-be", "surrogatepass")
    letters = (chr(units[i] << 8 | units[i + 1]) for i in range(0, len(units), 2))
    return '"' + "".join(escapes.get(letter) or (letter if " " <= letter <= "~" else f"\\u{ord(letter):04X}")
                         for letter in letters) + '"'


# Names stand in quotes and are filled up with blanks to the longest so far.
def write_value(value, indent):
    if isinstance(value, str):
        return write_text(value)
    if isinstance(value, int):
        return str(value)
    inner, lines, longest = indent + "    ", [], 0
    if isinstance(value, dict):
        for name, each in value.items():
            longest = max(longest, len(str(name)))
            blanks = " " * (longest - len(str(name)) + 1)
            lines.append(f"{inner}{write_text(str(name))}{blanks}: {write_value(each, inner)}")
    else:
        lines = [inner + write_value(each, inner) for each in value]
    brackets = "{}" if isinstance(value, dict) else "[]"
    return brackets[0] + "\n" + ",\n".join(lines) + ("\n" if lines else "") + indent + brackets[1]


def write(profile):
    return "\n" + write_value(profile, "")


# Nothing if the text is not written exactly as a game writes it.
def read(text):
    try:
        profile = json.loads(text)
        if tuple(profile) == FIELDS and write(profile) == text:
            return profile
    except (ValueError, TypeError, AttributeError):
        pass
    return None
