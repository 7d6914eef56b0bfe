import type { CaptureOptions, CaptureSource } from '../platform/services';

/** The drawing of a screen, 320 by 180. */
const SCREEN_PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAUAAAAC0CAMAAADSOgUjAAAACVBMVEX///88RWaPpNgrvW7bAAAAAXRSTlMAQObYZgAAARdJREFUeNrt3bERwDAIBEFw/0W7BUdGL/Y6YAOGUaIqSZIkSZIkSZIkfaiTw5dO2E1wud+oYDdBgIOA3QQBngD4pAYQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIMBIQJ/UAyQY6QeQ4LDfFYJVBIP90gnrypaNCxAgQAEECBCgAAIECFAAAQ47eZX6mW8nIcCj/PYJAgRoBwJ0yOCTJEmSJEmSJEnSgl7JcKc4phtknwAAAABJRU5ErkJggg==';

/** The drawing of a window, of the same size. */
const WINDOW_PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAUAAAAC0CAMAAADSOgUjAAAACVBMVEX///88RWaPpNgrvW7bAAAAAXRSTlMAQObYZgAAAQtJREFUeNrt3cEKABEARVH8/0dLTVZIpJjO3b3tSTGrCUGSJEmSJEmSJEmSJOna4uMBBAgQIECAAAEC/BNgml4AW3ylqQWw61eVRgsgwHN+n9JoAXQCAbqFvQMB+hIBCBAgQIAAAa4DpgcDCBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIECBAgQIAAAQIEuAPoF+EAAQIECBCgJEmSJEmSJEmSJEnSRWUGxKV8eiinmQAAAABJRU5ErkJggg==';

const ENTRIES = [
  { id: 'screen', name: 'Screen', thumbnailDataURL: SCREEN_PICTURE },
  { id: 'window', name: 'Window', thumbnailDataURL: WINDOW_PICTURE },
] as const;

/**
 * The browser captures nothing by its name: whatever the page asks for, the browser's own picker opens and lists the
 * real screens and windows. So there is one entry for each kind, which leads there.
 */
export function listCaptureSources({ types, thumbnailSize }: CaptureOptions): CaptureSource[] {
  const wantsPicture = thumbnailSize === undefined || (thumbnailSize.width > 0 && thumbnailSize.height > 0);
  return ENTRIES.filter(({ id }) => types.includes(id)).map(({ id, name, thumbnailDataURL }) => ({
    id,
    name,
    thumbnailDataURL: wantsPicture ? thumbnailDataURL : '',
  }));
}
