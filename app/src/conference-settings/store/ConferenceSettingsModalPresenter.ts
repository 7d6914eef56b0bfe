/*
 * Joins the settings store to the views. The constructor wraps the given sources in the two ports
 * and creates the store; createPropsView then hands out the store's getters together with
 * callbacks that execute its actions. Seconds in the store become milliseconds for the views and
 * back, and the rules for closing the dialog after a request are set here.
 */
import { cutSeconds, msPerSecond } from '@pelora/utils';

import type { ConferenceSettingsSources } from '../contracts';
import { createConferenceSettingsModalStore } from './createConferenceSettingsModalStore';
import { ConferenceSettingsModalCoreApi, ConferenceSettingsModalServerApi } from './ports';

/** Owns the store of one opening, which begins to load at once, and gives the views what they read and call. */
export class ConferenceSettingsModalPresenter {
  private readonly store: ReturnType<typeof createConferenceSettingsModalStore>;

  constructor(private readonly sources: ConferenceSettingsSources) {
    this.store = createConferenceSettingsModalStore({
      serverApi: new ConferenceSettingsModalServerApi(sources),
      coreApi: new ConferenceSettingsModalCoreApi(sources),
    });
  }

  destroy(): void {
    this.store.destroy();
  }

  createPropsView() {
    const { state, executableActions: actions } = this.store;
    const { onClose } = this.sources;
    return {
      ...state,
      /** In ms. */
      getStopTime: () => state.getStopTime() * msPerSecond,
      hasDisabledSaveButton: () => state.hasInvalidOrInitialState() || state.hasRequestLoading(),
      onClose,
      // Closes on success only, so a refused save leaves the form open with what was typed.
      onSaveSettings: () => actions.saveConferenceSettings.execute(undefined, { onSuccess: () => onClose() }),
      // Closes when the request settles, whether it succeeded or failed.
      onStartConference: () => actions.startConference.execute(undefined, { onFinally: onClose }),
      // The callback goes in as a parameter because a declined question must leave the dialog
      // open; the action calls it only once the stop request has settled.
      onStopConference: () => actions.stopConference.execute({ onFinallyStopConference: onClose }),
      onGeneratePinCode: () => actions.generateConferencePin.execute(),
      onChangeStopTime(date: Date | null) {
        // An emptied picker gives null and changes nothing. Otherwise the seconds are cut off
        // before the division: 03:00:30 is stored as 03:00:00.
        if (date) actions.setStopTime.execute(cutSeconds(date.getTime()) / msPerSecond);
      },
      setPin: (text: string) => actions.setPin.execute(text),
      setDescription: (text: string) => actions.setDescription.execute(text),
      setOpenConference: (isOn: boolean) => actions.setOpenConference.execute(isOn),
      setShutdown: (isOn: boolean) => actions.setShutdown.execute(isOn),
      setShowSelfVideo: (isOn: boolean) => actions.setShowSelfVideo.execute(isOn),
      setPartsWithoutVideo: (isOn: boolean) => actions.setPartsWithoutVideo.execute(isOn),
      setDisplayWatermark: (isOn: boolean) => actions.setDisplayWatermark.execute(isOn),
    };
  }
}

export type WithSettings = { settings: ReturnType<ConferenceSettingsModalPresenter['createPropsView']> };
