// oxlint-disable unicorn/no-array-fill-with-reference-type -- "fill" is an action of the models here
import { types, type IAnyModelType } from 'mobx-state-tree';
import { expect, test } from 'vitest';

import { createPaginatedDataModel, createSyncedDataModel } from './dataModels';
import {
  AutoSyncStatusModel,
  FormSyncStatusModel,
  PaginationSyncStatusModel,
  RepeatedSyncStatusModel,
  SyncStatusModel,
} from './statusModels';

/**
 * The keys are what the first column of the table below names.
 */
const models: Record<string, IAnyModelType> = {
  plain: SyncStatusModel,
  repeated: RepeatedSyncStatusModel,
  pagination: PaginationSyncStatusModel,
  form: FormSyncStatusModel,
  auto: AutoSyncStatusModel,
};
/**
 * Takes the places 0 and 1, so the setter that follows it in a row is number 2. In the pagination
 * row `setLoadMoreError` is thus number 3 and leaves 'E3'.
 */
const load = 'setSyncInProgress setSynced';

// Each setter called in turn; the error setters pass "E" and the place of the call along.
test.each<[string, string, string, unknown?]>([
  ['plain', `${load} setSyncInProgress`, 'SYNCED'],
  ['plain', 'setSyncInProgress setSyncRetry setSyncRetry setSynced', 'SYNCED'],
  ['plain', 'setSyncInProgress setSyncError setSyncInProgress', 'SYNC_ERROR', 'E1'],
  ['plain', 'setSyncInProgress setSyncError setNotSynced setSyncInProgress', 'SYNC_IN_PROGRESS'],
  ['repeated', `${load} setNotSynced`, 'SYNCED'],
  ['repeated', 'setSyncInProgress setSyncError setSyncInProgress', 'SYNC_IN_PROGRESS'],
  ['repeated', 'setSyncInProgress setSyncRepeated setSyncError', 'SYNC_ERROR', 'E2'],
  ['pagination', 'setSyncInProgress setLoadMoreInProgress', 'SYNC_IN_PROGRESS'],
  ['pagination', `${load} setLoadMoreInProgress setLoadMoreError setLoadMoreInProgress setLoadedMore`, 'SYNCED', 'E3'],
  ['form', `${load} setNotSaved setNotValid setSaveInProgress`, 'NOT_VALID'],
  ['form', `${load} setNotSaved setSaveInProgress setSaveError setSaveInProgress setSaved`, 'SYNCED', 'E4'],
  ['form', 'setSyncInProgress setSyncError setSyncInProgress', 'SYNC_ERROR', 'E1'],
  ['auto', `${load} setNotSaved setSaveInProgress setSaveError cancelChanges`, 'SYNCED', 'E4'],
  ['auto', 'setSyncInProgress setSyncRetry setSyncError setSynced setSyncInProgress', 'SYNC_ERROR', 'E2'],
])('%s: %s ends in %s', (name, setters, status, error) => {
  // The setters are picked by name at run time, so the cast gives them one common signature.
  const model = models[name]!.create({}) as Record<string, (error: string) => void> & {
    state: { value: string };
    error: unknown;
  };
  // Plain setters get the text too, and it travels in their event, but just the transitions with
  // `storeError` keep it. That is why 'E1' survives a later `setSyncInProgress` that the machine
  // drops.
  for (const [index, setter] of setters.split(' ').entries()) model[setter]!(`E${index}`);
  // Rows without a fourth column expect no error: either none was stored or, as after
  // `setNotSynced`, it was cleared.
  expect([model.state.value, model.error]).toEqual([status, error]);
});

test('a form that failed to load counts as ready, settings that save themselves do not', () => {
  const states = [FormSyncStatusModel, AutoSyncStatusModel].map((model) => {
    const status = model.create({});
    status.setSyncInProgress();
    status.setSyncError();
    // The error setter was called without an argument, so `error` stays undefined although the
    // status is SYNC_ERROR; the status tells of the failure, not the error.
    return [status.isSyncReady, status.error];
  });
  expect(states).toEqual([
    [true, undefined],
    [false, undefined],
  ]);
});

/**
 * Serves both factories, as it has `fill` and `reset` and can be created from an empty snapshot.
 * `fill` appends, so pages add up.
 */
const Names = types.model({ list: types.array(types.string) }).actions((self) => ({
  fill(names: string[]) {
    self.list.push(...names);
  },
  reset() {
    self.list.clear();
  },
}));

test('data that arrives makes a loading model synced, and only a loading one', () => {
  const Parent = types.model({ names: types.optional(createSyncedDataModel(Names), {}) });
  const { names } = Parent.create({});
  // NOT_SYNCED isn't loading, so the status stays, yet the name is kept and turns up in the final
  // list.
  names.fill(['pushed early']);
  expect(names.isNotSynced).toBe(true);
  names.setSyncInProgress();
  names.setSyncRetry();
  // Called on the inner model, not through `names.fill`: the subscriber listens on the outer model
  // and hears actions of its subtree as well.
  names.data.fill(['loaded']);
  expect([names.isSynced, [...names.data.list]]).toEqual([true, ['pushed early', 'loaded']]);
});

test('a paginated list offers more while the server has more, and a reset keeps the search text', () => {
  const list = createPaginatedDataModel(Names).create({});
  list.setSearchQuery(' an ');
  list.setSyncInProgress();
  list.fill(['Ann'], true, list.trimmedSearchQuery);
  // Needed by hand: the paginated model has no subscriber that would turn a fill into SYNCED.
  list.setSynced();
  expect([list.isLoadMoreAvailable, list.isAppliedSearch, list.appliedSearch]).toEqual([true, true, 'an']);
  list.setLoadMoreInProgress();
  expect([list.isLoadMoreAvailable, list.isLoading, list.isInitialLoading]).toEqual([false, true, false]);
  // Comes in the middle of loading a page, which shows that a reset doesn't wait for the page to
  // end.
  list.reset();
  expect([list.isNotSynced, list.isNextPageAvailable, list.searchQuery, list.data.list.length]).toEqual([
    true,
    false,
    ' an ',
    0,
  ]);
});
