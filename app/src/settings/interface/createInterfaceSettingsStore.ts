/*
 * Builds the store of the interface settings: a model instance, the action that saves a theme, and
 * a reaction that passes mirroring on to the client. A save goes from the validator to
 * EVENT_START, then to the port's promise, and its outcome comes back to the model as an event.
 * The mirroring flag is read from the client once, at creation.
 */
import { type FinishRecord, reactionOf, SingleFlightExecutableAction, Store } from '@pelora/framework';
import type { ThemeMode } from '@pelora/sdk';
import { noop } from '@pelora/utils';
import { reaction } from 'mobx';

import type { InterfaceSettingsCoreApi } from './contracts';
import { type InterfaceSettingsInstance, InterfaceSettingsModel } from './InterfaceSettingsModel';

type Context = { instance: InterfaceSettingsInstance; dependencies: { coreApi: InterfaceSettingsCoreApi } };

class SetThemeModeAction extends SingleFlightExecutableAction<Context, ThemeMode> {
  protected override initValidator(): void {
    this.validator = { isValid: () => this.instance.canStartThemeSave && !this.dependencies.coreApi.theme.isSaving() };
  }

  protected override beforeRun(): void {
    this.instance.sendToThemeSave('EVENT_START');
  }

  protected run(mode: ThemeMode) {
    // The port offers no way to stop a save, so abort has nothing to do.
    return { promise: this.dependencies.coreApi.theme.setMode(mode), abort: noop };
  }

  protected override handleFinallyAction({ outcome, isCurrent }: FinishRecord<ThemeMode, void>): void {
    const events = { success: 'EVENT_SUCCESS', failed: 'EVENT_FAILURE', cancelled: 'EVENT_CANCEL' } as const;
    // A run that is no longer current must not move the machine, which may already follow a newer
    // one.
    if (isCurrent) this.instance.sendToThemeSave(events[outcome]);
  }

  protected override onCancel(): void {
    super.onCancel();
    // This also clears FAILED, and in IDLE it changes nothing.
    this.instance.sendToThemeSave('EVENT_CANCEL');
  }
}

/**
 * A MobX reaction skips its starting value, so the client isn't sent back what it has just given.
 */
const reportSecondCamMirroring = reactionOf(({ instance, dependencies }: Context) =>
  reaction(
    () => instance.isSecondCamMirrored,
    (value) => dependencies.coreApi.presentation?.setIsSecondCamMirrored(value),
  ),
);

export function createInterfaceSettingsStore(coreApi: InterfaceSettingsCoreApi) {
  const isSecondCamMirrored = coreApi.presentation?.hasSecondCamMirrored() ?? false;
  return new Store(() => InterfaceSettingsModel.create({ isSecondCamMirrored }), {
    dependencies: { coreApi },
    executableActionFactories: { setThemeMode: (context) => new SetThemeModeAction(context) },
    reactions: [reportSecondCamMirroring],
    instanceToPublicAPI: (instance) => ({
      hasThemeSaveInProgress: () => instance.themeSave === 'SAVING',
      hasThemeSaveFailed: () => instance.themeSave === 'FAILED',
      hasMirroredSecondCam: () => instance.isSecondCamMirrored,
      setIsSecondCamMirrored: instance.setIsSecondCamMirrored,
    }),
  }).getPublicAPI();
}

export type InterfaceSettingsStore = ReturnType<typeof createInterfaceSettingsStore>;
