/** A conference PIN, given in digits or their Base64 form, without leading zeros. An all-zero value is no PIN. */
export function decodePin(value: string | null | undefined): string | undefined {
  if (!value) return undefined;
  return readPin(value) ?? readPin(decodeBase64(value));
}

/** Kept as text: a long PIN would lose digits as a number. */
function readPin(text: string): string | undefined {
  return /^0*([1-9]\d*)$/.exec(text)?.[1];
}

function decodeBase64(value: string): string {
  try {
    return atob(value);
  } catch {
    return '';
  }
}
