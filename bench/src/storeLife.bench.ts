// Creating and destroying a store with ten actions and five reactions, against its bare model.
import { reactOnTrue, resolveSetter, Store, StoreReaction, SyncExecutableAction } from '@pelora/framework';
import { destroy, types, type Instance } from 'mobx-state-tree';

import { median, type Result } from './kit/result';

const ROUNDS = 40;
const LIVES_PER_ROUND = 300;

/**
 * Every property has a default, so a model can be created from an empty snapshot.
 */
const Settings = types
  .model({
    title: '',
    language: 'en',
    theme: 'dark',
    server: '',
    volume: 50,
    width: 1280,
    height: 720,
    isMuted: false,
    isHidden: false,
    isFullScreen: false,
  })
  .actions((self) => ({
    setTitle: resolveSetter(self)('title'),
    setLanguage: resolveSetter(self)('language'),
    setTheme: resolveSetter(self)('theme'),
    setServer: resolveSetter(self)('server'),
    setVolume: resolveSetter(self)('volume'),
    setWidth: resolveSetter(self)('width'),
    setHeight: resolveSetter(self)('height'),
    setIsMuted: resolveSetter(self)('isMuted'),
    setIsHidden: resolveSetter(self)('isHidden'),
    setIsFullScreen: resolveSetter(self)('isFullScreen'),
  }));
type Context = { instance: Instance<typeof Settings> };

/**
 * Nothing in this benchmark executes the action. It is here for what its creation and its end
 * cost.
 */
class MuteAction extends SyncExecutableAction<Context, boolean> {
  protected run(isMuted: boolean) {
    this.instance.setIsMuted(isMuted);
  }
}

/**
 * The volume starts at 50 and nothing changes it, so the condition stays false and the model is
 * never muted. What counts is setting the reaction up and taking it down.
 */
class LoudReaction extends StoreReaction<Context> {
  protected run() {
    return reactOnTrue(
      () => this.instance.volume > 90,
      () => this.instance.setIsMuted(true),
    );
  }
}

/**
 * One factory serves all ten names, and each call to it makes an action of its own.
 */
const createAction = (context: Context) => new MuteAction(context);
const createReaction = (context: Context) => new LoudReaction(context);

/**
 * One whole life of a store, ended through its public API. It starts from the same empty snapshot
 * as the bare model, so the difference between the two is what the store adds.
 */
function liveAsStore() {
  new Store(() => Settings.create({}), {
    executableActionFactories: {
      first: createAction,
      second: createAction,
      third: createAction,
      fourth: createAction,
      fifth: createAction,
      sixth: createAction,
      seventh: createAction,
      eighth: createAction,
      ninth: createAction,
      tenth: createAction,
    },
    reactions: [createReaction, createReaction, createReaction, createReaction, createReaction],
    instanceToPublicAPI: (instance) => ({ getTitle: () => instance.title }),
  })
    .getPublicAPI()
    .destroy();
}

function liveAsModel() {
  destroy(Settings.create({}));
}

/**
 * Gives milliseconds for one life, which the results turn into microseconds: 300 lives in 30 ms
 * are 0.1 ms, shown as 100.
 */
function time(live: () => void): number {
  const start = performance.now();
  for (let life = 0; life < LIVES_PER_ROUND; life += 1) live();
  return (performance.now() - start) / LIVES_PER_ROUND;
}

// The first round lets the engine compile.
export async function run(): Promise<Result[]> {
  // 41 rounds less the first leave 40, each timing the model and then the store.
  const rounds = Array.from({ length: ROUNDS + 1 }, () => ({
    model: time(liveAsModel),
    store: time(liveAsStore),
  })).slice(1);
  // The last figure is the median of the rounds' ratios, not the ratio of the medians. Models of
  // 1, 2 and 4 with stores of 2, 6 and 8 have the ratios 2, 3 and 2, so the median is 2, while the
  // medians 6 and 2 would give 3.
  return [
    { label: 'bare model', value: median(rounds.map(({ model }) => model * 1000)), unit: 'µs' },
    { label: 'store', value: median(rounds.map(({ store }) => store * 1000)), unit: 'µs' },
    {
      label: 'store / bare model',
      value: median(rounds.map(({ model, store }) => store / model)),
      unit: 'x',
      target: 3,
    },
  ];
}
