/*
 * Builds toggle switches for the video background, one component for each call of the factory.
 * Such a switch is on when the store's mode equals its own, and a change is logged, sent to the
 * store and, when switching on, reported to `onActivated`. The switch holds no state of its own,
 * so it shows a new position only once the store's mode has changed.
 */
import { Loader, LoaderWrapper, ToggleSwitch, useFormatMessage } from '@pelora/clients-ui';
import { createUserLogger } from '@pelora/features';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { WithDevices } from '../contracts';

const MODES = {
  blur: { name: 'BlurBackgroundMode', label: texts.blurBackground },
  image: { name: 'ReplaceBackgroundImageMode', label: texts.replaceBackground },
  video: { name: 'ReplaceBackgroundVideoMode', label: texts.videoBackground },
};

const GREEK_BETA_LABEL = (
  <>
    &nbsp;<sup>β</sup>
  </>
);

type Options = {
  mode: keyof typeof MODES;
  /** Under which name, and as what, a change is written into the log. */
  logName: string;
  /**
   * Start of the log line: 'Blur background mode' gives "Blur background mode activated".
   */
  logSubject: string;
};

/** The store keeps one mode, so a switch that goes on turns the others off. */
export function createBackgroundModeSwitch({ mode, logName, logSubject }: Options) {
  // Call the factory at module level and not during a render: each call makes a new component
  // type, which React would mount afresh.
  const { name, label } = MODES[mode];
  const log = createUserLogger(logName);

  return observer(function BackgroundModeSwitch({ store, onActivated }: WithDevices & { onActivated?: () => void }) {
    const formatMessage = useFormatMessage();
    // `isProcessing` is common to the modes, so all switches are disabled together, while the
    // loader shows only on the active one.
    const { mode: currentMode, isProcessing } = store.state.videoBackground.getState();
    const isActive = currentMode === mode;
    const onChange = (isOn: boolean) => {
      log(`${logSubject} ${isOn ? 'activated' : 'deactivated'}`);
      store.executableActions.setVideoBackgroundMode.execute(isOn ? mode : 'none');
      // Called right after the action is started, without waiting for its outcome.
      if (isOn) onActivated?.();
    };
    return (
      <LoaderWrapper>
        <ToggleSwitch
          name={name}
          label={
            <>
              {formatMessage(label)}
              {GREEK_BETA_LABEL}
            </>
          }
          title={formatMessage(texts.experimental)}
          checked={isActive}
          disabled={isProcessing}
          onChange={onChange}
        />
        <Loader align="bottom" active={isActive && isProcessing} />
      </LoaderWrapper>
    );
  });
}
