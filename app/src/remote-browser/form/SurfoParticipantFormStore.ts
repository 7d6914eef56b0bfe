/*
 * Keeps the state of the form and runs its two exchanges with the server. A reaction loads the
 * option lists, and a save action sends the field values and closes the form on success. Callers
 * get a public object whose getters read the model when called, not the model itself.
 */
import {
  createFieldsModel,
  createFormModel,
  createOptionalPlainFieldModel,
  createValidatedFieldModel,
  SaveFormAction,
  Store,
  SyncWithRetryReaction,
  withRememberedState,
} from '@pelora/framework';
import { httpUrlRule, requiredFieldRule } from '@pelora/validation-rules';
import { type Instance, types } from 'mobx-state-tree';

import type {
  AddSurfoParticipantCoreApi,
  AddSurfoParticipantServerApi,
  SurfoFormOptions,
  SurfoFormValues,
} from './adapters';

const MAX_TITLE_LENGTH = 130;

const forbiddenSymbolRule = (title: string) => (title.includes('=') ? 'TITLE_FORBIDDEN_SYMBOL' : undefined);
/**
 * A title of 130 passes and one of 131 fails. The length counts UTF-16 units, so one emoji can
 * count as two or more.
 */
const maxLengthRule = (title: string) => (title.length > MAX_TITLE_LENGTH ? 'TITLE_MAX_LENGTH' : undefined);

/**
 * One model type serves three fields, yet each gets an instance of its own. Undefined means that
 * nothing was chosen.
 */
const choice = createOptionalPlainFieldModel(types.maybe(types.string), { initialValue: undefined });

const SurfoParticipantFields = createFieldsModel({
  uri: createValidatedFieldModel(types.string, {
    initialValue: '',
    prepareSetValue: (uri) => uri.trim(),
    getRules: () => [requiredFieldRule, httpUrlRule],
  }),
  title: createValidatedFieldModel(types.string, {
    initialValue: '',
    getRules: () => [requiredFieldRule, forbiddenSymbolRule, maxLengthRule],
  }),
  speed: choice,
  resolution: choice,
  fps: choice,
})
  .volatile((): { options: SurfoFormOptions } => ({ options: { speedList: [], sizeList: [], fpsList: [] } }))
  .actions((self) => ({
    // Replaces the three lists together. They are volatile, so they stay out of snapshots, and
    // mobx-state-tree lets them change only inside an action.
    setDependentData(options: SurfoFormOptions) {
      self.options = options;
    },
  }));

const SurfoParticipantForm = createFormModel(withRememberedState(SurfoParticipantFields));

type Dependencies = {
  serverApi: Pick<AddSurfoParticipantServerApi, keyof AddSurfoParticipantServerApi>;
  coreApi: Pick<AddSurfoParticipantCoreApi, keyof AddSurfoParticipantCoreApi>;
};
type Context = { instance: Instance<typeof SurfoParticipantForm>; dependencies: Dependencies };

class LoadOptionsReaction extends SyncWithRetryReaction<Context> {
  protected override handleError(error: unknown): void {
    // An aborted or cancelled load stops here, before the base class treats it as an error.
    if (this.dependencies.serverApi.hasAbortedError(error)) return;
    super.handleError(error);
    this.dependencies.coreApi.showFailedToLoadData();
  }
}

class AddSurfoParticipantAction extends SaveFormAction<Context> {
  protected override getSaveData(): SurfoFormValues {
    // The form says speed where the request says bandwidth. A speed of '1024' leaves as bandwidth
    // '1024', still a string; the server adapter makes it a number.
    const { speed, ...values } = this.instance.fields.currentState;
    return { ...values, bandwidth: speed };
  }

  protected override handleSuccessAction(result: unknown): void {
    // The base class finishes its own work first, because onClose takes the form off the screen.
    super.handleSuccessAction(result);
    this.dependencies.coreApi.onClose();
  }
}

export function createSurfoParticipantFormStore(dependencies: Dependencies) {
  // With maxRetryCount 0 a failed load of the options is not repeated, and the dialog shows its
  // failure text.
  return new Store(() => SurfoParticipantForm.create(), {
    dependencies,
    executableActionFactories: { addSurfoParticipant: (context) => new AddSurfoParticipantAction(context) },
    reactions: [(context) => new LoadOptionsReaction(context, { maxRetryCount: 0 })],
    instanceToPublicAPI: (form) => {
      const { fields } = form;
      const hasSaveInProgress = () => form.isSaveInProgress;
      // Adds a lock to a field, so that values cannot be edited while they are being sent. The
      // copy is shallow and made once: it stays current through the functions it carries, while a
      // plain value in it would stay as it was at creation.
      const lockedWhileSaving = <Field extends object>(model: { getField(): Field }) => {
        const field = { ...model.getField(), hasDisabled: hasSaveInProgress };
        return () => field;
      };
      return {
        close: () => dependencies.coreApi.onClose(),
        canSave: () => form.canSave(),
        hasLoading: () => form.isLoading,
        hasSyncError: () => form.isSyncError,
        hasSaveInProgress,
        getUriField: lockedWhileSaving(fields.uri),
        getTitleField: lockedWhileSaving(fields.title),
        getSpeedField: lockedWhileSaving(fields.speed),
        getResolutionField: lockedWhileSaving(fields.resolution),
        getFpsField: lockedWhileSaving(fields.fps),
        // Loading replaces the whole options object, so the lists are looked up on each call.
        getSpeedList: () => fields.options.speedList,
        getSizeList: () => fields.options.sizeList,
        getFpsList: () => fields.options.fpsList,
      };
    },
  }).getPublicAPI();
}

export type SurfoParticipantFormStore = ReturnType<typeof createSurfoParticipantFormStore>;
