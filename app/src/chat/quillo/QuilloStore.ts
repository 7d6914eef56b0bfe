/*
 * Holds the messages, the unread count and the availability of the Quillo chat as MobX state, and
 * also tells subscribers of changes by events. A login asks the source for authorization, then for
 * messages, and makes the store available once they are stored; a logout empties it. Logins and
 * logouts share a session number, by which an outdated login is dropped.
 */
import { OfferRequestEmitter } from '@pelora/framework';
import { observable, runInAction } from 'mobx';

export type QuilloMessage = { id: string; text: string };
type Credentials = { accessToken: string; serverUrl: string };

export type QuilloSource = {
  requestAuthorization(credentials: Credentials): Promise<void>;
  requestMessages(): Promise<QuilloMessage[]>;
};

type Payloads = { unreadMessages: readonly QuilloMessage[]; availableChange: boolean };
type Emitters = { [Name in keyof Payloads]: OfferRequestEmitter<Payloads[Name]> };

/** No protocol for Quillo is known: everybody is let in, and nobody writes. */
const emptySource: QuilloSource = {
  requestAuthorization: () => Promise.resolve(),
  requestMessages: () => Promise.resolve([]),
};

const createEmitters = (): Emitters => ({
  unreadMessages: new OfferRequestEmitter(),
  availableChange: new OfferRequestEmitter(),
});

/** The server's own chat service, apart from any conference. */
export class QuilloStore {
  /**
   * With `deep: false` the array is kept by reference and its contents aren't observed, so a
   * change has to put a new array in place.
   */
  readonly #state = observable(
    { items: [] as readonly QuilloMessage[], unreadCount: 0, isAvailable: false },
    undefined,
    { deep: false },
  );
  #emitters = createEmitters();
  /** A login that ends after a logout or a newer login counts for nothing. */
  #session = 0;

  private constructor(private readonly source: QuilloSource) {}

  static create(source = emptySource): QuilloStore {
    return new QuilloStore(source);
  }

  hasAvailable = () => this.#state.isAvailable;
  getMessages = () => this.#state.items;
  getUnreadCount = () => this.#state.unreadCount;

  async login(credentials: Credentials): Promise<void> {
    this.#session += 1;
    const session = this.#session;
    await this.source.requestAuthorization(credentials);
    const items = await this.source.requestMessages();
    // Two awaits have passed: if this login has number 1 and another made it 2 meanwhile, this one
    // ends without touching the state.
    if (session !== this.#session) return;
    runInAction(() => Object.assign(this.#state, { items }));
    // After the items, so a handler of `availableChange` already finds them in the store.
    this.#setAvailable(true);
  }

  logout(): void {
    this.#session += 1;
    runInAction(() => Object.assign(this.#state, { items: [], unreadCount: 0 }));
    this.#setAvailable(false);
  }

  destroy(): void {
    // Before the logout, so its `availableChange` reaches none of the old subscribers; whoever
    // wants events afterwards has to subscribe again.
    this.#emitters = createEmitters();
    this.logout();
  }

  receiveMessage(message: QuilloMessage): void {
    const items = [...this.#state.items, message];
    runInAction(() => Object.assign(this.#state, { items, unreadCount: this.#state.unreadCount + 1 }));
    this.#emitters.unreadMessages.offerRequest(items);
  }

  /** Returns the end of the subscription. */
  on<Name extends keyof Payloads>(event: Name, handler: (payload: Payloads[Name]) => void): () => void {
    return this.#emitters[event].onOfferRequest(handler);
  }

  #setAvailable(isAvailable: boolean): void {
    if (isAvailable === this.#state.isAvailable) return;
    runInAction(() => Object.assign(this.#state, { isAvailable }));
    this.#emitters.availableChange.offerRequest(isAvailable);
  }
}
