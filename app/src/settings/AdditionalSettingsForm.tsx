/*
 * Lists the four screens of the additional settings as rows of `SettingsLinks`. What a row does
 * comes from the caller, so this form knows no routes.
 */
import { messagesDescriptors as texts } from '@pelora/translations';

import { SettingsLinks } from './SettingsLinks';

export type AdditionalSettingsFormProps = {
  toCallSettings(): void;
  toNotificationSettings(): void;
  toActionsSettings(): void;
  toInterfaceSettings(): void;
};

/**
 * The callbacks are passed on detached from `props`, so they must not rely on `this`.
 */
export function AdditionalSettingsForm(props: AdditionalSettingsFormProps) {
  return (
    <SettingsLinks
      links={[
        { icon: 'settings_phone', label: texts.settingsCalls, onClick: props.toCallSettings },
        { icon: 'notifications', label: texts.notificationSettings, onClick: props.toNotificationSettings },
        { icon: 'open_in_new', label: texts.actionsSettings, onClick: props.toActionsSettings },
        { icon: 'palette', label: texts.interfaceSettings, onClick: props.toInterfaceSettings },
      ]}
    />
  );
}
