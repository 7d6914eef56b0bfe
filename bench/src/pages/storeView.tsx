/*
 * Times how long a change of a model takes to reach the document, on two ways that render the same
 * markup. One component observes its model directly, the other reads a second model through a
 * store's public getters and a presenter. Both are mounted as the script loads, and each round
 * then changes first the plain model and then the store's, one change at a time.
 */
import { PropsViewBuilder, resolveSetter, Store, usePropsView, type StorePublicApi } from '@pelora/framework';
import { observer } from 'mobx-react-lite';
import { types, type Instance } from 'mobx-state-tree';
import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';

const Call = types
  .model({ seconds: 0, title: 'call', isMuted: false })
  .actions((self) => ({ setSeconds: resolveSetter(self)('seconds') }));

const PlainView = observer(function PlainView({ call }: { call: Instance<typeof Call> }) {
  return (
    <p title={call.title}>
      {call.seconds} {call.isMuted ? 'muted' : 'on air'}
    </p>
  );
});

type CallState = { getTitle(): string; getSeconds(): number; hasMuted(): boolean };

class CallPresenter extends PropsViewBuilder<StorePublicApi<CallState>> {
  createPropsView() {
    // The getters are handed on uncalled. They are called in the component's render, where the
    // observer can track what they read.
    const { getTitle, getSeconds, hasMuted } = this.store.state;
    return { getTitle, getSeconds, hasMuted };
  }
}

const StoreView = observer(function StoreView({ store }: { store: StorePublicApi<CallState> }) {
  const { getTitle, getSeconds, hasMuted } = usePropsView(CallPresenter, { store });
  return (
    <p title={getTitle()}>
      {getSeconds()} {hasMuted() ? 'muted' : 'on air'}
    </p>
  );
});

function show(view: ReactNode): HTMLElement {
  const container = document.body.appendChild(document.createElement('div'));
  // A root's render is only scheduled otherwise. Flushing puts the paragraph into the container
  // before it is returned.
  flushSync(() => createRoot(container).render(view));
  return container;
}

const plainCall = Call.create({});
const plainView = show(<PlainView call={plainCall} />);

const storeCall = Call.create({});
const { state, executableActions, destroy } = new Store(() => storeCall, {
  executableActionFactories: {},
  reactions: [],
  // Each getter reads the model when it is called. Copying the values here would freeze them at
  // their first state.
  instanceToPublicAPI: (call): CallState => ({
    getTitle: () => call.title,
    getSeconds: () => call.seconds,
    hasMuted: () => call.isMuted,
  }),
}).getPublicAPI();
const storeView = show(<StoreView store={{ state, executableActions, destroy }} />);

/** Microseconds from a change to the changed document. */
function timeChanges(call: Instance<typeof Call>, view: HTMLElement, changes: number): number {
  const start = performance.now();
  // Flushing after each change keeps React from folding several changes into one render, so the
  // document is updated as often as the model.
  for (let change = 1; change <= changes; change += 1) flushSync(() => call.setSeconds(call.seconds + 1));
  const time = performance.now() - start;
  // The space matters: without it a view stuck at "50 on air" would pass for 5 seconds. The
  // seconds are never reset, so they grow from round to round.
  if (!view.textContent.startsWith(`${call.seconds} `)) throw new Error('The view did not follow');
  // The clock gives milliseconds: 2,000 changes in 100 ms make 50 microseconds each.
  return (time * 1000) / changes;
}

Object.assign(globalThis, {
  timeRound: (changes: number) => ({
    plain: timeChanges(plainCall, plainView, changes),
    store: timeChanges(storeCall, storeView, changes),
  }),
});
