/*
 * Draws the avatar field and, while the store has a crop source, the crop dialog with it. The
 * presenter comes from usePropsView, and its getters are read inside an observer, so a change in
 * the store redraws the field. Chosen files go to selectFiles; if a source then appears, the
 * dialog ends through confirmCrop or cancelCrop.
 */
import { ImageUploaderField, useFormatMessage } from '@pelora/clients-ui';
import { usePropsView } from '@pelora/framework';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { AvatarError } from '../../media-devices';
import { AvatarCropDialog } from './AvatarCropDialog';
import { AvatarUploader, type AvatarUploaderInputs } from './AvatarUploader';

type AvatarUploaderViewProps = AvatarUploaderInputs & {
  actionsOrchestrator: KeyboardActionsOrchestrator;
  fit?: boolean;
};

/**
 * The Record type makes the compiler ask for a text when AvatarError gains a kind.
 */
const ERROR_TEXTS: Record<AvatarError, MessageDescriptor> = {
  size: texts.avatarFileSizeError,
  type: texts.avatarFileTypeError,
  application: texts.avatarImageApplicationError,
  processing: texts.avatarImageProcessingError,
};

export const AvatarUploaderView = observer(function AvatarUploaderView({
  actionsOrchestrator,
  fit,
  ...inputs
}: AvatarUploaderViewProps) {
  const formatMessage = useFormatMessage();
  const avatar = usePropsView(AvatarUploader, inputs);
  const error = avatar.getError();
  const persistence = avatar.getPersistence();
  const cropSource = avatar.getCropSource();
  // A failure to store comes before an error of the file: with persistence 'failed' and error
  // 'size', the text warns that the avatar will be lost on reload. When there is neither, the
  // description falls back to the file restrictions.
  const failure = persistence === 'failed' ? texts.avatarWillBeClearedAfterReloadPage : error && ERROR_TEXTS[error];
  return (
    <section aria-label={formatMessage(texts.avatarPreview)}>
      <ImageUploaderField
        fit={fit}
        accept="image/png,image/jpeg"
        preview={avatar.getImage().dataURL}
        isUploaded={avatar.getKind() === 'custom'}
        isLoading={avatar.isApplying() || persistence === 'syncing'}
        isFailed={failure !== undefined}
        labelChange={formatMessage(texts.avatarChoose)}
        labelReset={formatMessage(texts.avatarRemove)}
        description={formatMessage(failure ?? texts.avatarFileRestrictions)}
        onLoad={avatar.selectFiles}
        onReset={avatar.removeImage}
      />
      {cropSource && (
        <AvatarCropDialog
          source={cropSource}
          actionsOrchestrator={actionsOrchestrator}
          onConfirm={avatar.confirmCrop}
          onCancel={avatar.cancelCrop}
        />
      )}
    </section>
  );
});
