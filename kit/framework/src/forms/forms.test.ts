// oxlint-disable unicorn/no-array-fill-with-reference-type -- "fill" is an action of the models here
import { createCancelError, isCancelError, type AbortableRequest } from '@pelora/async';
import { deferred } from '@pelora/utils';
import { emailRule, requiredFieldRule } from '@pelora/validation-rules';
import { destroy, getParent, types, type Instance } from 'mobx-state-tree';
import { expect, test, vi } from 'vitest';

import { SaveFormAction, type SaveFormContext } from '../actions/SaveFormAction';
import { createOptionalFieldModel, createOptionalPlainFieldModel } from './createFieldModel';
import { createFieldsModel } from './createFieldsModel';
import { createFormModel } from './createFormModel';
import { createReferenceFieldModel } from './createReferenceFieldModel';
import { createValidatedFieldModel } from './createValidatedFieldModel';
import { withRememberedState } from './withRememberedState';

/**
 * Together the four fields cover a validated value with preparation, a plain flag, a value whose
 * rules depend on a sibling, and a list.
 */
const ProfileFields = withRememberedState(
  createFieldsModel({
    name: createValidatedFieldModel(types.string, {
      initialValue: ' ',
      // Only `setValue` runs this. A field that nothing has set yet still holds the untrimmed `'
      // '`, while filling and resetting store `''`.
      prepareSetValue: (name) => name.trim(),
      getRules: () => [requiredFieldRule],
    }),
    isNotified: createOptionalPlainFieldModel(types.boolean, { initialValue: false }),
    email: createValidatedFieldModel(types.string, {
      initialValue: '',
      // The sibling is reached through the parent, so this field works only inside a model that
      // has `isNotified`; `getParent` throws on a root node.
      getStateDependence: (field) => ({
        isNotified: getParent<{ isNotified: { value: boolean } }>(field).isNotified.value,
      }),
      // Without notifications no rule applies, so an empty address is valid. With them the
      // required rule comes first, so an empty address reports that and not a malformed e-mail.
      getRules: ({ isNotified }) => (isNotified ? [requiredFieldRule, emailRule] : []),
    }),
    tags: createOptionalFieldModel(types.array(types.string), { initialValue: [] }),
  }).views(() => ({
    // This feeds `affectedFields` only. The e-mail field is validated again because of its
    // `getStateDependence`, not because of this entry.
    get depends() {
      return { isNotified: ['email'] };
    },
  })),
);
const ProfileForm = createFormModel(ProfileFields);
const ann = { name: ' Ann ', isNotified: false, email: '', tags: ['team'] };

/**
 * The sync has to be in progress before `fill`: filling triggers `setSynced` only while the form
 * is loading.
 */
function createLoadedForm() {
  const form = ProfileForm.create({});
  form.setSyncInProgress();
  form.fill(ann);
  return form;
}

test('a form walks from loaded through edited, invalid and failed to saved', async () => {
  const form = createLoadedForm();
  const { fields } = form;
  const status = () => form.state.value;
  expect([status(), fields.rememberedState]).toEqual(['SYNCED', { ...ann, name: 'Ann' }]);

  // The e-mail value itself stays `''`; only its rules change. The edit makes the form unsaved,
  // and the validation reaction also watches `isNotSaved`, so the form ends as invalid whichever
  // of the two reactions runs first.
  fields.isNotified.setValue(true); // the e-mail address is now needed
  expect([status(), fields.email.getField().getError()]).toEqual(['NOT_VALID', 'FIELD_IS_REQUIRED']);
  expect([fields.changedState, [...fields.affectedFields]]).toEqual([{ isNotified: true }, ['email']]);
  fields.email.setValue('ann@example.org');
  expect(status()).toBe('NOT_SAVED');

  let answer = deferred();
  // Each call puts a new deferred into `answer`, so the test always settles the latest request.
  // Aborting rejects with the cancel error that `hasAbortedError` recognises.
  const setData = vi.fn((_data: (typeof fields)['currentState']): AbortableRequest<void> => {
    answer = deferred();
    return { promise: answer.promise, abort: () => answer.reject(createCancelError()) };
  });
  const coreApi = {
    hideAllNotifications: vi.fn(),
    showSuccessSavingForm: vi.fn(),
    showFailedToSaveFormError: vi.fn(),
  };
  const serverApi = { setData, hasAbortedError: isCancelError };
  const save = new SaveFormAction({ instance: form, dependencies: { serverApi, coreApi } });
  // `execute` has to come first, because it makes the request that `end` then cancels or settles.
  // The promise resolves when the action reports its end.
  const finish = (end: () => void) => new Promise<void>((onFinally) => (save.execute(undefined, { onFinally }), end()));

  // A cancelled save leaves the form in the error state too, but shows the user no failure.
  await finish(() => save.cancel());
  expect([status(), coreApi.showFailedToSaveFormError.mock.calls]).toEqual(['SAVE_ERROR', []]);
  await finish(() => answer.reject(new Error('full')));
  expect([status(), String(form.error), save.canExecute()]).toEqual(['SAVE_ERROR', 'Error: full', true]);
  await finish(() => {
    expect([status(), save.canExecute()]).toEqual(['SAVE_IN_PROGRESS', false]);
    answer.resolve();
  });
  expect([status(), fields.rememberedState?.email]).toEqual(['SYNCED', 'ann@example.org']);
  expect(setData).toHaveBeenLastCalledWith(fields.currentState);

  // Here the request fails before there is a promise to reject. The error reaches the caller, and
  // the form still must not stay in progress.
  setData.mockImplementation(() => {
    throw new Error('no address');
  });
  fields.name.setValue('Anna');
  expect(() => save.execute()).toThrow('no address');
  expect(status()).toBe('SAVE_ERROR');
});

test('a form can be saved again though the notice of its failure failed', () => {
  class SaveProfile extends SaveFormAction<SaveFormContext> {
    /**
     * Declared without a modifier, the method is public here, so the test can call it directly.
     */
    override handleErrorAction(error: unknown) {
      super.handleErrorAction(error);
    }
  }
  const coreApi = {
    hideAllNotifications() {},
    showSuccessSavingForm() {},
    showFailedToSaveFormError() {
      throw new Error('no text for this error');
    },
  };
  const form = createLoadedForm();
  const save = new SaveProfile({
    instance: form,
    dependencies: { serverApi: { hasAbortedError: isCancelError }, coreApi },
  });
  form.fields.name.setValue('Anna');
  // No request runs in this test, so the status that a running save would have is set by hand.
  form.setSaveInProgress();
  expect(() => save.handleErrorAction(new Error('full'))).toThrow('no text for this error');
  expect([form.isSaveError, save.canExecute()]).toEqual([true, true]);
});

test('a form whose values are back where they were is unchanged, lists too', () => {
  const form = createLoadedForm();
  // The list object stays the same and gets new contents. The change is seen only because the
  // remembered state holds a snapshot of the list.
  form.fields.tags.setValue(['team', 'guest']);
  expect(form.isNotSaved).toBe(true);
  form.fields.tags.setValue(['team']);
  expect(form.isSynced).toBe(true);

  // Resetting the name stores `''`, which breaks the required rule: the form can't be saved, but
  // it can go back to `'Ann'` and `['team']`.
  form.fields.tags.setValue([]);
  form.fields.name.resetValue(); // the initial value passes the same preparation
  expect([form.fields.name.value, form.canSave(), form.canReset()]).toEqual(['', false, true]);
  form.resetToRememberState();
  expect([form.isSynced, form.fields.currentState]).toEqual([true, { ...ann, name: 'Ann' }]);
});

test('an error of the server stays until the value is changed to a valid one', () => {
  const { name } = createLoadedForm().fields;
  // Setting the error leaves the value alone, so the validator doesn't run and the code stays. The
  // new value passes the rules, which clears it.
  name.setServerError('NAME_IS_TAKEN');
  expect([name.getField().getError(), name.getField().hasServerError()]).toEqual(['NAME_IS_TAKEN', true]);
  name.setValue('Anna');
  expect(name.getField().hasValid()).toBe(true);
});

test('a form that nothing loads begins synced, and its end ends what its first sync began', () => {
  const end = vi.fn();
  const onSynced = vi.fn((_fields: Instance<typeof ProfileFields>) => end);
  const form = createFormModel(ProfileFields, { withoutExternalSync: true, onSynced }).create({});
  // The initial name is remembered as `''`, as it reads after trimming, so nothing counts as
  // changed. That it breaks the required rule doesn't matter yet: validity is ignored while a form
  // is synced.
  expect([form.isSynced, form.fields.hasEqualState()]).toEqual([true, true]);
  // The edit and the reset make the form synced a second time, yet `onSynced` has still been
  // called just once.
  form.fields.name.setValue('Bo');
  form.resetToRememberState();
  expect([form.isSynced, onSynced.mock.calls]).toEqual([true, [[form.fields]]]);
  expect(end).not.toHaveBeenCalled();
  destroy(form);
  expect(end).toHaveBeenCalledOnce();
});

test.each([
  ['is destroyed', { rooms: [] }, undefined],
  ['goes with a new snapshot that still names it', { rooms: [], room: { value: '1' } }, undefined],
  ['comes with a later snapshot', { rooms: [{ id: '1' }, { id: '2' }], room: { value: '2' } }, '2'],
])('a reference field whose target %s', (_name, next, expected) => {
  const Room = types.model({ id: types.identifier });
  const Screen = types
    .model({ rooms: types.array(Room), room: createReferenceFieldModel(Room, { initialValue: undefined }) })
    .actions((self) => ({
      // Both lists change in one action, so reactions see only the end result. In the second case
      // the identifier is still `'1'` but its room is gone, which empties the field; in the third
      // the identifier moves to `'2'`, which is found.
      load({ rooms, room }: { rooms: { id: string }[]; room?: { value: string } }) {
        self.rooms.replace(rooms);
        if (room) self.room = room as never;
      },
    }));
  const screen = Screen.create({ rooms: [{ id: '1' }], room: { value: '1' } });
  const field = screen.room.getField();
  expect(field.getValue()).toBe(screen.rooms[0]);
  screen.load(next);
  expect(screen.room.getField().getValue()?.id).toBe(expected);
  expect(JSON.parse(JSON.stringify(screen.room))).toMatchObject(expected ? { value: expected } : {});
});

test('a field whose target never came takes another one', () => {
  const Room = types.model({ id: types.identifier });
  const Screen = types.model({
    rooms: types.array(Room),
    room: createReferenceFieldModel(Room, { initialValue: undefined }),
  });
  // No room is called `'closed'`. The field keeps that identifier but reads as undefined instead
  // of throwing.
  const { room, rooms } = Screen.create({ rooms: [{ id: '1' }], room: { value: 'closed' } });
  expect(room.getField().getValue()).toBeUndefined();
  // An identifier will do in place of a room. Setting must not read the old value first, since
  // reading a reference without a target throws.
  room.getField().setValue('1');
  expect(room.getField().getValue()).toBe(rooms[0]);
});
