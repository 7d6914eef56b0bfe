/*
 * Checks the life of a store: the order in which its parts start and end, what happens when
 * building it fails, and what late work meets after its end. The first two tests share a logged
 * store whose reactions also execute an action, which shows when actions are usable. The later
 * ones build small stores of their own and watch console warnings for calls on a dead model.
 */
import { autorun } from 'mobx';
import { getSnapshot, isAlive, types, type Instance } from 'mobx-state-tree';
import { expect, test, vi } from 'vitest';

import { SyncExecutableAction } from '../actions/SyncExecutableAction';
import { StoreReaction } from '../reactions/StoreReaction';
import { Store } from './Store';

const CounterModel = types.model({ count: 0 }).actions((self) => ({
  add(step: number) {
    self.count += step;
  },
}));
type CounterContext = { instance: Instance<typeof CounterModel> };

class AddAction extends SyncExecutableAction<CounterContext, number> {
  protected run(step: number) {
    this.instance.add(step);
  }
}

/** A store whose parts write down what happens to them. */
function createLoggedStore(reactionStarts: (() => void)[]) {
  const log: string[] = [];
  // Kept outside the store, so that a test can look at the model even when the constructor throws
  // and returns no store.
  let model: Instance<typeof CounterModel> | undefined;
  const createStore = () =>
    new Store(() => (model = CounterModel.create({})), {
      services: {
        first: () => ({ destroy: () => log.push('first service destroyed') }),
        second: ({ services }: { services: object }) => ({
          // The names are read at the end, not when the service is made, so the list includes
          // "second" itself.
          destroy: () => log.push(`second service destroyed, knew ${Object.keys(services).join()}`),
        }),
      },
      executableActionFactories: {
        // Only `cancel` is replaced; `execute` still changes the count through `AddAction`.
        add: (context) => Object.assign(new AddAction(context), { cancel: () => log.push('add cancelled') }),
      },
      reactions: reactionStarts.map(
        (start, index) =>
          ({ executableActions }: { executableActions: { add: AddAction } }) => ({
            start() {
              // Logged before `start()` is called, so a reaction that fails to start still leaves
              // its entry.
              log.push(`reaction ${index} started`);
              start();
              executableActions.add.execute(1);
            },
            stop() {
              log.push(`reaction ${index} stopped`);
              // Throws by now, because the store marks itself destroyed before it stops reactions.
              // The error is caught for each step, so the remaining parts still go.
              executableActions.add.execute(1);
            },
          }),
      ),
      instanceToPublicAPI: (instance) => ({ getCount: () => instance.count }),
    });
  return { log, createStore, getModel: () => model! };
}

test('a store that is destroyed twice takes its parts down once, and a failing part stops nothing', () => {
  const { log, createStore, getModel } = createLoggedStore([() => {}, () => {}]);
  const api = createStore().getPublicAPI();
  // Two reactions each add 1 to a count of 0.
  expect(api.state.getCount()).toBe(2); // reactions may act while the store is being made

  // Drops the entries from the start, leaving only the clean-up to compare.
  log.length = 0;
  api.destroy(); // the reactions execute an action as they stop, which fails by then
  api.destroy();
  expect(log).toEqual([
    'reaction 1 stopped',
    'reaction 0 stopped',
    'add cancelled',
    'second service destroyed, knew first,second',
    'first service destroyed',
  ]);
  expect(isAlive(getModel())).toBe(false);
  expect(() => api.executableActions.add.execute(1)).toThrow('Store is destroyed');
  expect(() => api.executableActions.add.canExecute(1)).toThrow('Store is destroyed');
});

test('a reaction that fails to start takes down what stands, and its error reaches the caller', () => {
  const failure = new Error('no start');
  const { log, createStore, getModel } = createLoggedStore([
    () => {},
    () => {
      throw failure;
    },
    () => {},
  ]);
  expect(createStore).toThrow(failure);
  // Reaction 1 is stopped although its start failed, because the store records a reaction before
  // starting it. Reaction 2 is never made, so it has no entry.
  expect(log).toEqual([
    'reaction 0 started',
    'reaction 1 started',
    'reaction 1 stopped',
    'reaction 0 stopped',
    'add cancelled',
    'second service destroyed, knew first,second',
    'first service destroyed',
  ]);
  expect(isAlive(getModel())).toBe(false);
});

test('a store whose public state fails to build destroys itself', () => {
  const model = CounterModel.create({});
  const store = new Store(() => model, {
    executableActionFactories: {},
    reactions: [],
    instanceToPublicAPI: () => {
      throw new Error('no state');
    },
  });
  // The constructor succeeds here; the public state is built only on this call, and its failure
  // ends the store all the same.
  expect(() => store.getPublicAPI()).toThrow('no state');
  expect(isAlive(model)).toBe(false);
});

test('work that ends after the store warns and changes nothing', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  let instance!: Instance<typeof CounterModel>;
  const api = new Store(() => CounterModel.create({ count: 1 }), {
    executableActionFactories: {},
    reactions: [
      (context) => {
        // Takes the guarded instance out of the store, as a part with unfinished work would hold
        // it. The plain model from `create` would not have the guard.
        ({ instance } = context);
        return { start() {}, stop() {} };
      },
    ],
    instanceToPublicAPI: () => ({}),
  }).getPublicAPI();
  const reads: number[] = [];
  // Reads once at once, which gives the first 1; any later wake-up would add another entry.
  const stopReading = autorun(() => void reads.push(instance.count));
  expect(getSnapshot(instance)).toEqual({ count: 1 }); // the tree library takes the guarded instance for the real one

  api.destroy();
  expect(reads).toEqual([1]); // the end of the model wakes nobody
  expect(isAlive(instance)).toBe(false);
  expect(warn).not.toHaveBeenCalled();

  // A late call returns undefined instead of throwing, and so does a late read of a property.
  expect(instance.add(1)).toBeUndefined();
  expect(instance.count).toBeUndefined();
  expect(warn.mock.calls).toEqual([
    ['Method "add" skipped: model is destroyed'],
    ['Method "count" skipped: model is destroyed'],
  ]);
  stopReading();
  warn.mockRestore();
});

test('a part that works on a model inside the store is as safe when its work ends late', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  let finishLate = () => {};
  class LateReaction extends StoreReaction<CounterContext> {
    protected run() {
      // Set while the store is being made, as reactions start in its constructor, and called only
      // after `destroy`.
      finishLate = () => this.instance.add(1);
      return () => {};
    }
  }
  const Parent = types.model({ counter: types.optional(CounterModel, {}) });
  // The reaction gets a child node, so this shows that protection is not limited to the root
  // model.
  new Store(() => Parent.create({}), {
    executableActionFactories: {},
    reactions: [({ instance }) => new LateReaction({ instance: instance.counter })],
    instanceToPublicAPI: () => ({}),
  }).destroy();
  finishLate();
  expect(warn.mock.calls).toEqual([['Method "add" skipped: model is destroyed']]);
  warn.mockRestore();
});
