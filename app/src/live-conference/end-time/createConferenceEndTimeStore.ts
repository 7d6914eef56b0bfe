/*
 * Runs the offer to extend a conference that is about to end. One reaction copies changed settings
 * into the model, the other shows or hides the offer as the model's isAvailableExtendStopTime
 * turns. A click sends the new end to the server and asks for the settings to be read again, which
 * brings that end back into the model.
 */
import { reactionOf, Store, StoreReaction } from '@pelora/framework';
import { readErrorText } from '@pelora/vcs-api';
import { reaction } from 'mobx';

import { type ConferenceEndTime, ConferenceEndTimeModel, EXTEND_TIME_IN_MINUTES } from './ConferenceEndTimeModel';
import type { ConferenceEndTimeCoreApi, ConferenceEndTimeServerApi } from './ports';

type Dependencies = { coreApi: ConferenceEndTimeCoreApi; serverApi: ConferenceEndTimeServerApi };
type Context = { instance: ConferenceEndTime; dependencies: Dependencies };

/** Offers a moderator more time shortly before the conference shuts down. */
class ConferenceEndingNotifier extends StoreReaction<Context> {
  constructor(
    context: Context,
    private readonly extendTimeInMinutes: number,
  ) {
    super(context);
  }

  /**
   * Firing at once covers a store that is created when the end is already near. Later it fires
   * only when the flag turns, not with each tick of the timer.
   */
  protected run(): () => void {
    return reaction(
      () => this.instance.isAvailableExtendStopTime,
      (isAvailable) => {
        this.debug('hasAvailableToNotify', isAvailable);
        if (isAvailable) this.showNotifyAboutEndingConference();
        else this.hideNotifications();
      },
      { fireImmediately: true },
    );
  }

  private showNotifyAboutEndingConference(): void {
    // Read outside the tracked expression, so the offer keeps the number it was shown with: 421
    // seconds left give 8, and it is not shown anew each minute.
    const { minutesToEnd } = this.instance;
    this.debug('showNotifyAboutEndingConference', minutesToEnd);
    this.dependencies.coreApi.showTheConferenceWillEndInMinutes({
      minutesToEnd,
      extendTimeInMinutes: this.extendTimeInMinutes,
      onClick: () => void this.extendConference(),
    });
  }

  private hideNotifications(): void {
    this.debug('hideNotifications');
    this.dependencies.coreApi.hideTheConferenceWillEndInMinutes();
    this.dependencies.coreApi.hideErrorFailedToExtendConference();
  }

  private async extendConference(): Promise<void> {
    // The desktop may keep the offer until it is clicked in another conference, or after somebody else has extended this one.
    if (!this.instance.isAvailableExtendStopTime) return;
    const { coreApi, serverApi } = this.dependencies;
    // The extension counts from the old end, not from now, so 421 seconds left become 1021.
    const { stopTime, extendedStopTime } = this.instance;
    this.debug('extendConference (from, to):', stopTime, extendedStopTime);
    // Hiding before the request takes the offer away while the answer is awaited, along with an
    // error from an earlier try.
    this.hideNotifications();
    try {
      await serverApi.sendStopTime({ stopTime: extendedStopTime });
    } catch (error) {
      this.debug('failed to send stop time - error:', readErrorText(error, 'message'));
      // The flag has not turned, so the reaction does not bring the offer back; the error stands
      // alone.
      coreApi.showErrorFailedToExtendConference();
      return;
    }
    coreApi.showSuccessTheConferenceWasSuccessfullyExtended();
    coreApi.offerRequestChangeConferenceSettings();
  }
}

export function createConferenceEndTimeStore(dependencies: Dependencies) {
  // The model starts from the current settings, because the subscription below reports only later
  // changes.
  return new Store(() => ConferenceEndTimeModel.create(dependencies.coreApi.getSettings()), {
    dependencies,
    executableActionFactories: {},
    reactions: [
      (context: Context) => new ConferenceEndingNotifier(context, EXTEND_TIME_IN_MINUTES),
      reactionOf(({ instance }: Context) =>
        dependencies.coreApi.onChangeConferenceSettings((settings) => instance.setConferenceSettings(settings)),
      ),
    ],
    instanceToPublicAPI: () => ({}),
  }).getPublicAPI();
}
