/** Drawings of our own, for what the icon font lacks. They take the colour of the text around. */
export const CustomSvgIcons = {
  'auto-focus': (
    <svg viewBox="0 0 24 24" fill="currentColor">
      <rect x="4" y="3" width="16" height="12" rx="1.5" />
      <rect x="4" y="17" width="4" height="4" rx="1" />
      <rect x="10" y="17" width="4" height="4" rx="1" />
      <rect x="16" y="17" width="4" height="4" rx="1" />
    </svg>
  ),
  function_catalog: (
    <svg viewBox="0 0 24 24" fill="none" stroke="currentColor" strokeWidth="2" strokeLinecap="round" aria-hidden="true">
      <rect x="4" y="4" width="6" height="6" rx="1.5" />
      <rect x="14" y="4" width="6" height="6" rx="1.5" />
      <rect x="4" y="14" width="6" height="6" rx="1.5" />
      <path d="M17 14v6M14 17h6" />
    </svg>
  ),
  gallery: (
    <svg viewBox="0 0 24 24" fill="currentColor">
      {[4, 10, 16].flatMap((y) =>
        [4, 10, 16].map((x) => <rect key={`${x} ${y}`} x={x} y={y} width="4" height="4" rx="1" />),
      )}
    </svg>
  ),
  lecturer: (
    <svg viewBox="0 0 24 24" fill="currentColor" fillRule="evenodd">
      <path d="M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2Zm7 3a3 3 0 1 0 0 6 3 3 0 0 0 0-6Zm-6 12h12v-.8c0-2-3.6-3.2-6-3.2s-6 1.2-6 3.2Z" />
    </svg>
  ),
  picture_in_picture_alt_inverted: (
    <svg viewBox="0 0 24 24" fill="currentColor" fillRule="evenodd" aria-hidden="true">
      <rect x="3" y="5" width="18" height="14" rx="1" fill="none" stroke="currentColor" strokeWidth="2" />
      <path d="M4 6h16v12H4Zm7 5v6h8v-6Z" />
    </svg>
  ),
  picture_in_picture_off: (
    <svg viewBox="0 0 960 960" fill="none" stroke="currentColor" strokeWidth="80" aria-hidden="true">
      <rect x="120" y="200" width="720" height="560" rx="40" />
      <path d="M480 480h240v160H480Z" fill="currentColor" stroke="none" />
      <path d="m80 80 800 800" />
    </svg>
  ),
};

/**
 * Decides between a drawing and the icon font: for "gallery" it is true and `getIconContent` takes
 * the element from `CustomSvgIcons`, for "videocam" it is false and the name itself becomes the
 * text that the font draws. The match is exact, so "Gallery" is no drawing. The return type lets
 * the caller index the object with a plain string once this has been checked.
 */
export function isCustomIcon(name: string): name is keyof typeof CustomSvgIcons {
  // Looks at own keys only. With `in`, a name such as "constructor" would be found on the
  // prototype, and the icon would be given a function to render in place of its name.
  return Object.hasOwn(CustomSvgIcons, name);
}
