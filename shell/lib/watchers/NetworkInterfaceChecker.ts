/*
 * Polls the computer's external addresses and its online state, and passes on only what differs
 * from the last known state. `subscribe` takes a first snapshot as the starting point for two
 * filters, one for each kind of news, and then lets the interval requester feed them. The current
 * subscriber is kept in a field, by which a subscription still waiting for its first snapshot can
 * tell that it has ended.
 */
import { networkInterfaces, type NetworkInterfaceInfo } from 'node:os';
import { isDeepStrictEqual } from 'node:util';

import { createIntervalRequester } from '@pelora/timeout-requester';
import { createSkipDuplicatedCalls } from '@pelora/utils';

const REQUEST_INTERVAL = 3000;

type InterfaceTable = NodeJS.Dict<Pick<NetworkInterfaceInfo, 'mac' | 'family' | 'address' | 'internal'>[]>;

export interface NetworkSnapshot {
  /** One id for each address by which the computer can be reached from outside. */
  interfaces: string[];
  isOnline: boolean;
}

interface Options {
  isOnline: () => boolean;
  getNetworkInterfaces?: () => InterfaceTable;
  requestInterval?: number;
}

interface Subscriber {
  onInterfacesChanged: (interfaces: string[]) => void;
  onOnlineChanged: (isOnline: boolean) => void;
  onFail: (error: unknown) => void;
}

function createNetworkInterfaceId(
  name: string,
  { mac, family, address }: Pick<NetworkInterfaceInfo, 'mac' | 'family' | 'address'>,
): string {
  // Every part counts as identity: the same card with another address gets another id, and so is
  // reported as a change.
  return `${name}-${mac}-${family}-${address}`;
}

/** Tells when the computer's network addresses or its being online change. */
export class NetworkInterfaceChecker {
  readonly #requester;
  #subscriber: Subscriber | undefined;

  constructor(private readonly options: Options) {
    this.#requester = createIntervalRequester({
      request: () => this.takeSnapshot(),
      requestInterval: options.requestInterval ?? REQUEST_INTERVAL,
      isDontStopOnFail: true,
    });
  }

  async takeSnapshot(): Promise<NetworkSnapshot> {
    const { isOnline, getNetworkInterfaces = networkInterfaces } = this.options;
    // Internal addresses such as loopback are dropped, so a computer with no others yields an
    // empty list.
    const interfaces = Object.entries(getNetworkInterfaces()).flatMap(([name, addresses = []]) =>
      addresses.filter(({ internal }) => !internal).map((address) => createNetworkInterfaceId(name, address)),
    );
    return { interfaces, isOnline: isOnline() };
  }

  /** What is there now is no news; if it can't be read, the first state that can be is. */
  async subscribe(subscriber: Subscriber): Promise<void> {
    this.unsubscribe();
    this.#subscriber = subscriber;
    // Each snapshot builds a new array, so the comparison must be by content; with `===` every
    // look would seem a change. The order of the ids counts too.
    const interfacesFilter = createSkipDuplicatedCalls<string[], void>(
      subscriber.onInterfacesChanged,
      isDeepStrictEqual,
    );
    const onlineFilter = createSkipDuplicatedCalls<boolean, void>(
      subscriber.onOnlineChanged,
      (last, next) => last === next,
    );
    try {
      const { interfaces, isOnline } = await this.takeSnapshot();
      interfacesFilter.updateParams(interfaces);
      onlineFilter.updateParams(isOnline);
    } catch (error) {
      // The filters are left without a starting point, and the polling below begins all the same.
      subscriber.onFail(error);
    }
    if (this.#subscriber !== subscriber) return; // ended meanwhile
    this.#requester.start(undefined, {
      onSuccessRequest: ({ interfaces, isOnline }) => {
        interfacesFilter.skipDuplicatedCalls(interfaces);
        onlineFilter.skipDuplicatedCalls(isOnline);
      },
      onFailRequest: subscriber.onFail,
    });
  }

  unsubscribe(): void {
    // Stopping the requester is not enough while `subscribe` awaits its first snapshot, since it
    // would start the requester afterwards; the cleared field prevents that.
    this.#subscriber = undefined;
    this.#requester.stop();
  }
}
