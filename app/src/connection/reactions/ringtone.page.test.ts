import { observable, runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';

import { createRig, pass } from '../testing/createRig';

test('an incoming call rings on the chosen output device, and goes on ringing on the next one', async () => {
  const ringing = new Set<{ sinkId: string }>();
  class Speaker extends EventTarget {
    sinkId = '';
    setSinkId = async (sinkId: string) => void (this.sinkId = sinkId);
    load = () => this.dispatchEvent(new Event('canplaythrough'));
    play = async () => void ringing.add(this);
    pause = () => ringing.delete(this);
    removeAttribute() {}
  }
  vi.stubGlobal('Audio', Speaker);
  const values = observable({ device: 'desk', isRinging: false });
  const ringtone = {
    url: 'ring.mp3',
    getAudioOutputDeviceId: () => values.device,
    hasPlayRingtoneOnIncomingCall: () => true,
    hasActiveIncomingDialog: () => values.isRinging,
  };
  createRig({ ports: () => ({ mediaPlatform: { ringtone } }) });
  const after = async (change: Partial<typeof values>) => {
    runInAction(() => Object.assign(values, change));
    await pass();
    return [...ringing].map(({ sinkId }) => sinkId);
  };
  expect(await after({})).toEqual([]);
  expect(await after({ isRinging: true })).toEqual(['desk']);
  expect(await after({ device: 'headset' })).toEqual(['headset']);
  expect(await after({ isRinging: false })).toEqual([]);
});
