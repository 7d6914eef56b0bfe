import { observable, runInAction } from 'mobx';

/** What the kernel asks about calls. */
export interface ConnectionStateQueries {
  hasIncomingAvailable(): boolean;
  hasCallInProgress(): boolean;
  hasActiveCall(): boolean;
  hasActiveStream(): boolean;
}

/** The kernel starts before there are calls: until the main module hands its queries over, every answer is no. */
export class ConnectionStateBox {
  private readonly queries = observable.box<ConnectionStateQueries | undefined>(undefined, { deep: false });

  set = (queries: ConnectionStateQueries): void => runInAction(() => this.queries.set(queries));

  /** Observable. */
  ask = (name: keyof ConnectionStateQueries) => (): boolean => this.queries.get()?.[name]() ?? false;
}
