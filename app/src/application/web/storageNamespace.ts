/** The first script of the page, in head.html, names it too. */
export const STORAGE_NAMESPACE = 'pelora-web';
