/*
 * Tests the two hooks through small components that draw nothing. The first test rerenders with
 * different options and compares the whole sequence of reported targets; the second arranges for a
 * window to arrive after `autoClose` has been switched on.
 */
import { mount } from '@pelora/clients-ui/testing';
import { createDeferred } from '@pelora/framework';
import { useEffect } from 'react';
import { expect, test, vi } from 'vitest';

import { useActivatePip } from './useActivatePip';
import { type AutoPictureInPictureTargetOptions, useAutoPictureInPictureTarget } from './useAutoPictureInPictureTarget';

const PEOPLE = { testId: 'people', streamId: 'main' };
const SHARED = { testId: 'shared', streamId: 'content' };

test('the automatic target is what is shared, else the people, and nothing once the view has gone', () => {
  const setTarget = vi.fn();
  function View(options: Partial<AutoPictureInPictureTargetOptions>) {
    useAutoPictureInPictureTarget({
      setAutoPictureInPictureTarget: setTarget,
      isEnabledPip: true,
      mainStream: { id: 'main' },
      testIds: { remoteMediaStream: 'people', remoteContentMediaStream: 'shared' },
      ...options,
    });
    return null;
  }
  const contentedStream = { id: 'content' };
  const { update } = mount(<View />);
  update(<View contentedStream={contentedStream} isHiddenContentedStream />);
  update(<View contentedStream={contentedStream} isAudioCall />);
  update(<View isAudioCall />);
  update(<View />);
  update(<View isEnabledPip={false} />);
  update(<View />);
  update(null);
  // Eight renders give seven calls: the hidden shared stream leaves the target at PEOPLE, so the
  // effect doesn't run again. The audio call without shared content and the disabled option each
  // give undefined, and so does the final unmount.
  expect(setTarget.mock.calls.flat()).toEqual([PEOPLE, SHARED, undefined, PEOPLE, undefined, PEOPLE, undefined]);
});

test('a window that opens after it should have been closed is closed', async () => {
  const closed = createDeferred();
  const close = vi.fn(async () => closed.resolve());
  // Created once outside the component, so `activate` keeps its identity and the effect below
  // requests only one window.
  const request = () => Promise.resolve({ close, removeListenerClose() {} });
  function View({ autoClose }: { autoClose: boolean }) {
    const activate = useActivatePip(autoClose, request);
    useEffect(() => void activate(document.createElement('video'), () => {}), [activate]);
    return null;
  }
  // The update follows synchronously, before the promise of the request can deliver its window.
  // The hook must therefore close on the arrival of the window, not just on the change of
  // `autoClose`.
  mount(<View autoClose={false} />).update(<View autoClose />);
  await closed.promise;
  expect(close).toHaveBeenCalledOnce();
});
