import { createDebugLogger } from '@pelora/features';
import { createServerApiBinding, type ServerApiBinding } from '@pelora/sdk';
import { reaction } from 'mobx';

type Off = () => void | Promise<void>;

type ServerUrlSource = {
  getServerUrl: () => string | undefined;
  /** Receives the end of the subscription. */
  adoptOff?: (off: () => void) => void;
  /** Makes the subscription an effect of the application. */
  ownEffect?: (start: () => () => void) => Off;
};

const logError = createDebugLogger('ServerUrlSubscriber').resolveDebugByMessage('error');

/** Follows the address of one server. */
export class ServerUrlSubscriber {
  private off?: () => void;

  /** Tells the address at once and after each change. An earlier subscription ends. */
  subscribe({
    getServerUrl,
    onServerUrl,
    adoptOff,
    ownEffect,
  }: ServerUrlSource & { onServerUrl: (serverUrl: string | undefined) => void }): void {
    this.dispose();
    // A first run of a reaction would wait for the end of the action that is under way.
    const watch = () => {
      let told = getServerUrl();
      onServerUrl(told);
      const tell = (serverUrl: string | undefined) => {
        if (serverUrl === told) return;
        told = serverUrl;
        onServerUrl(serverUrl);
      };
      return reaction(getServerUrl, tell, { fireImmediately: true });
    };
    const end: Off = ownEffect ? ownEffect(watch) : watch();
    this.off = () => void Promise.resolve(end()).catch(logError);
    adoptOff?.(this.off);
  }

  dispose(): void {
    this.off?.();
    this.off = undefined;
  }
}

/**
 * The server's operations at the address that `getServerUrl` tells. It is never closed: during a shutdown the last
 * requests still go to the last address.
 */
export function createBoundServerApi<Api extends object>({
  serverApi,
  ...source
}: ServerUrlSource & { serverApi: Api }): ServerApiBinding<Api> {
  const binding = createServerApiBinding(serverApi, () => true);
  new ServerUrlSubscriber().subscribe({ ...source, onServerUrl: (serverUrl = '') => binding.setServerUrl(serverUrl) });
  return binding;
}
