import { deferred } from '@pelora/utils';

export interface MemberSuspension {
  prepared: Promise<unknown>;
  resume(): Promise<void>;
}

/** One application object of a window. */
export interface ApplicationHostMember {
  /** Settles when its start has succeeded or failed. */
  ready: Promise<unknown>;
  isReady(): boolean;
  /** Throws when it can't pause now. */
  suspend(): MemberSuspension;
  flush(): Promise<void>;
}

/** Knows the applications that live in one window: one may be starting while another still shuts down. */
export class ApplicationHost {
  readonly #members = new Set<{ member: ApplicationHostMember }>();
  readonly #holds = new Set<symbol>();
  #membershipEpoch: number;
  #change = deferred();

  constructor(membershipEpoch = 0) {
    this.#membershipEpoch = membershipEpoch;
  }

  get state(): { size: number; membershipEpoch: number; isSuspended: boolean } {
    return { size: this.#members.size, membershipEpoch: this.#membershipEpoch, isSuspended: this.#holds.size > 0 };
  }

  /** Returns the end of the membership. */
  reserve(member: ApplicationHostMember): () => void {
    if (this.state.isSuspended || this.#hasOverflown()) throw new Error('Application host is suspended');
    this.#changeEpoch();
    member.ready.catch(() => undefined); // a failed start is told to whoever started it
    const membership = { member };
    this.#members.add(membership);
    return () => {
      if (this.#members.delete(membership)) this.#changeEpoch();
    };
  }

  /** The members of this moment, for work that is void once somebody comes or goes. */
  takeMembership() {
    const epoch = this.#membershipEpoch;
    return {
      epoch,
      members: [...this.#members].map(({ member }) => member),
      changed: this.#change.promise,
      assertUnchanged: () => {
        if (epoch !== this.#membershipEpoch || this.#hasOverflown())
          throw new Error('Application host membership changed');
      },
    };
  }

  /** Takes no new member until the returned function is called. */
  hold(): () => void {
    const hold = Symbol('hold');
    this.#holds.add(hold);
    return () => this.#holds.delete(hold);
  }

  #changeEpoch(): void {
    this.#membershipEpoch++;
    this.#change.resolve();
    this.#change = deferred();
    if (this.#hasOverflown()) throw new Error('Application host membership overflow');
  }

  /** From here on two epochs may look the same, so nothing rests on them any more. */
  #hasOverflown(): boolean {
    return !Number.isSafeInteger(this.#membershipEpoch);
  }
}

const hosts = new WeakMap<object, ApplicationHost>();

export function getApplicationHost(window: object): ApplicationHost {
  const host = hosts.get(window) ?? new ApplicationHost();
  hosts.set(window, host);
  return host;
}
