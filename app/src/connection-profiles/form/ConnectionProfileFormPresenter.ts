/*
 * Turns the form store into the props that its view draws. Fields and actions go through the parse
 * helpers of PropsViewBuilder, and errorMessages supplies the translatable text for the codes that
 * the fields carry. It keeps no state of its own beyond that table.
 */
import { PropsViewBuilder } from '@pelora/framework';
import { uiMessagesDescriptors as texts, type MessageDescriptor } from '@pelora/translations';

import type { ProfileFormStore } from './createProfileFormStore';

export class ConnectionProfileFormPresenter extends PropsViewBuilder<ProfileFormStore, MessageDescriptor> {
  /**
   * The keys are the codes that rules and server checks set on a field: a name of one letter gives
   * PROFILE_NAME_MIN_LENGTH, which reads as minimum2Characters. A new code needs its entry here.
   */
  protected override readonly errorMessages = {
    FIELD_IS_REQUIRED: texts.fieldIsRequired,
    PROFILE_NAME_MIN_LENGTH: texts.minimum2Characters,
    PROFILE_NAME_MAX_BYTES: texts.profileNameIsTooLong,
    URL_NOT_VALID: texts.serverUrlIsNotValid,
    SERVER_IP_UNAVAILABLE: texts.failedToGetServerIp,
    SERVER_FAILED: texts.failedToGetDataFromServer,
    SERVER_AUTH_PASSWORD_INVALID: texts.passwordInvalid,
    CERTIFICATE_TRUST_DECLINED: texts.serverCertificateTrustDeclined,
    CERTIFICATE_OUT_OF_DATE: texts.serverCertificateOutOfDate,
  };

  /**
   * hasSaveInProgress is handed on uncalled, so that whoever calls it reads the present state, not
   * the state at the time the props were built.
   */
  createPropsView() {
    const { state, executableActions } = this.store;
    return {
      profileName: this.parseFormFieldToPropsView(state.getProfileNameField()),
      serverUrl: this.parseFormFieldToPropsView(state.getServerUrlField()),
      authorization: this.parseStateFieldToPropsView(state.getAuthorizationField()),
      name: this.parseFormFieldToPropsView(state.getNameField()),
      password: this.parseFormFieldToPropsView(state.getPasswordField()),
      hasSaveInProgress: state.hasSaveInProgress,
      save: this.parseExecutableActionToPropsView(executableActions.save),
      remove: this.parseExecutableActionToPropsView(executableActions.delete),
      back: this.parseExecutableActionToPropsView(executableActions.navigateBack),
    };
  }
}
