import { PropsViewBuilder } from '@pelora/framework';
import { uiMessagesDescriptors as texts, type MessageDescriptor } from '@pelora/translations';

import type { SetupFormStore } from './createConnectionProfileForm';

export class InitialSetupPresenter extends PropsViewBuilder<SetupFormStore, MessageDescriptor> {
  protected override readonly errorMessages = {
    FIELD_IS_REQUIRED: texts.fieldIsRequired,
    DISPLAY_NAME_IS_TOO_SHORT: texts.displayNameIsTooShort,
    DISPLAY_NAME_IS_TOO_LONG: texts.displayNameIsTooLong,
    URL_NOT_VALID: texts.serverUrlInvalid,
    FAILED_TO_GET_SERVER_IP: texts.failedToGetServerIp,
    SERVER_FAILED: texts.failedToGetDataFromServer,
    PASSWORD_INVALID: texts.passwordInvalid,
    SAVE_FAILED: texts.unknownError,
    CERTIFICATE_TRUST_DECLINED: texts.serverCertificateTrustDeclined,
    CERTIFICATE_OUT_OF_DATE: texts.serverCertificateOutOfDate,
  };

  createPropsView() {
    const { state, executableActions } = this.store;
    const submit = this.parseExecutableActionToPropsView(executableActions.submit);
    return {
      displayName: this.parseFormFieldToPropsView(state.getDisplayNameField()),
      serverUrl: this.parseFormFieldToPropsView(state.getServerUrlField()),
      registeredUser: this.parseStateFieldToPropsView(state.getRegisteredUserField()),
      name: this.parseFormFieldToPropsView(state.getNameField()),
      password: this.parseFormFieldToPropsView(state.getPasswordField()),
      submit,
      skip: this.parseExecutableActionToPropsView(executableActions.skip),
      hasValidating: state.hasSaveInProgress,
      /** "Done" gives way to "Skip" while only the name will do, unless the server was what objected. */
      hasVisibleSubmit: () =>
        !state.hasDisplayNameValid() ||
        state.hasSaveInProgress() ||
        !submit.hasDisabled() ||
        state.hasServerValidationError(),
    };
  }
}
