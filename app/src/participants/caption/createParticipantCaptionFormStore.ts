/*
 * Builds the store behind the caption form: one validated field, a save action and a small public
 * API for the presenter. Validation returns an error code, which the presenter turns into text.
 * The server request and the notices come in as dependencies, and a successful save closes the
 * form through the same onClose that cancelling uses.
 */
import type { AbortableRequest } from '@pelora/async';
import {
  createFieldsModel,
  createFormModel,
  createValidatedFieldModel,
  SaveFormAction,
  type SaveFormContext,
  Store,
  withRememberedState,
} from '@pelora/framework';
import { type Instance, types } from 'mobx-state-tree';

export const CAPTION_MAX_LENGTH = 130;
/**
 * The equals sign needs its own alternative because it is a symbol and \p{S} would let it through.
 * Digits are just 0-9 and the only blank is the plain space, so tabs, line breaks and no-break
 * spaces match as foreign.
 */
const FOREIGN_CHARACTER = /=|[^\p{Script=Latin}\p{Script=Cyrillic}\p{P}\p{S}0-9 ]/u;
/**
 * Matches a space at the start, at the end, or two in a row: "a b" passes, "a  b" doesn't.
 */
const MISPLACED_SPACE = /^ | $| {2}/;

/**
 * The first error found wins, so an empty caption is reported as such and an overlong one before
 * its characters are looked at. Length counts UTF-16 units: an emoji outside the basic plane takes
 * two of the 130.
 */
export function findCaptionError(caption: string) {
  if (caption === '') return 'participantCaptionLength';
  if (caption.length > CAPTION_MAX_LENGTH) return 'participantCaptionMaxLength_130';
  return FOREIGN_CHARACTER.test(caption) || MISPLACED_SPACE.test(caption) ? 'participantCaptionCharacters' : undefined;
}

const caption = createValidatedFieldModel(types.string, { initialValue: '', getRules: () => [findCaptionError] });
const ParticipantCaptionForm = createFormModel(withRememberedState(createFieldsModel({ caption })), {
  withoutExternalSync: true,
});

type ParticipantCaptionServerApi = {
  setData: (data: { caption: string }) => AbortableRequest<unknown>;
  hasAbortedError: (error: unknown) => boolean;
};
type ParticipantCaptionCoreApi = SaveFormContext['dependencies']['coreApi'] & { onClose: () => void };
type Dependencies = { coreApi: ParticipantCaptionCoreApi; serverApi: ParticipantCaptionServerApi };
type Context = { instance: Instance<typeof ParticipantCaptionForm>; dependencies: Dependencies };

class SaveCaptionAction extends SaveFormAction<Context> {
  /**
   * The base class handles the success first; the form closes after that.
   */
  protected override handleSuccessAction(result: unknown): void {
    super.handleSuccessAction(result);
    this.dependencies.coreApi.onClose();
  }
}

export function createParticipantCaptionFormStore({
  initialCaption,
  ...dependencies
}: Dependencies & { initialCaption: string }) {
  return new Store(() => ParticipantCaptionForm.create({ fields: { caption: { value: initialCaption } } }), {
    dependencies,
    executableActionFactories: { save: (context) => new SaveCaptionAction(context) },
    reactions: [],
    instanceToPublicAPI: (form) => {
      const hasSaveInProgress = () => form.isSaveInProgress;
      // Overrides the field's own hasDisabled, so the text can't be edited while it is being
      // saved.
      const field = { ...form.fields.caption.getField(), hasDisabled: hasSaveInProgress };
      return { close: dependencies.coreApi.onClose, getCaptionField: () => field, hasSaveInProgress };
    },
  }).getPublicAPI();
}

export type ParticipantCaptionFormStore = ReturnType<typeof createParticipantCaptionFormStore>;
