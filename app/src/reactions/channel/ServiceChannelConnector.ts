/*
 * Keeps a connection for each channel entry: it opens the socket, logs in, starts the message sync
 * and tries again after a refusal. The connector makes one `EntryLink` per entry and queues
 * connecting and disconnecting by id, so a new link waits until the old socket is closed. Within a
 * link the channel's events drive the entry's status, and `enter` takes the next step, connecting
 * or logging in.
 */
import type { ServiceChannel } from '@pelora/service-channel';
import { BackoffRequester } from '@pelora/timeout-requester';
import { msPerMinute, msPerSecond } from '@pelora/utils';

import { type ChannelLogger, createChannelLogger } from './createChannelLogger';
import { startMessageSync } from './messageSync';
import { PromiseStackByKey } from './PromiseStackByKey';
import type { ServiceChannelEntry } from './ServiceChannelStore';
import { readAccessKeys, toChannelUrl, toLoginParams } from './wire';

/** What ties one entry to its connection. Once it has stopped, the entry is dead and must not be touched. */
class EntryLink {
  readonly log: ChannelLogger;
  readonly #ends: (() => void)[] = [];
  /** After a refusal. A socket that is merely lost comes back by itself. */
  readonly #nextTry = new BackoffRequester(10 * msPerSecond, 5 * msPerMinute);
  #stopSync: (() => void) | undefined;
  #isStopped = false;

  constructor(
    private readonly serviceChannel: ServiceChannel,
    private readonly entry: ServiceChannelEntry,
  ) {
    this.log = createChannelLogger('SyncConnections', entry.auth);
  }

  /** Connects, or logs in on the connection that there is. */
  readonly enter = async (): Promise<void> => {
    // `enter` may have been queued or requested before `stop`, and run only after it.
    if (this.#isStopped) return;
    // This attempt takes the place of a planned one, which would otherwise log in a second time.
    this.#nextTry.cancelRequest();
    const isConnected = this.serviceChannel.isConnected(this.entry.id);
    await (isConnected ? this.#login() : this.#connect()).catch((error: unknown) => this.log('error', error));
  };

  stop(): void {
    this.#isStopped = true;
    this.#nextTry.cancelRequest();
    this.#stopSync?.();
    this.#stopListening();
  }

  #stopListening(): void {
    // `splice(0)` empties the list as it hands it over, so no listener is ended twice.
    for (const end of this.#ends.splice(0)) end();
  }

  async #connect(): Promise<void> {
    const { serviceChannel, entry } = this;
    const refuse = () => {
      entry.setNotAvailable();
      this.#nextTry.request(() => void this.enter());
    };
    const handlers: Record<string, (payload: unknown) => void> = {
      connecting: () => entry.setLoading(),
      connected: () => {
        entry.setLoading();
        void this.enter();
      },
      'connect-error': refuse,
      'login-error': refuse,
      'login-success': (answer) => {
        const accessKeys = readAccessKeys(answer);
        // An answer without readable keys counts as a refusal, even though it came as a success.
        if (!accessKeys) {
          refuse();
          return;
        }
        this.#nextTry.reset();
        entry.setAvailable(accessKeys);
      },
    };
    // A new attempt registers all handlers again. Without this, each failure would leave one more
    // set behind, and one event would be handled several times.
    this.#stopListening();
    for (const [event, handler] of Object.entries(handlers))
      this.#ends.push(serviceChannel.on(entry.id, event, handler));
    await serviceChannel.connect({ connectionId: entry.id, url: toChannelUrl(entry.auth) });
  }

  async #login(): Promise<void> {
    const { serviceChannel, entry } = this;
    const answer = await serviceChannel.login(entry.id, toLoginParams(entry.auth));
    // This only ends the attempt and is logged by `enter`. The next try is planned by the event
    // handlers.
    if (!readAccessKeys(answer)) throw new Error('Failed to authorize');
    // The entry may have been removed during the login, and a sync must not start on a dead one.
    if (this.#isStopped) return;
    // A login after a lost socket replaces the earlier sync, so that two don't work on the same
    // queues.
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
    void this.#stacks.add(entry.id, link.enter);
  }

  disconnect(entryId: string): void {
    const link = this.#links.get(entryId);
    if (!link) return;
    this.#links.delete(entryId);
    // Stops at once, not in the queue, because the entry is already being removed from the table.
    link.stop();
    void this.#stacks.add(entryId, async () => {
      try {
        if (this.serviceChannel.isConnected(entryId))
          link.log('disconnected', await this.serviceChannel.disconnect(entryId));
      } catch (error) {
        link.log('error', error);
      }
      // If the room was entered again meanwhile, its `enter` waits in this same stack, and
      // removing the stack would drop it.
      if (!this.#links.has(entryId)) this.#stacks.remove(entryId);
    });
  }

  disconnectAll(): void {
    for (const entryId of this.#links.keys()) this.disconnect(entryId);
  }
}
