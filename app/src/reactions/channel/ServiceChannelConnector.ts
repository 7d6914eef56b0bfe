import type { ServiceChannel } from '@pelora/service-channel';

import { type ChannelLogger, createChannelLogger } from './createChannelLogger';
import { startMessageSync } from './messageSync';
import { PromiseStackByKey } from './PromiseStackByKey';
import type { ServiceChannelEntry } from './ServiceChannelStore';
import { readAccessKeys, toChannelUrl, toLoginParams } from './wire';

/** What ties one entry to its connection. Once it has stopped, the entry is dead and must not be touched. */
class EntryLink {
  readonly log: ChannelLogger;
  readonly #ends: (() => void)[] = [];
  #stopSync: (() => void) | undefined;
  #isStopped = false;

  constructor(
    private readonly serviceChannel: ServiceChannel,
    private readonly entry: ServiceChannelEntry,
  ) {
    this.log = createChannelLogger('SyncConnections', entry.auth);
  }

  async connect(): Promise<void> {
    const { serviceChannel, entry } = this;
    if (this.#isStopped || serviceChannel.isConnected(entry.id)) return;
    const on = (event: string, handler: (payload: unknown) => void) =>
      this.#ends.push(serviceChannel.on(entry.id, event, handler));
    on('connecting', () => entry.setLoading());
    on('connected', () => entry.setLoading());
    on('connect-error', () => entry.setNotAvailable());
    on('login-error', () => entry.setNotAvailable());
    on('login-success', (answer) => {
      const accessKeys = readAccessKeys(answer);
      if (accessKeys) entry.setAvailable(accessKeys);
      else entry.setNotAvailable();
    });
    on('connected', () => void this.#login().catch((error: unknown) => this.log('error', error)));
    await serviceChannel.connect({ connectionId: entry.id, url: toChannelUrl(entry.auth) });
  }

  stop(): void {
    this.#isStopped = true;
    this.#stopSync?.();
    for (const end of this.#ends.splice(0)) end();
  }

  async #login(): Promise<void> {
    const { serviceChannel, entry } = this;
    const answer = await serviceChannel.login(entry.id, toLoginParams(entry.auth));
    if (!readAccessKeys(answer)) throw new Error('Failed to authorize');
    if (this.#isStopped) return;
    this.#stopSync?.();
    this.#stopSync = startMessageSync(serviceChannel, entry);
  }
}

/** Opens and closes the entries' connections. For one id, each of these waits for the one before. Failures are logged. */
export class ServiceChannelConnector {
  readonly #links = new Map<string, EntryLink>();
  readonly #stacks = new PromiseStackByKey();

  constructor(private readonly serviceChannel: ServiceChannel) {}

  connect(entry: ServiceChannelEntry): void {
    const link = new EntryLink(this.serviceChannel, entry);
    this.#links.set(entry.id, link);
    void this.#stacks.add(entry.id, () => link.connect().catch((error: unknown) => link.log('error', error)));
  }

  disconnect(entryId: string): void {
    const link = this.#links.get(entryId);
    if (!link) return;
    this.#links.delete(entryId);
    link.stop();
    void this.#stacks.add(entryId, async () => {
      try {
        if (this.serviceChannel.isConnected(entryId))
          link.log('disconnected', await this.serviceChannel.disconnect(entryId));
      } catch (error) {
        link.log('error', error);
      }
      if (!this.#links.has(entryId)) this.#stacks.remove(entryId);
    });
  }

  disconnectAll(): void {
    for (const entryId of this.#links.keys()) this.disconnect(entryId);
  }
}
