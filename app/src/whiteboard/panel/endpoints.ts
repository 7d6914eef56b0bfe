/**
 * Builds a server's socket, API and storage addresses on one base path; the storage address ends
 * without a slash because its user adds one.
 */
const BASE = '/mservice/whiteboard';

/** `server` is a host, without a scheme. */
export const getWhiteboardEndpoints = (server: string) => ({
  wsServerUrl: `wss://${server}${BASE}/socket.io`,
  wsServerPath: `${BASE}/socket.io`,
  BACKEND_V2_GET: `https://${server}${BASE}/api/v2/`,
  BACKEND_V2_POST: `https://${server}${BASE}/api/v2/post/`,
  HTTP_STORAGE_BACKEND_URL: `https://${server}${BASE}/storage/api/v2`,
});
