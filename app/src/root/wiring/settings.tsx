import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors } from '@pelora/translations';
import type { ComponentType } from 'react';

import { createThemePort, type InterfaceSettingsCoreApi, type SettingsMenuSlots } from '../../settings';
import { createAsideContentObserver, createLateView } from '../../shared';
import type { Needs } from '../parts';

const loadScreens = () => import('../../settings/late');

export function createSettingsPanel(
  { navigationStore, navigation }: Needs<'navigationStore' | 'navigation'>,
  slots: SettingsMenuSlots,
): ComponentType {
  return createLateView(async () => {
    const { SettingsMenu } = await loadScreens();
    return createAsideContentObserver({
      title: messagesDescriptors.settings,
      isIndentationContainer: false,
      onClickClose: navigation.toHome,
      Content: () => (
        <SettingsMenu
          {...slots}
          navigationStore={navigationStore}
          toCallSettings={navigation.toSettingsAdditionalCallSettings}
          toNotificationSettings={navigation.toSettingsAdditionalNotification}
          toActionsSettings={navigation.toSettingsAdditionalAutoOpenWindows}
          toInterfaceSettings={navigation.toAdditionalInterfaceSettings}
        />
      ),
    });
  });
}

export function createHotKeysPanel({
  appSettingsState,
  navigation,
}: Needs<'appSettingsState' | 'navigation'>): ComponentType {
  return createLateView(async () => {
    const { HotKeys } = await loadScreens();
    return () => <HotKeys appSettingsState={appSettingsState} toSettings={navigation.toSettings} />;
  });
}

export function createInterfaceSettingsPanel({
  application,
  appSettingsState,
  appSettingsCommands,
  intlStore,
  navigation,
}: Needs<'application' | 'appSettingsState' | 'appSettingsCommands' | 'intlStore' | 'navigation'>): ComponentType {
  const logError = createDebugLogger('InterfaceSettingsAside').resolveDebugByMessage('error');
  const coreApi: InterfaceSettingsCoreApi = {
    language: {
      getLocale: () => intlStore.locale,
      setLocale: (locale) => void application.commands.intl.setLocale(locale).catch(logError),
    },
    theme: createThemePort(appSettingsState, appSettingsCommands),
    onDone: navigation.toAdditionalSettings,
    onGoBack: navigation.toAdditionalSettings,
  };
  return createLateView(async () => {
    const { InterfaceSettingsAside } = await loadScreens();
    return () => <InterfaceSettingsAside coreApi={coreApi} />;
  });
}
