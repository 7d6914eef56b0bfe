/*
 * Tests the store together with its notifier and signaller against a source made of plain
 * functions. `connectStore` connects at once, with the notification on and `COM3` chosen, while
 * the source first lists only `COM1`. The tests then change the list, the choice or the
 * connection, and use `call` to see what one whole call sends.
 */
import { observable, runInAction, when } from 'mobx';
import { expect, onTestFinished, test } from 'vitest';

import { deferred } from '@pelora/utils';

import type { SerialPort, SerialSignalSource } from '../contracts';
import { createHardwareNotificationStore } from './createHardwareNotificationStore';

const LAMP = { path: 'COM3' };

function connectStore(changes: Partial<SerialSignalSource> = {}) {
  const store = createHardwareNotificationStore({ isActiveHardwareNotification: true, selectedActivePort: LAMP });
  const isInCall = observable.box(false);
  const sent: string[] = [];
  const listeners = new Set<(ports: SerialPort[]) => void>();
  const source: SerialSignalSource = {
    getSerialPorts: async () => [{ path: 'COM1' }],
    onChangeSerialPorts: (listener) => (listeners.add(listener), () => listeners.delete(listener)),
    hasCallInProgress: () => isInCall.get(),
    sendPowerOnToSerialPort: async ({ path }) => void sent.push(`on ${path}`),
    sendPowerOffToSerialPort: async () => void sent.push('off'),
    ...changes,
  };
  onTestFinished(() => store.destroy());
  return {
    store,
    source,
    listeners,
    disconnect: store.connect(source),
    // The notifier registers its listener in the same turn in which it stores the first list, so
    // `list` works once this has fulfilled.
    listed: () => when(() => !store.state.isEmptySerialPorts),
    list: (...ports: SerialPort[]) => listeners.forEach((listener) => listener(ports)),
    /** What a whole call sends. */
    call(): string[] {
      // Each value is set in an action of its own. In a single action the reactions would see no
      // change from false to false.
      for (const value of [true, false]) runInAction(() => isInCall.set(value));
      // Empties the record, so that each `call` returns only its own signals. They are recorded
      // synchronously, hence nothing is awaited.
      return sent.splice(0);
    },
  };
}

test('the device is switched once for each call, while it is wanted and its port is there', async () => {
  const { store, listed, list, call } = connectStore();
  await listed();
  // `COM3` is chosen but not listed, so nothing is sent, and the choice itself stays.
  expect([call(), store.state.activePort, store.state.selectedActivePort]).toEqual([[], undefined, LAMP]);

  list({ path: 'COM1' }, LAMP);
  // A repeated list, even with `COM3` twice in it, must not lead to a second watch, which would
  // send each signal twice.
  list({ path: 'COM1' }, LAMP, LAMP);
  expect([call(), store.state.serialPorts]).toEqual([
    ['on COM3', 'off'],
    [{ path: 'COM1' }, LAMP],
  ]);
  store.commands.setActivePort('COM1');
  expect(call()).toEqual(['on COM1', 'off']);
  store.commands.deactivateHardwareNotification();
  expect(call()).toEqual([]);
});

test('a disconnect waits for a request under way, however that ends, and allows a new connection', async () => {
  const request = deferred();
  const { store, source, listeners, disconnect, listed, list, call } = connectStore({
    sendPowerOnToSerialPort: () => request.promise,
  });
  await listed();
  list(LAMP);
  // The replaced power-on records nothing and stays pending; only the power-off shows up.
  expect(call()).toEqual(['off']);

  const ending = disconnect();
  expect([call(), listeners.size]).toEqual([[], 0]);
  // Lets the settled promises run their handlers. The connection still counts, because the
  // power-on request is open.
  await new Promise(setImmediate);
  expect(() => store.connect(source)).toThrow('already connected');
  request.reject(new Error('The port is busy'));
  await ending;
  expect(() => store.connect(source)).not.toThrow();
});

test.each(['is refused', 'comes after the disconnect'])('a list that %s starts nothing', async (fate) => {
  const answer = deferred<SerialPort[]>();
  const { store, listeners, disconnect, call } = connectStore({ getSerialPorts: () => answer.promise });
  // The disconnect comes before the answer in both cases, and it waits for that answer, so
  // `ending` fulfils only after the list was refused or ignored.
  const ending = disconnect();
  if (fate === 'is refused') answer.reject(new Error('No serial library'));
  else answer.resolve([LAMP]);
  await ending;
  expect([store.state.serialPorts, listeners.size, call()]).toEqual([[], 0, []]);
});
