import { useLayoutEffect, useState } from 'react';

import type { ConferenceSettingsSources } from '../contracts';
import { ConferenceSettingsModalPresenter, type WithSettings } from '../store/ConferenceSettingsModalPresenter';

/** Runs the presenter for as long as the dialog is mounted. There is nothing to show during the first render. */
export function useConferenceSettings(given: ConferenceSettingsSources): WithSettings['settings'] | undefined {
  const [sources] = useState(given);
  const [settings, setSettings] = useState<WithSettings['settings']>();
  useLayoutEffect(() => {
    const presenter = new ConferenceSettingsModalPresenter(sources);
    // oxlint-disable-next-line react/set-state-in-effect -- made while rendering, it might never be ended
    setSettings(presenter.createPropsView());
    return () => presenter.destroy();
  }, [sources]);
  return settings;
}
