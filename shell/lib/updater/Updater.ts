/*
 * Takes an update from the check, through the question to the user, to download, installation and
 * the end of the client. `checkUpdates` turns the client's events into one result; a found version
 * opens a dialog, and its first button leads on to the download. A failed check, download or
 * install is logged and ends the sequence, and only a failed check can be kept out of the message
 * box. The methods share a flag, which holds off checks and second downloads while one runs, and
 * the function that removes the latest check's listeners.
 */
import { repeatCalls } from '@pelora/async';
import type { ShellPlatform, ShellWindow } from '@pelora/desktop';
import {
  errorsMessagesDescriptors,
  type MessageDescriptor,
  termsMessagesDescriptors as terms,
} from '@pelora/translations';

import { errorToJson } from '../../utils/errorToJson';
import type { ShellLog } from '../../utils/shellLog';
import type { AutoUpdateClient, AutoUpdateEvents, UpdateInfo } from './autoUpdateClient';

const MAX_COUNT_FAILED_UPDATES = 2;
/**
 * Bounds one round of download attempts; a whole round that fails counts as a single failed
 * update.
 */
const DELAYED_REPEATED_CALLS_CALL_LIMIT = 3;
const DELAYED_REPEATED_CALLS_TIMEOUT = 300;

interface Parameters {
  platform: Pick<ShellPlatform, 'application' | 'messageBoxes' | 'capabilities'>;
  window: ShellWindow;
  client: AutoUpdateClient;
  feedURL: string;
  log: Pick<ShellLog, 'info'>;
  formatMessage: (descriptor: MessageDescriptor) => string;
  /** Ends the client as the user would. */
  quitApp: () => void;
  /** Updates keep failing: there is no use in offering them during this run. */
  disableUpdates: () => void;
}

/** Offers newer versions to the user, and installs them. */
export class Updater {
  readonly #maybeDisableUpdates: () => void;
  #isDownloading = false;
  /**
   * Does nothing until the first check has put its own function here, so `#findUpdate` can call it
   * without asking.
   */
  #stopListening = () => {};

  constructor(private readonly parameters: Parameters) {
    const { client, feedURL, disableUpdates } = parameters;
    this.#maybeDisableUpdates = resolveMaybeDisableUpdates(disableUpdates);
    // Stays for good: an error that nobody hears would be thrown.
    client.on('error', (error) => this.#log(`client error ${errorToJson(error)}`));
    // A feed that the client refuses is only logged: the object is still built, and later checks
    // report their own errors.
    try {
      client.setFeedURL(feedURL);
    } catch {
      this.#log('setFeedURL error');
    }
  }

  /** Finds nothing while an update is being downloaded. */
  async checkUpdates({ showErrorInfo = true } = {}): Promise<void> {
    if (this.#isDownloading) return this.#log('no check during a download');
    let update: UpdateInfo | undefined;
    try {
      update = await this.#findUpdate();
    } catch (error) {
      this.#log(`error checkForUpdates ${errorToJson(error)} showErrorInfo ${showErrorInfo}`);
      if (showErrorInfo) await this.#showError(error);
    }
    // Reached without an update after a caught failure, when a newer check has taken over, or when
    // the client did not look. The last two show the user nothing.
    if (!update) return undefined;
    const message = `${this.parameters.platform.application.name} ${update.version}`;
    this.#log(`success checkForUpdates ${JSON.stringify(update)} showErrorInfo ${showErrorInfo} message ${message}`);
    return this.#showDialogUpdate(message);
  }

  /** Rejects when there is no update. Gives nothing when the client did not look, or a newer check has taken over. */
  #findUpdate(): Promise<UpdateInfo | undefined> {
    const { client, log } = this.parameters;
    // The client's events don't say which check they belong to. If the older listeners stayed, one
    // 'update-available' would answer both checks and ask the user twice.
    this.#stopListening();
    return new Promise((resolve, reject) => {
      const events = {
        'update-available': resolve,
        'update-not-available': () => reject(new Error('There is no update')),
        'update-cancelled': () => reject(new Error('The update was cancelled')),
        error: reject,
      };
      const names = Object.keys(events) as (keyof typeof events)[];
      for (const name of names) client.on(name, events[name]);
      // Tied to this check's own handlers, so an older check that settles late can't remove the
      // listeners of a newer one.
      const stopListening = () => {
        for (const name of names) client.off(name, events[name]);
      };
      this.#stopListening = stopListening;
      // The first call of `resolve` or `reject` wins. An event during the check has settled the
      // promise already, and the closing `resolve(undefined)` changes nothing; without an event it
      // keeps the caller from waiting forever. Events that come after `checkForUpdates` has
      // settled are no longer heard.
      client
        .checkForUpdates()
        .then((result) => log.info(`checkUpdatesPromise: Success checkForUpdates ${JSON.stringify(result)}`))
        .finally(stopListening)
        .then(() => resolve(undefined), reject);
    });
  }

  async #showDialogUpdate(message: string): Promise<void> {
    const { platform, window, formatMessage } = this.parameters;
    this.#log('showDialogUpdate');
    let buttonIndex: number;
    try {
      buttonIndex = await platform.messageBoxes.show(
        {
          type: 'question',
          title: formatMessage(terms.updatesAvailable),
          message,
          buttons: [formatMessage(terms.downloadAndInstallNow), formatMessage(terms.remindLater)],
          cancelId: 1,
        },
        window,
      );
    } catch (error) {
      return this.#log(`failed to show dialog update: ${errorToJson(error)}`);
    }
    // Index 0 is the download button; 1 is the reminder, and also stands for a dialog that was
    // dismissed.
    this.#log(`showDialogUpdate: buttonIndex ${buttonIndex}`);
    // Another check may have shown the same question.
    if (buttonIndex !== 0 || this.#isDownloading) return undefined;
    return this.#downloadUpdatesAndQuitAndInstall();
  }

  async #downloadUpdatesAndQuitAndInstall(): Promise<void> {
    this.#log('downloadUpdatesAndQuitAndInstall');
    try {
      await this.#downloadUpdatesRepeatedly();
    } catch (error) {
      this.#log(`downloadUpdatesAndQuitAndInstall: ${errorToJson(error)}`);
      // Only failed downloads count here; a failed check or installation does not.
      this.#maybeDisableUpdates();
      return this.#showError(error);
    }
    this.#log('downloadUpdatesAndQuitAndInstall: Successfully downloaded app');
    return this.#quitAndInstall();
  }

  async #downloadUpdatesRepeatedly(): Promise<void> {
    const { client } = this.parameters;
    const showProgress = ({ percent }: AutoUpdateEvents['download-progress'][0]) => {
      this.#log(`download-progress: progressObj.percent ${percent}`);
      this.#log(`setProgressBar ${percent}`);
      this.#setProgress(percent / 100);
    };
    this.#log('downloadUpdatesRepeatedly');
    // Nothing is awaited between the test of this flag in `#showDialogUpdate` and this line, so
    // two dialogs answered one after the other can't both start a download.
    this.#isDownloading = true;
    client.on('download-progress', showProgress);
    try {
      await repeatCalls(() => this.#downloadUpdate(), {
        callLimit: DELAYED_REPEATED_CALLS_CALL_LIMIT,
        delay: DELAYED_REPEATED_CALLS_TIMEOUT,
        isFinalResult: hasSuccessfullyUpdated,
      });
    } finally {
      this.#isDownloading = false;
      this.#log('clearProgressBar');
      this.#setProgress(0);
      // Needs the same function that was given to `on`; a listener left behind would report the
      // next download's progress twice.
      client.off('download-progress', showProgress);
    }
  }

  /**
   * Turns a rejection into a plain result, by which `isFinalResult` tells whether to try again.
   * The client's own error goes no further than the log.
   */
  async #downloadUpdate(): Promise<{ isSuccessful: boolean }> {
    this.#log('downloadUpdate');
    try {
      await this.parameters.client.downloadUpdate();
      return { isSuccessful: true };
    } catch (error) {
      this.#log(`downloadUpdate: error ${errorToJson(error)}`);
      return { isSuccessful: false };
    }
  }

  async #quitAndInstall(): Promise<void> {
    const { client, quitApp } = this.parameters;
    this.#log('quitAndInstall');
    try {
      this.#log('quitAndInstall: before installing');
      client.quitAndInstall();
      this.#log('quitAndInstall: after installing');
      // The installation waits for the client to end, so this has to follow. If
      // `client.quitAndInstall` throws, it is skipped and the client keeps running.
      quitApp();
      this.#log('quitAndInstall: after quitting');
    } catch (error) {
      this.#log('quitAndInstall: error');
      await this.#showError(error);
    }
  }

  async #showError(error: unknown): Promise<void> {
    const { platform, formatMessage } = this.parameters;
    this.#log(`Error: ${error instanceof Error ? error.name : typeof error} ${errorToJson(error)}`);
    try {
      await platform.messageBoxes.show({
        type: 'none',
        title: formatMessage(terms.updatesNotAvailable),
        message: formatMessage(errorsMessagesDescriptors.errorWhileUpdating),
      });
    } catch (failure) {
      // Swallowed after logging, so a message box that fails doesn't make `checkUpdates` reject.
      this.#log(`failed to show error message: ${errorToJson(failure)}`);
    }
  }

  #setProgress(fraction: number): void {
    const { platform, window } = this.parameters;
    if (platform.capabilities.taskbarProgress) window.setProgress(fraction);
  }

  #log(text: string): void {
    this.parameters.log.info(`Updater: ${text}`);
  }
}

const hasSuccessfullyUpdated = ({ isSuccessful }: { isSuccessful: boolean }) => isSuccessful;

/** To be called after each failed download. */
function resolveMaybeDisableUpdates(disableUpdates: () => void): () => void {
  let failedUpdates = 0;
  return () => {
    failedUpdates += 1;
    // The count is never reset, not even by a success. With a limit of 2, the first two failures
    // pass; the third calls `disableUpdates`, and so does each one after it.
    if (failedUpdates > MAX_COUNT_FAILED_UPDATES) disableUpdates();
  };
}
