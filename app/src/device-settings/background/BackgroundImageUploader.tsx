/*
 * Lets the user choose a picture for the video background, brings it to a fixed size in the
 * browser and hands the result to the owner through `onLoad`. The component keeps only the
 * progress of that work; the picture itself and the state of its saving come in through
 * `background`. Each choice runs as a numbered operation, and a result whose operation is no
 * longer current is dropped, so a later choice, a reset or an unmount wins over slower work.
 */
import { ImageUploaderField, useFormatMessage } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { OperationRelevance } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { createCanvas, loadImage, renderImageToCanvas, resizeCover } from '@pelora/utils';
import { useEffect, useState } from 'react';

import { type NamedImage, readFileAsDataUrl, type VideoBackgroundState } from '../../media-devices';

const BACKGROUND_IMAGE_MAX_WIDTH = 1920;
const BACKGROUND_IMAGE_MAX_HEIGHT = 1080;
/** A recommendation: a larger file is taken too. */
const BACKGROUND_IMAGE_MAX_SIZE_MB = 5;

const logFailure = createDebugLogger('BackgroundUploader').resolveDebugByMessage('error');

/**
 * Draws the picture on a 1920 by 1080 canvas. The returned width and height are the canvas's and
 * not the file's. Rejects if the file can't be read or decoded.
 */
async function toBackgroundImage(file: File): Promise<NamedImage> {
  const picture = await loadImage(await readFileAsDataUrl(file));
  const canvas = createCanvas(BACKGROUND_IMAGE_MAX_WIDTH, BACKGROUND_IMAGE_MAX_HEIGHT);
  const { width, height } = canvas;
  const place = resizeCover({
    width: picture.width,
    height: picture.height,
    desiredWidth: width,
    desiredHeight: height,
  });
  renderImageToCanvas(picture, canvas, { ...place, imageSmoothingQuality: 'medium' });
  return { dataURL: canvas.toDataURL(), width, height, name: file.name, type: file.type };
}

type Props = {
  background: VideoBackgroundState['image'];
  /** Of the camera's track. */
  settings: MediaTrackSettings;
  onLoad: (image: NamedImage) => void;
  onReset: () => void;
};

export function BackgroundImageUploader({ background, settings, onLoad, onReset }: Props) {
  const formatMessage = useFormatMessage();
  const [status, setStatus] = useState<'idle' | 'processing' | 'failed'>('idle');
  const [operations] = useState(() => new OperationRelevance());
  // Cancels on unmount, so that a picture finished later touches neither the state nor `onLoad`.
  useEffect(() => () => operations.cancelOperations(), [operations]);

  const take = async ([file]: File[]) => {
    // An empty choice leaves the current picture and status as they are.
    if (!file) return;
    const operationId = operations.startOperation();
    setStatus('processing');
    // The failure path needs `logFailure` to give back nothing: a missing image is what sets the
    // status to 'failed' below.
    const image = await toBackgroundImage(file).catch(logFailure);
    if (!operations.hasCurrent(operationId)) return;
    setStatus(image ? 'idle' : 'failed');
    if (image) onLoad(image);
  };
  const reset = () => {
    // Cancelled first, or a picture still in work would arrive after the reset and bring a
    // background back.
    operations.cancelOperations();
    setStatus('idle');
    onReset();
  };

  // A failure reported for the base image isn't shown as a saving error.
  const isUnsaved = !background.isBaseImage && background.isFailed;
  const describe = () => {
    if (status === 'failed') return formatMessage(texts.backgroundImageProcessingError);
    if (isUnsaved) return formatMessage(texts.backgroundImageSavingError);
    // The defaults fill in a size the track doesn't report: a 1280 by 720 track gives "1280x720",
    // empty settings give "1920x1080". This affects the text only.
    const { width = BACKGROUND_IMAGE_MAX_WIDTH, height = BACKGROUND_IMAGE_MAX_HEIGHT } = settings;
    return formatMessage(texts.backgroundFileRestrictions, {
      size: `${BACKGROUND_IMAGE_MAX_SIZE_MB} mb`,
      resolution: `${width}x${height}`,
      extensions: 'png, jpeg.',
    });
  };
  return (
    <ImageUploaderField
      fit
      accept="image/png, image/jpeg"
      preview={background.dataURL}
      isUploaded={!background.isBaseImage}
      isLoading={status === 'processing' || background.isLoading}
      isFailed={status === 'failed' || isUnsaved}
      labelChange={formatMessage(texts.backgroundChoose)}
      labelReset={formatMessage(texts.backgroundRemove)}
      description={describe()}
      onLoad={(files) => void take(files)}
      onReset={reset}
    />
  );
}
