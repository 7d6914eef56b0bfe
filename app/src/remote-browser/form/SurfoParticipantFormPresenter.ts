/*
 * Turns the public API of the form store into what the components use: field views, button actions
 * and state checks. Validation codes become message descriptors on the way, and the selects get a
 * translation between a missing value and a marker string, since an option needs a value of its
 * own.
 */
import { type PlainFormField, PropsViewBuilder } from '@pelora/framework';
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';

import type { SurfoOption } from './adapters';
import type { SurfoParticipantFormStore } from './SurfoParticipantFormStore';

/** Stands in a select for a field without a value. */
export const AUTO_OPTION = '__PELORA_ADD_SURFO_AUTO__';

export class SurfoParticipantFormPresenter extends PropsViewBuilder<SurfoParticipantFormStore, MessageDescriptor> {
  /**
   * The keys are the codes that validation rules return; both TITLE codes come from rules in the
   * form store. A rule with a new code needs an entry here to have a text.
   */
  protected override readonly errorMessages = {
    FIELD_IS_REQUIRED: texts.fieldIsRequired,
    URL_NOT_VALID: texts.surfoParticipantInvalidUri,
    TITLE_MAX_LENGTH: texts.surfoParticipantTitleMaxLength,
    TITLE_FORBIDDEN_SYMBOL: texts.surfoParticipantTitleForbiddenSymbol,
  };

  /**
   * Views are made once per call and the getters close over them, so repeated reads give a
   * component the same field object.
   */
  override createFields() {
    const { state } = this.store;
    const uri = this.parseFormFieldToPropsView(state.getUriField());
    const title = this.parseFormFieldToPropsView(state.getTitleField());
    // The list getters are passed on without being called. The options arrive after the form is
    // created, and reading them here would pin the empty lists.
    const speed = this.parseChoice(state.getSpeedField(), state.getSpeedList);
    const resolution = this.parseChoice(state.getResolutionField(), state.getSizeList);
    const fps = this.parseChoice(state.getFpsField(), state.getFpsList);
    return {
      getUriField: () => uri,
      getTitleField: () => title,
      getSpeedField: () => speed,
      getResolutionField: () => resolution,
      getFpsField: () => fps,
    };
  }

  override createActions() {
    const { state, executableActions } = this.store;
    return {
      add: this.parseExecutableActionToPropsView(executableActions.addSurfoParticipant),
      cancel: { onClick: state.close },
    };
  }

  /**
   * The checks stay functions, so the component that calls them is the one that observes loading
   * and saving.
   */
  createPropsView(): SurfoFormViewProps {
    const { hasLoading, hasSyncError, hasSaveInProgress } = this.store.state;
    return {
      fields: this.getFields(),
      actions: this.getActions(),
      hasInitialLoader: hasLoading,
      hasSyncError,
      hasSaveInProgress,
    };
  }

  /**
   * Works both ways: undefined is shown as the marker, and choosing the marker stores undefined.
   * Picking '30' and then the marker thus leaves no frame rate behind.
   */
  private parseChoice(field: PlainFormField<string | undefined>, getOptions: () => SurfoOption[]) {
    const view = this.parseStateFieldToPropsView(field, {
      parseValueToView: (value) => value ?? AUTO_OPTION,
      parseValueToStore: (value) => (value === AUTO_OPTION ? undefined : value),
    });
    return { ...view, getOptions };
  }
}

export type SurfoFormFields = ReturnType<SurfoParticipantFormPresenter['createFields']>;
export type SurfoFormViewProps = Record<'hasInitialLoader' | 'hasSyncError' | 'hasSaveInProgress', () => boolean> & {
  fields: SurfoFormFields;
  actions: ReturnType<SurfoParticipantFormPresenter['createActions']>;
};
