/*
 * Links the avatar part of the media devices store to a view: it passes on the user's commands,
 * shows a message for a file that is too large, and logs how operations end. Each command makes
 * the operation before it outdated, so that late callbacks of the old one log nothing. Selections
 * and crops carry the presenter's owner symbol, by which the cleanup from init cancels them.
 */
import { createUserLogger } from '@pelora/features';
import { type Callbacks, OperationRelevance, StaticPropsViewBuilder, togglePredicateReaction } from '@pelora/framework';

import type { CropArea, MediaDevices } from '../../media-devices';
import type { Notificator } from '../../shared';

export type AvatarUploaderInputs = {
  store: MediaDevices;
  errorSizeRestrictions: Notificator['others']['errors']['errorSizeRestrictions'];
};

const log = createUserLogger('AvatarUploader');

/** The avatar is the store's. What is this presenter's ends with it: a choice under way, and the message of a large file. */
export class AvatarUploader extends StaticPropsViewBuilder<MediaDevices> {
  /**
   * Each instance gets a symbol of its own, so a cancel by this owner can't name the commands of
   * another uploader.
   */
  private readonly owner = Symbol('AvatarUploader');
  private readonly relevance = new OperationRelevance();
  private readonly sizeMessage: AvatarUploaderInputs['errorSizeRestrictions'];

  constructor({ store, errorSizeRestrictions }: AvatarUploaderInputs) {
    super({ store });
    this.sizeMessage = errorSizeRestrictions;
  }

  override init(): () => void {
    const { owner } = this;
    const { state, executableActions: actions } = this.store;
    const stopWatching = togglePredicateReaction(
      () => state.avatar.getError() === 'size',
      () => void this.sizeMessage.show({ size: '5 mb' }),
      () => void this.sizeMessage.hide(),
    );
    return () => {
      // This goes first, so that whatever the cancels below call back is no longer current and
      // isn't logged.
      this.relevance.cancelOperations();
      stopWatching();
      actions.selectAvatarFiles.cancel({ owner });
      actions.confirmAvatarCrop.cancel({ owner });
      void this.sizeMessage.hide();
    };
  }

  createPropsView() {
    const { owner } = this;
    const { state, executableActions: actions } = this.store;
    return {
      ...state.avatar,
      selectFiles: (files: readonly File[]) => {
        // An empty list must not outdate an operation that is still under way.
        if (files.length === 0) return;
        // The old message goes at once, without waiting for the store's error to change.
        void this.sizeMessage.hide();
        actions.selectAvatarFiles.execute({ files, owner }, this.startOperation());
      },
      confirmCrop: (area: CropArea) => actions.confirmAvatarCrop.execute({ area, owner }, this.startOperation()),
      cancelCrop: () => {
        this.relevance.cancelOperations();
        actions.cancelAvatarCrop.execute();
      },
      removeImage: () => {
        this.relevance.cancelOperations();
        log('Avatar image has been reset');
        actions.removeAvatarImage.execute();
      },
    };
  }

  /** Logs how it ends, unless something newer has taken its place. */
  private startOperation(): Callbacks<boolean | undefined> {
    const { avatar } = this.store.state;
    const id = this.relevance.startOperation();
    const onError = (error: unknown) => {
      if (this.relevance.hasCurrent(id)) log('Avatar with error', error);
    };
    return {
      onError,
      onValidationError: () => onError(new Error('Avatar command validation failed')),
      onSuccess: (isTaken) => {
        if (!isTaken || !this.relevance.hasCurrent(id)) return;
        // A selection can succeed and still leave a crop to make or an error to show. A large
        // picture logs nothing when it is selected, as it then has a crop source; the confirmed
        // crop logs it.
        if (!avatar.getCropSource() && !avatar.getError()) log('Avatar image has been set');
      },
    };
  }
}
