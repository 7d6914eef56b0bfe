/*
 * Plays a race against the real store with hand-made adapters: the moderator's answer arrives
 * while the request to speak is still waiting for its own. The test keeps the store's listeners
 * and the open request in its hands, so it can settle them in the wrong order.
 */
import { createAbortedError, hasAborted } from '@pelora/fetch-json';
import { createDeferred } from '@pelora/framework';
import { noop } from '@pelora/utils';
import { when } from 'mobx';
import { expect, onTestFinished, test } from 'vitest';

import type { RequestWordAdapters } from './context';
import { createRequestWordStore } from './RequestWordStore';
import type { RequestWordState } from './RequestWordModel';

test.each(['accepted', 'rejected'])(
  'the hand stays down when "%s" overtakes the answer to the request',
  async (word) => {
    const asking = createDeferred<RequestWordState>();
    const answers: Record<string, (room: string) => void> = {};
    // Stores the handler under its name, so that the test can later act as the server and call it.
    const listenFor = (name: string) => (handler: (room: string) => void) => {
      answers[name] = handler;
      return noop;
    };
    const serverApi = {
      getData: () => ({ promise: Promise.resolve({ state: { isActive: false } }), abort: noop }),
      // Aborting rejects the promise, and a settled promise ignores the `resolve` that follows.
      startRequestWord: () => ({ promise: asking.promise, abort: () => asking.reject(createAbortedError()) }),
      onAcceptedRequestWord: listenFor('accepted'),
      onRejectedRequestWord: listenFor('rejected'),
      hasAbortedError: hasAborted,
      sendRequestWordEmotion: noop,
      deleteRequestWordEmotion: noop,
    };
    const coreApi = new Proxy(
      { actionsOrchestrator: { setKeyAltRUpNextAction: () => noop } },
      {
        // Any other method of the core API becomes a `noop`, so the reactions can call what they
        // like.
        get: (target, name) => Reflect.get(target, name) ?? noop,
      },
    );
    const store = createRequestWordStore({ serverApi, coreApi } as unknown as RequestWordAdapters);
    onTestFinished(() => store.destroy());
    // The listeners are registered once the first sync is done. Before that `answers` is empty,
    // and the optional call below would silently do nothing.
    await when(() => !store.state.hasNotSynced() && !store.state.hasSyncInProgress());

    store.executableActions.startRequestWord.execute();
    // The order is the point of the test: first the moderator's word, then the active state that
    // must not raise the hand.
    answers[word]?.('3001');
    asking.resolve({ isActive: true, countDownMs: 120_000 });
    await when(() => !store.state.hasActionInProgress());
    expect(store.state.hasActive()).toBe(false);
  },
);
