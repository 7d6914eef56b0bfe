/** What JSON-RPC leaves to each pair of client and server. Another server may want other names. */
export const RPC_METHODS = {
  login: 'login',
  /** Both take `{ event, params }`. */
  subscribe: 'subscribe',
  unsubscribe: 'unsubscribe',
  listMethods: 'listMethods',
} as const;
