/** Connections name the server without scheme, and some with a slash behind. */
export function withoutTrailingSlash(serverUrl: string): string {
  return serverUrl.replace(/\/$/, '');
}

export function serverAddress(serverUrl: string, path: string): string {
  return `https://${withoutTrailingSlash(serverUrl)}/${path}`;
}
