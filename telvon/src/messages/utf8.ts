const encoder = new TextEncoder();
const buffer = new Uint8Array(65_536);

/** How many characters of the text fit into `limit` octets of UTF-8, and how many octets they take. */
export function measureUtf8(text: string, limit = Infinity): { characters: number; octets: number } {
  let characters = 0;
  let octets = 0;
  while (characters < text.length) {
    const room = limit - octets;
    const rest = characters === 0 ? text : text.slice(characters);
    const { read, written } = encoder.encodeInto(rest, room < buffer.length ? buffer.subarray(0, room) : buffer);
    if (read === 0) break;
    characters += read;
    octets += written;
  }
  return { characters, octets };
}

export function utf8Length(text: string): number {
  return measureUtf8(text).octets;
}
