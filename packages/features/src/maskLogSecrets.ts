const SECRET_FIELDS = ['password', 'pswd', 'token', 'jwt', 'bearer', 'x-api-key'];

/** Nested JSON text puts 1, 3 and then 7 backslashes before a quote. */
const MAX_BACKSLASHES = 9;

/** A conference's PIN, a number or a text of digits. The name alone stands in many a harmless word. */
const PIN = new RegExp(String.raw`("pin\\{0,${MAX_BACKSLASHES}}":\\{0,${MAX_BACKSLASHES}}"?)\d+`, 'gi');

/** What a failed request was to send: a chat message, say, or whom somebody has invited. Only the whole name counts. */
const BODY = '"body';

/**
 * Writes "***" in place of the secrets in a text of joined JSON values, which may hold JSON text themselves. A field
 * whose name only ends in one of the words, "accessToken" say, is masked too.
 */
export function maskLogSecrets(text: string): string {
  return SECRET_FIELDS.reduce(maskLogField, maskQuotedValues(text, BODY)).replaceAll(PIN, '$1***');
}

/** Masks the values of one field. Its name is written back in lower case. */
export function maskLogField(text: string, fieldName: string): string {
  const name = fieldName.replaceAll(/[$()*+.?[\\\]^{|}]/g, '\\$&');
  // After a blank, as in "Bearer x", the value ends at the first quote, whose backslashes stay.
  const words = new RegExp(`${name} [^"\\n]*?(\\\\{0,${MAX_BACKSLASHES}}")`, 'gi');
  return maskQuotedValues(text, name).replaceAll(words, `${fieldName.toLowerCase()} ***$1`);
}

/** Masks `name":"value"`, and `name""value"` as it arises when a name and its value are logged one after the other. */
function maskQuotedValues(text: string, name: string): string {
  const opening = new RegExp(`${name}(\\\\{0,${MAX_BACKSLASHES}})":?\\1"`, 'gi');
  let masked = '';
  let copied = 0;
  for (let match = opening.exec(text); match; match = opening.exec(text)) {
    const end = findValueEnd(text, opening.lastIndex, match[1]?.length ?? 0);
    if (end === undefined) continue;
    masked += `${text.slice(copied, match.index)}${match[0].toLowerCase()}***`;
    copied = end;
    opening.lastIndex = end;
  }
  return masked + text.slice(copied);
}

/**
 * Where the value from `start` on ends, if it does so within the line. `depth` is the number of backslashes before the
 * quotes around it. A quote within the value has more of them, since each level of JSON text escapes quote and
 * backslashes again.
 */
function findValueEnd(text: string, start: number, depth: number): number | undefined {
  let from = start;
  for (let quote = text.indexOf('"', from); quote !== -1; quote = text.indexOf('"', from)) {
    if (text.slice(from, quote).includes('\n')) return undefined;
    let backslashes = 0;
    while (quote - backslashes > start && text[quote - backslashes - 1] === '\\') backslashes += 1;
    // With fewer backslashes, the quote ends the text around the value, which was cut off there.
    if (backslashes < depth) return quote - backslashes;
    const isEscaped = ((backslashes + 1) / (depth + 1)) % 2 !== 1;
    if (!isEscaped) return quote - depth;
    from = quote + 1;
  }
  return undefined;
}
