/*
 * Checks a call whose kind changes between the dialling and the placing, with ports that do no
 * real work.
 */
import { noop } from '@pelora/utils';
import { observable, runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';

import type { KindOfCall } from '../contracts';
import { CallRunner, type CallRunnerPorts } from './CallRunner';

test('an account that loses its connection while its camera opens is told so, and doesn’t call as a guest', async () => {
  const hasCamera = observable.box(false);
  const kind = { isPossibleCall: true, kind: 'authorizedUser' } as KindOfCall & { kind: string };
  const show = vi.fn();
  const getCoordinator = vi.fn();
  const silent = { hide: noop };
  const runner = new CallRunner({
    dialed: { setDialedValue: noop },
    marks: { start: noop, stop: noop },
    signalizatorCancelGroupCall: { offerRequest: noop },
    hasCallStartInProgress: () => false,
    hasCallInProgress: () => false,
    hasVideoTrack: () => hasCamera.get(),
    // Hands out a copy, so the kind kept at the dialling stays `authorizedUser` when the shared
    // object changes below.
    getKindOfCall: () => ({ ...kind }),
    getCoordinator,
    callErrors: { hideAll: noop, callIsNotAvailable: { show } },
    connectionErrors: { wsConnectionFailed: silent, connectServerFailed: silent, connectServerFailedByLink: silent },
  } as unknown as CallRunnerPorts);
  // Reads the kind before its first `await`, so the next line changes what the second reading
  // gets, not the first.
  const call = runner.callToServerByNumber('3001@conf.example.org');
  kind.kind = 'urlOrIp';
  runInAction(() => hasCamera.set(true));
  await call;
  expect(show).toHaveBeenCalledOnce();
  expect(getCoordinator).not.toHaveBeenCalled();
});
