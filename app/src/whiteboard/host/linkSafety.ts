const MAX_PASSES = 5;
/** Whatever can hide in an address, or make it look like another. */
const UNSAFE_CHARACTER = /[\p{Cc}\p{Cf}\p{Zl}\p{Zp}\u00A0\u1680\u2000-\u200A\u202F\u205F\u3000]/u;
const PLACEHOLDER_BASE = 'https://placeholder.invalid/';

/** Nothing when the link is unsafe at any depth of its encoding, or is encoded too many times over. */
function decodeUrlFully(link: string): string | undefined {
  let text = link;
  for (let pass = 0; pass <= MAX_PASSES; pass += 1) {
    if (UNSAFE_CHARACTER.test(text)) return undefined;
    try {
      const decoded = decodeURIComponent(text);
      if (decoded === text) return text;
      text = decoded;
    } catch {
      return pass === 0 ? undefined : text;
    }
  }
  return undefined;
}

export function isSafeLink(link: string | null | undefined, base = PLACEHOLDER_BASE): boolean {
  const decoded = decodeUrlFully(link ?? '');
  if (!decoded?.trim() || !URL.canParse(decoded, base)) return false;
  return ['http:', 'https:'].includes(new URL(decoded, base).protocol);
}

/** Tells whether it has cancelled the opening. */
export function blockUnsafeLinkOpen(link: string | null | undefined, event: Event): boolean {
  if (isSafeLink(link)) return false;
  event.preventDefault();
  return true;
}
