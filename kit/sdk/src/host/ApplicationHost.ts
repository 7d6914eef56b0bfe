/** One application object of a window. */
export interface ApplicationHostMember {
  /** Settles when its start has succeeded or failed. */
  ready: Promise<unknown>;
}

/** Knows the applications that live in one window: one may be starting while another still shuts down. */
export class ApplicationHost {
  readonly #members = new Set<{ member: ApplicationHostMember }>();
  #membershipEpoch = 0;

  get state(): { size: number; membershipEpoch: number } {
    return { size: this.#members.size, membershipEpoch: this.#membershipEpoch };
  }

  /** Returns the end of the membership. */
  reserve(member: ApplicationHostMember): () => void {
    member.ready.catch(() => undefined); // a failed start is told to whoever started it
    const membership = { member };
    this.#members.add(membership);
    this.#membershipEpoch++;
    return () => {
      if (this.#members.delete(membership)) this.#membershipEpoch++;
    };
  }
}

const hosts = new WeakMap<object, ApplicationHost>();

export function getApplicationHost(window: object): ApplicationHost {
  const host = hosts.get(window) ?? new ApplicationHost();
  hosts.set(window, host);
  return host;
}
