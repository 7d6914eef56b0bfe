/*
 * Runs the presenter, the store and both ports together on a real settings model, with a fake
 * question and fake server requests. A test reports settings as a poll would, chooses a layout,
 * and then compares the requests sent with the layouts shown. Because the settings model is
 * shared, a successful choice is noted in the same place that the next report overwrites.
 */
import { createDeferred } from '@pelora/framework';
import { noop } from '@pelora/utils';
import { expect, onTestFinished, test } from 'vitest';

import type { ConferenceSettingsValues } from '../../contracts';
import { ConferenceSettingsModel } from '../../store/ConferenceSettingsModel';
import { createMosaicLayoutStore } from './createMosaicLayoutStore';
import { MosaicLayoutPresenter, type OfferedLayout } from './MosaicLayoutPresenter';
import { createMosaicLayoutCoreApi, createMosaicLayoutServerApi, type LayoutSources } from './ports';

type Reported = Omit<ConferenceSettingsValues, 'number'>;

/**
 * Here '105' is the mosaic that autoEqual requests and '106' the one for autoFocus; '108' is
 * neither and shows as 'auto'.
 */
const GALLERY = { mosaic: '105' };
/**
 * The mosaic stays set beneath the mode, so ending the lecture shows autoEqual again.
 */
const LECTURE = { mosaic: '105', isLecturerMode: true };

/**
 * Runs after the promise callbacks that are already queued. It is needed because chooseLayout
 * resolves without waiting for the request it started.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve));

function start(reported: Reported, answer: (request: string) => Promise<unknown>, isAgreed = true) {
  const settings = ConferenceSettingsModel.create();
  const report = (values: Reported) => settings.set({ number: 1, ...values });
  report(reported);
  const sent: string[] = [];
  const send = (request: string) => {
    // Recorded before the answer, so refused requests are listed as well.
    sent.push(request);
    return { promise: answer(request), abort: noop };
  };
  const show = async () => isAgreed || Promise.reject(new Error('action canceled'));
  const sources = {
    notificator: { confirms: { confirmChangeLayout: { show } } },
    serverApi: {
      requestChangeConferenceMosaic: ({ mosaic }: { mosaic: string }) => send(mosaic),
      requestEnableLecturerMode: () => send('on'),
      requestDisableLecturerMode: () => send('off'),
    },
    // Without a conference the server port would send nothing.
    getConference: () => '1',
    getConferenceSettings: () => settings,
  } as unknown as LayoutSources;
  const coreApi = createMosaicLayoutCoreApi(sources);
  const store = createMosaicLayoutStore({ coreApi, serverApi: createMosaicLayoutServerApi(sources) });
  onTestFinished(store.destroy);
  const view = new MosaicLayoutPresenter({ store, coreApi }).getPropsView();
  const choose = (layout: OfferedLayout) => view.chooseLayout(layout).then(settle);
  return { sent, report, choose, store, read: () => [view.getSelectedLayout(), view.getLoadingLayout()] };
}

// The columns are the first report, the choice, the request that the server refuses, the requests
// expected in order, and the layout shown at the end. In the last row 'off' is refused, so the
// mode returns to lecturer and '106' is never sent.
test.each<[Reported, OfferedLayout, refused: string, sent: string[], shown: string]>([
  [{ mosaic: '108' }, 'autoEqual', '', ['105'], 'autoEqual'],
  [{ mosaic: '108' }, 'autoEqual', '105', ['105'], 'auto'],
  [GALLERY, 'autoEqual', '', [], 'autoEqual'],
  [GALLERY, 'autoFocus', '', ['106'], 'autoFocus'],
  [GALLERY, 'autoFocus', '106', ['106'], 'autoEqual'],
  [GALLERY, 'lecturer', '', ['on'], 'lecturer'],
  [GALLERY, 'lecturer', 'on', ['on'], 'autoEqual'],
  [LECTURE, 'lecturer', '', ['off'], 'autoEqual'],
  [LECTURE, 'autoEqual', '', ['off', '105'], 'autoEqual'],
  [LECTURE, 'autoFocus', 'off', ['off'], 'lecturer'],
])('from %j to %s, with "%s" refused', async (reported, layout, refused, requests, shown) => {
  const { choose, sent, read } = start(reported, async (request) => request !== refused || Promise.reject(new Error()));
  await choose(layout);
  // The undefined checks that no loading state is left behind, also after a refusal.
  expect([sent, read()]).toEqual([requests, [shown, undefined]]);
});

test('a declined question sends nothing', async () => {
  const { choose, sent } = start(GALLERY, async () => {}, false);
  await choose('autoFocus');
  expect(sent).toEqual([]);
});

test('a pending change keeps the old layout, and after it the server’s reports count again', async () => {
  const answer = createDeferred();
  const { choose, report, read } = start(GALLERY, () => answer.promise);
  await choose('autoFocus');
  report({ mosaic: '108' });
  // The report of '108' came during the pending change, so it moved neither the old layout nor the
  // one that is loading.
  expect(read()).toEqual(['autoEqual', 'autoFocus']);
  answer.resolve();
  await settle();
  expect(read()).toEqual(['autoFocus', undefined]);
  report(GALLERY);
  expect(read()).toEqual(['autoEqual', undefined]);
});

test.each<OfferedLayout>(['autoFocus', 'lecturer'])(
  '%s goes when somebody undoes it before the next poll',
  async (layout) => {
    const { choose, report, read } = start(GALLERY, async () => {});
    await choose(layout);
    // The same values as before the choice. They count as a change only because the success was
    // noted in the settings in between.
    report(GALLERY);
    expect(read()).toEqual(['autoEqual', undefined]);
  },
);

test('a change that is under way goes no further once the toolbar has gone', async () => {
  const answer = createDeferred();
  const { choose, sent, store } = start(LECTURE, () => answer.promise);
  await choose('autoFocus');
  store.destroy();
  // The first step gets its answer after the store has ended; otherwise '106' would follow 'off'.
  answer.resolve();
  await settle();
  expect(sent).toEqual(['off']);
});
