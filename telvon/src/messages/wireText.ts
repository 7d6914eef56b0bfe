/**
 * The lines before a message's body. A line break within a line would begin a header of its own, and names that come
 * from users and links get into headers; each break becomes a blank here, in the one place that every line passes.
 */
export function writeLines(lines: readonly string[]): string {
  return lines.map((line) => `${toOneLine(line)}\r\n`).join('');
}

function toOneLine(text: string): string {
  if (!/[\r\n]/.test(text)) return text;
  return text
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .filter(Boolean)
    .join(' ');
}
