/**
 * The server was reached and answered wrongly. The mark keeps this type error from being taken for a lost network, after
 * which the same request would be sent again and again.
 */
export const createAnswerError = (message: string) =>
  Object.assign(new TypeError(message), { hasTemporaryNetworkError: false });
