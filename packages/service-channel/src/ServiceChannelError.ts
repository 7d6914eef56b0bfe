/**
 * Gathers the wording of the channel's failures in one place, with one factory for each kind. The
 * two that wrap a caught value pass it through describe, which prefers an Error's message and
 * otherwise falls back to JSON. A plain new Error('') has an empty message, so it reads {}, and a
 * thrown string keeps its quotes.
 */
const describe = (error: unknown) => (error instanceof Error && error.message) || JSON.stringify(error);

/** Some of the texts quote a connection id: whoever puts a secret into one has to mask it in the log. */
export class ServiceChannelError extends Error {
  /**
   * A literal, so the name in a log stays the same even where bundling renames the class.
   */
  override readonly name = 'ServiceChannelError';

  static channelDisposed = () => new ServiceChannelError('Service channel is disposed');
  static connectionDisposed = () => new ServiceChannelError('Connection is disposed');
  static connectionExists = (id: string) =>
    new ServiceChannelError(`Connection already exists for the given connection id: ${id}`);
  static connectionNotFound = (id: string) =>
    new ServiceChannelError(`Connection not found for the given connection id: ${id}`);
  static closedBeforeOpening = () => new ServiceChannelError('Connection closed before opening');
  static openTimedOut = (url: string) => new ServiceChannelError(`Failed connect to ${url}: timeout exceeded`);
  static connectFailed = (url: string, error: unknown) =>
    new ServiceChannelError(`Failed to connect to ${url}: ${describe(error)}`);
  static disconnectFailed = (url: string, error: unknown) =>
    new ServiceChannelError(`Failed to disconnect to ${url}: ${describe(error)}`);
  static sdkChannelDisposed = () => new ServiceChannelError('Application SDK service channel is disposed');
  static sdkNotRunning = () => new ServiceChannelError('Application SDK is not running');
}
