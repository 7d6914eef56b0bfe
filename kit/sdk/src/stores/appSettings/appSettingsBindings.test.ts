/*
 * Checks how page modules join and leave the settings store, using a real store and a life object
 * that plays the running application. The watermark is the probe: rename changes the observed name
 * and returns what the store shows, so an unchanged value proves that no binding is listening.
 */
import { observable, runInAction } from 'mobx';
import { expect, test } from 'vitest';

import type { AppSettingsModulePorts } from '../../application/facade/ports';
import { AppMode } from '../../preferences/appSettings';
import { createAppSettingsBindings } from './createAppSettingsBindings';
import { createAppSettingsStore } from './createAppSettingsStore';

/**
 * The functions read life at each call, so a test can change the conditions after the bindings
 * exist.
 */
function setUp() {
  const store = createAppSettingsStore({ initialState: { mode: AppMode.WORKSPACE } });
  const life = { isAlive: true, hasWatermark: false };
  const bindings = createAppSettingsBindings({
    getStore: () => store,
    isRunning: () => life.isAlive,
    canAttach: () => life.isAlive,
    hasConflict: ({ watermark }) => life.hasWatermark && watermark !== undefined,
  });
  const name = observable.box('Ann');
  const rename = (next: string) => {
    runInAction(() => name.set(next));
    return store.state.watermarkVideo;
  };
  const ports: AppSettingsModulePorts = {
    watermark: { isEnabled: () => true, getParticipantName: () => name.get() },
  };
  return { ...store, bindings, life, ports, rename };
}

test('a module follows the pauses of the application, until it leaves', () => {
  const { bindings, ports, rename } = setUp();
  const disconnect = bindings.connect(ports);
  expect(rename('Bo')).toBe('bo');
  expect(() => bindings.connect(ports)).toThrow('AppSettings binding slot is occupied');
  // A slot belongs to the ports object itself, so a copy with the same contents gets its own and
  // leaves it at once.
  bindings.connect({ ...ports })();

  bindings.pause();
  expect(rename('Cy')).toBe('bo');
  expect(() => bindings.connect({})).toThrow('Application SDK is not running');
  bindings.resume();
  expect(rename('Di')).toBe('di');
  disconnect();
  // A second call must do nothing. The last watermark, 'di', stays after leaving.
  disconnect();
  expect(rename('Ed')).toBe('di');
  bindings.connect(ports);
  bindings.stop();
  // Stopping is final: resuming afterwards attaches nothing.
  bindings.resume();
  expect(rename('Flo')).toBe('di');
});

test('a refused module leaves nothing behind, and may try again', () => {
  const { bindings, ports, rename, life } = setUp();
  life.hasWatermark = true;
  expect(() => bindings.connect(ports)).toThrow('AppSettings binding conflicts with the startup connection');
  life.hasWatermark = false;
  const failure = new Error('no call');
  const broken = {
    ...ports,
    onlineMode: {
      hasAvailable: () => {
        throw failure;
      },
    },
  };
  // The watermark is connected along with the failing port, so the undefined after 'Bo' shows that
  // the rollback removed it too.
  expect(() => bindings.connect(broken)).toThrow(failure);
  const ending = {
    ...ports,
    onlineMode: {
      hasAvailable: () => {
        bindings.stop();
        return false;
      },
    },
  };
  expect(rename('Bo')).toBeUndefined();
  bindings.connect(ports)();
  // The application stops while the ports are being asked, so connecting must fail although no
  // port threw.
  expect(() => bindings.connect(ending)).toThrow('AppSettings binding setup canceled');
  expect(rename('Cy')).toBeUndefined();
});
