import '../theme';

/** A font that came only later would move what a test has already scrolled or measured. */
export async function loadFonts(): Promise<void> {
  await Promise.all([...document.fonts].map((font) => font.load()));
}
