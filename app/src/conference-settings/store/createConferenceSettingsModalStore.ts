/*
 * Assembles the store of the settings dialog: the model, the actions that change it, the reaction
 * that loads the conference, and the getters offered outside. Loading goes from the server port
 * into the model, which ends in SUCCESS or FAIL, except that a denied access closes the dialog.
 * User input and requests go through the executable actions, and results are read back through the
 * getters.
 */
import { createDebugLogger } from '@pelora/features';
import { actionOf, actionsOfModel, reactionOf, Store } from '@pelora/framework';

import {
  type Context,
  type Dependencies,
  GenerateConferencePin,
  SaveConferenceSettings,
  StartConference,
  StopConference,
} from './actions';
import { type ConferenceSettingsInstance, ConferenceSettingsModel } from './ConferenceSettingsModel';

const debug = createDebugLogger('ConferenceSettingsModal: SyncConferenceSettings');

/** Loads the conference, once. Returns the abort. */
function syncConferenceSettings({ instance, dependencies: { serverApi, coreApi } }: Context): () => void {
  // Aborting alone is not enough, as an answer may already be waiting to be handled. The flag
  // keeps it from touching a destroyed model or closing a dialog that has gone.
  let isStopped = false;
  // Has to come first: the machine accepts success or failure of the load only in INITIAL_LOADING.
  instance.setInitialLoading();
  const { promise, abort } = serverApi.getConferenceSettings();
  // The catch comes after the then, so an error thrown while the form is filled is also treated as
  // a failed load.
  promise
    .then((record) => !isStopped && instance.fillAndSaveSnapshotAndSetSuccess(record))
    .catch((error: unknown) => {
      if (isStopped) return;
      if (serverApi.hasErrorAccessDenied(error)) {
        // No failure state is set here, since the dialog closes without showing one.
        coreApi.closeOnAccessDenied();
        return;
      }
      debug('sync failed', error);
      instance.setFail();
    });
  return () => {
    // Set before the abort, so that a rejection caused by it is ignored.
    isStopped = true;
    abort();
  };
}

/**
 * For flags that stand alone, set directly on the nested settings. The shutdown switch is not
 * among them: it goes through the model's own action, which also adjusts the stop time.
 */
const flagSetter = (name: 'setOpenConference' | 'setShowSelfVideo' | 'setPartsWithoutVideo' | 'setDisplayWatermark') =>
  actionOf(({ instance }: Context, isOn: boolean) => instance.settings[name](isOn));

export function createConferenceSettingsModalStore(dependencies: Dependencies) {
  // Whether the conference is scheduled is asked once, when the model is created, and is not
  // followed afterwards.
  return new Store(() => ConferenceSettingsModel.create({ isScheduled: dependencies.coreApi.hasScheduled() }), {
    dependencies,
    executableActionFactories: {
      ...actionsOfModel<ConferenceSettingsInstance>()(['setPin', 'setDescription', 'setStopTime', 'setShutdown']),
      setOpenConference: flagSetter('setOpenConference'),
      setShowSelfVideo: flagSetter('setShowSelfVideo'),
      setPartsWithoutVideo: flagSetter('setPartsWithoutVideo'),
      setDisplayWatermark: flagSetter('setDisplayWatermark'),
      generateConferencePin: (context: Context) => new GenerateConferencePin(context),
      saveConferenceSettings: (context: Context) => new SaveConferenceSettings(context),
      startConference: (context: Context) => new StartConference(context),
      stopConference: (context: Context) => new StopConference(context),
    },
    reactions: [reactionOf(syncConferenceSettings)],
    // Functions and not values, so each call reads the model's current state. That lets the
    // presenter spread them into its own object without freezing what they return.
    instanceToPublicAPI: (model) => ({
      getStopTime: () => model.stopTime,
      getPin: () => model.pin,
      getErrorPin: () => model.errorPin,
      getDescription: () => model.description,
      getErrorDescription: () => model.errorDescription,
      getOpenConference: () => model.settings.openConference,
      getShutdown: () => model.settings.shutdown,
      getShowSelfVideo: () => model.settings.showSelfVideo,
      getPartsWithoutVideo: () => model.settings.partsWithoutVideo,
      getDisplayWatermark: () => model.settings.displayWatermark,
      hasInitialState: () => model.hasInitialConferenceSettings(),
      hasInitialLoading: () => model.isInitialLoading,
      hasRequestLoading: () => model.isRequestLoading,
      hasFail: () => model.isFail,
      hasSuccess: () => model.isSuccess,
      hasClientErrorPin: () => model.isClientErrorPin,
      hasActive: () => model.isActive,
      hasTemporary: () => model.isTemporary,
      hasNotStartedScheduleConference: () => model.isNotStartedScheduleConference,
      hasInvalidOrInitialState: () => model.isInvalidOrInitialState,
    }),
  }).getPublicAPI();
}
