/** Of the whole client: both sides of the bridge are always built together. */
export const CLIENT_VERSION = '4.33.1';
