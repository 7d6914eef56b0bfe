/*
 * Puts together the settings of the background modes: blur, a picture and a video. Each full
 * component pairs a switch with the controls of its mode and mounts those controls only while that
 * mode is the current one. The fast variants offer the switch alone. All of them read the same
 * `videoBackground` state and change it through the store's executable actions, so switches for
 * the same mode agree wherever they are shown.
 */
import { Image, RadioImage, SliderField, useFormatMessage } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { WithDevices } from '../contracts';
import { BackgroundImageUploader } from './BackgroundImageUploader';
import { createBackgroundModeSwitch } from './BackgroundModeSwitch';

const MAX_STRENGTH_PERCENT = 100;

const BlurSwitch = createBackgroundModeSwitch({
  mode: 'blur',
  logName: 'BlurBackgroundMode',
  logSubject: 'Blur background mode',
});
const ImageSwitch = createBackgroundModeSwitch({
  mode: 'image',
  logName: 'ReplaceBackgroundImageMode',
  logSubject: 'Replace background mode',
});
/**
 * Shares the mode 'image' with `ImageSwitch`, so the two are on and off together; only the name in
 * the log tells which one was used.
 */
const FastImageSwitch = createBackgroundModeSwitch({
  mode: 'image',
  logName: 'ReplaceBackgroundImageModeFast',
  logSubject: 'Replace background mode',
});
const VideoSwitch = createBackgroundModeSwitch({
  mode: 'video',
  logName: 'ReplaceBackgroundVideoMode',
  logSubject: 'Replace background video mode',
});

/**
 * A bare switch with no source selector: the source already selected in the store stays as it is.
 * It takes an optional `onActivated` from the factory.
 */
export const ReplaceBackgroundVideoModeFast = createBackgroundModeSwitch({
  mode: 'video',
  logName: 'ReplaceBackgroundVideoModeFast',
  logSubject: 'Replace background mode',
});

export const BlurBackgroundMode = observer(function BlurBackgroundMode({ store }: WithDevices) {
  const title = useFormatMessage()(texts.blurStrength);
  const { mode, blurStrength, isProcessing } = store.state.videoBackground.getState();
  // The store keeps the strength as a fraction and the slider shows whole percents: 0.35 becomes
  // 35, and moving to 40 sends 0.4. Rounding also hides floating-point remainders, as 0.29 * 100
  // gives 28.999999999999996.
  const percent = Math.round(blurStrength * MAX_STRENGTH_PERCENT);
  return (
    <>
      <BlurSwitch store={store} />
      {mode === 'blur' && (
        <SliderField
          title={title}
          label={`${title}: ${percent}%`}
          min={0}
          max={MAX_STRENGTH_PERCENT}
          value={percent}
          disabled={isProcessing}
          onChange={(value) =>
            store.executableActions.setVideoBackgroundBlurStrength.execute(value / MAX_STRENGTH_PERCENT)
          }
        />
      )}
    </>
  );
});

/**
 * Leaving the mode unmounts the uploader, which cancels a picture still being processed.
 */
export const ReplaceBackgroundImageMode = observer(function ReplaceBackgroundImageMode({ store }: WithDevices) {
  const { mode, image, videoTrackSettings } = store.state.videoBackground.getState();
  const { setVideoBackgroundImage, resetVideoBackgroundImage } = store.executableActions;
  return (
    <>
      <ImageSwitch store={store} />
      {mode === 'image' && (
        <BackgroundImageUploader
          background={image}
          settings={videoTrackSettings}
          onLoad={(chosen) => setVideoBackgroundImage.execute(chosen)}
          onReset={() => resetVideoBackgroundImage.execute()}
        />
      )}
    </>
  );
});

/** It has no uploader: `onChangeWithoutImage` leads a user who has no picture yet to one. */
export function ReplaceBackgroundImageModeFast({
  store,
  onChangeWithoutImage,
}: WithDevices & { onChangeWithoutImage?: () => void }) {
  const onActivated = () => {
    // Read when the switch goes on and not during the render: this component is no observer, so a
    // value taken while rendering could be out of date by the time of the click.
    if (store.state.videoBackground.getState().image.isBaseImage) onChangeWithoutImage?.();
  };
  return <FastImageSwitch store={store} onActivated={onActivated} />;
}

/**
 * Titles are numbered by position, so the first source ends in 1 and a changed order renames them,
 * while keys and selection go by `id`. If no source has the selected id, none is checked.
 */
const VideoSourcesSelector = observer(function VideoSourcesSelector({ store }: WithDevices) {
  const title = useFormatMessage()(texts.videoBackground);
  const { videoSources, selectedVideoSourceId } = store.state.videoBackground.getState();
  return (
    <div className="device-settings__videos" role="radiogroup" aria-label={title}>
      {videoSources.map(({ id, previewSrc }, index) => (
        <RadioImage
          key={id}
          name="VideoSourcesSelector"
          title={`${title} ${index + 1}`}
          isMinHeight={false}
          checked={id === selectedVideoSourceId}
          onChange={() => store.executableActions.selectVideoBackgroundSource.execute(id)}
        >
          <Image src={previewSrc} width={192} height={108} />
        </RadioImage>
      ))}
    </div>
  );
});

/**
 * The mode is read inside this observer, which is what makes the selector appear and vanish when
 * the mode changes.
 */
export const ReplaceBackgroundVideoMode = observer(function ReplaceBackgroundVideoMode({ store }: WithDevices) {
  return (
    <>
      <VideoSwitch store={store} />
      {store.state.videoBackground.getState().mode === 'video' && <VideoSourcesSelector store={store} />}
    </>
  );
});
