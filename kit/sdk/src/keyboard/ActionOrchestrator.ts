export type KeyHandler = (event: KeyboardEvent) => void;
export type KeyHandlerOptions = { priority?: number };

type Registration = { id: number; handler: KeyHandler; priority: number; isPriorityAction: boolean };

const DEFAULT_PRIORITY = 0;

/** Counts for all actions together: the newest handler can be told among several of them. */
let lastId = 0;

/** Positive when `a` runs and `b` doesn't. */
const compare = (a: Registration, b: Registration) => a.priority - b.priority || a.id - b.id;

/** Of several handlers exactly one runs: the newest among those of the highest priority. */
export function findWinner(orchestrators: readonly ActionOrchestrator[]): Registration | undefined {
  return orchestrators
    .flatMap(({ registrations }) => registrations)
    .reduce<Registration | undefined>((best, next) => (best && compare(best, next) > 0 ? best : next), undefined);
}

/** The handlers that wait for one action of the keyboard. */
export class ActionOrchestrator {
  registrations: readonly Registration[] = [];

  /** Returns the removal of this one registration. */
  setNextAction(handler: KeyHandler, { priority = DEFAULT_PRIORITY }: KeyHandlerOptions = {}): () => void {
    return this.add({ handler, priority, isPriorityAction: false });
  }

  /** Puts the handler over those that are there now, whatever their priority. */
  setNextPriorityAction(handler: KeyHandler): () => void {
    return this.add({ handler, priority: this.getMaxPriority() ?? DEFAULT_PRIORITY, isPriorityAction: true });
  }

  /** Takes back the newest registration of this handler. */
  unsetNextAction(handler: KeyHandler, { priority }: KeyHandlerOptions = {}): void {
    this.removeNewest(
      (registration) =>
        registration.handler === handler && (priority === undefined || registration.priority === priority),
    );
  }

  unsetNextPriorityAction(handler: KeyHandler): void {
    this.removeNewest((registration) => registration.handler === handler && registration.isPriorityAction);
  }

  getMaxPriority(): number | undefined {
    return findWinner([this])?.priority;
  }

  getMinPriority(): number | undefined {
    return this.registrations.length > 0 ? Math.min(...this.registrations.map(({ priority }) => priority)) : undefined;
  }

  clear(): void {
    this.registrations = [];
  }

  private add(registration: Omit<Registration, 'id'>): () => void {
    lastId += 1;
    const added = { ...registration, id: lastId };
    this.registrations = [...this.registrations, added];
    return () => this.remove(added);
  }

  private removeNewest(isWanted: (registration: Registration) => boolean): void {
    this.remove(this.registrations.findLast(isWanted));
  }

  private remove(registration: Registration | undefined): void {
    this.registrations = this.registrations.filter((kept) => kept !== registration);
  }
}
