import type { CaptureOptions, CaptureSource } from '../platform/services';

/** The drawing of a screen, 320 by 180. */
const PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAUAAAAC0CAMAAADSOgUjAAAACVBMVEX///88RWaPpNgrvW7bAAAAAXRSTlMAQObYZgAAARdJREFUeNrt3bERwDAIBEFw/0W7BUdGL/Y6YAOGUaIqSZIkSZIkSZIkfaiTw5dO2E1wud+oYDdBgIOA3QQBngD4pAYQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIECAAAECBAgQIMBIQJ/UAyQY6QeQ4LDfFYJVBIP90gnrypaNCxAgQAEECBCgAAIECFAAAQ47eZX6mW8nIcCj/PYJAgRoBwJ0yOCTJEmSJEmSJEnSgl7JcKc4phtknwAAAABJRU5ErkJggg==';

/**
 * The browser captures nothing by its name: whatever the page asks for, the browser's own picker opens and lists the
 * real screens and windows. So there is one entry, which leads there.
 */
export function listCaptureSources({ types, thumbnailSize }: CaptureOptions): CaptureSource[] {
  if (!types.includes('screen')) return [];
  const wantsPicture = thumbnailSize === undefined || (thumbnailSize.width > 0 && thumbnailSize.height > 0);
  return [{ id: 'screen', name: 'Screen', thumbnailDataURL: wantsPicture ? PICTURE : '' }];
}
