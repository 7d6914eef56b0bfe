import { Emitter } from './Emitter';
import type { ServiceChannelConnection } from './ServiceChannelConnection';

/** Holds the listeners of a connection id, so that they can be there before the connection is. */
export class ListenerRegistry extends Emitter {
  #removers: (() => void)[] = [];

  attach(connection: ServiceChannelConnection): void {
    this.detach();
    this.#removers = this.eventNames.map((name) => connection.on(name, (payload) => this.emit(name, payload)));
  }

  detach(): void {
    for (const remove of this.#removers.splice(0)) remove();
  }

  dispose(): void {
    this.detach();
    this.removeAllHandlers();
  }
}
