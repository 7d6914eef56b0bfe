export const CONTACT_STATUSES = ['offline', 'registered', 'inCall', 'dnd'] as const;
export const CONTACT_PROTOCOLS = ['sip', 'auto', 'h323'] as const;
export const CONTACT_RESOLUTIONS = [
  'cif 352x288',
  '640x360',
  'vga 640x480',
  '4sif 704x480',
  '4cif 704x576',
  'hd 1280x720',
  'fullhd 1920x1080',
  '4k 3840x2160',
  'auto',
] as const;

export type ContactStatus = (typeof CONTACT_STATUSES)[number];
export type ContactProtocol = (typeof CONTACT_PROTOCOLS)[number];
export type ContactResolution = (typeof CONTACT_RESOLUTIONS)[number];

/** The favourites are a group like any other, here and on the server. Only this name tells them apart. */
export const FAVORITES_GROUP_NAME = 'FAVORITES_INTERNAL_aff83628-1e81-4e32-b483-fba455ee908c';

export const toContactStatus = (value: unknown): ContactStatus =>
  CONTACT_STATUSES.find((status) => status === value) ?? 'offline';
