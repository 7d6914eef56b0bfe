/*
 * Turns the caption form's store into the props that the dialog draws: the field, the save action,
 * cancel and the progress of saving.
 */
import { PropsViewBuilder } from '@pelora/framework';
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';

import type { ParticipantCaptionFormStore } from './createParticipantCaptionFormStore';

/**
 * The keys have to equal the strings that findCaptionError returns; a new rule there needs its
 * text here.
 */
const participantCaptionErrors = {
  participantCaptionLength: texts.participantCaptionLengthError,
  participantCaptionMaxLength_130: texts.participantCaptionMaxLengthError,
  participantCaptionCharacters: texts.participantCaptionCharactersError,
};

export class EditParticipantCaptionPresenter extends PropsViewBuilder<ParticipantCaptionFormStore, MessageDescriptor> {
  protected override readonly errorMessages = participantCaptionErrors;

  createPropsView() {
    const { state, executableActions } = this.store;
    // State goes out as functions, so the dialog reads it while rendering and its observer wrapper
    // follows the changes.
    return {
      caption: this.parseFormFieldToPropsView(state.getCaptionField()),
      save: this.parseExecutableActionToPropsView(executableActions.save),
      cancel: state.close,
      hasSaveInProgress: state.hasSaveInProgress,
    };
  }
}
