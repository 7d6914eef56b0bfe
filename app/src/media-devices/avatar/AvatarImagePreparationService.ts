/*
 * Takes a chosen file through reading, an optional crop and applying, and shows each step in the
 * avatar's upload status. Selecting a file and confirming a crop are two separate operations,
 * linked by the picture kept in between. An operation prepares its image, decides in beforeApply
 * whether there is something to apply, and then sets it as the avatar. Ending or cancelling clears
 * the picture, the owner and the status together.
 */
import { StagedOperationService, type OperationStage } from '@pelora/framework';

import type { CropArea, MediaOwner, StoredImage } from '../contracts';
import type { MediaContext } from '../store/context';
import { cropAvatarImage, prepareAvatarImage, type PreparedAvatar } from './avatarImage';

type Choice = { owner: MediaOwner } & (
  { kind: 'select'; file: File } | { kind: 'crop'; image: StoredImage; area: CropArea }
);

/** Makes the avatar of a chosen file. Only the latest choice counts. */
export class AvatarImagePreparationService extends StagedOperationService<
  MediaContext,
  Choice,
  PreparedAvatar,
  StoredImage
> {
  /** The picture that waits for its crop. */
  private candidate: StoredImage | undefined;
  /**
   * Whoever made the latest choice. It is kept while a crop waits and after a failure, so that
   * cancel can compare it.
   */
  private owner: MediaOwner;

  /** True when the file has become the avatar. An avatar of the user's own has to be removed first. */
  async selectFiles([file]: readonly File[], owner?: MediaOwner): Promise<boolean> {
    // With no file, or with an own avatar still in place, nothing starts and the current status
    // stays.
    if (!file || this.isServiceDestroyed || !this.instance.avatar.isBaseImage) return false;
    return this.choose({ kind: 'select', file, owner });
  }

  async confirmCrop(area: CropArea, owner?: MediaOwner): Promise<boolean> {
    // Needs a picture waiting for its crop, and refuses a second confirmation while the first is
    // being applied.
    if (!this.candidate || this.instance.avatar.isAvatarUploaderApplying) return false;
    return this.choose({ kind: 'crop', image: this.candidate, area, owner });
  }

  cancelCrop(): void {
    if (!this.isServiceDestroyed && !this.instance.avatar.isAvatarUploaderApplying) this.cancel();
  }

  removeImage(): void {
    if (this.isServiceDestroyed) return;
    this.cancel();
    this.instance.avatar.reset();
  }

  /** With an owner, only that owner's choice. */
  cancel(owner?: MediaOwner): void {
    // Without an owner any choice is cancelled. If one owner has chosen and another calls cancel,
    // nothing happens.
    if (this.isServiceDestroyed || (owner !== undefined && owner !== this.owner)) return;
    this.cancelOperation();
    this.finish();
  }

  protected override onStart({ kind, owner }: Choice): void {
    this.owner = owner;
    // A new file replaces the waiting picture, but a crop keeps it until it succeeds.
    if (kind === 'select') this.candidate = undefined;
    this.instance.avatar.setUpload({ status: kind === 'select' ? 'reading' : 'applying' });
  }

  protected async prepare(choice: Choice): Promise<PreparedAvatar> {
    if (choice.kind === 'select') return prepareAvatarImage(choice.file);
    // A cropped picture is ready by definition, so it can't ask for another crop.
    return { kind: 'ready', image: await cropAvatarImage(choice.image, choice.area) };
  }

  protected beforeApply(prepared: PreparedAvatar): StoredImage | undefined {
    const { avatar } = this.instance;
    if (prepared.kind === 'error') {
      avatar.setUpload({ status: 'failed', error: prepared.error });
      return undefined;
    }
    if (prepared.kind === 'crop') {
      // Returning undefined leaves nothing to apply, so this operation ends here. The picture
      // waits for confirmCrop, which starts the next one.
      this.candidate = prepared.image;
      avatar.setUpload({ status: 'cropping', source: prepared.image.dataURL });
      return undefined;
    }
    avatar.setUpload({ status: 'applying' });
    return prepared.image;
  }

  protected apply(image: StoredImage): void {
    this.instance.avatar.setImage(image);
  }

  protected override onSuccess(): void {
    this.finish();
  }

  protected override onError({ stage }: { stage: OperationStage }): void {
    // A picture that couldn't be processed is dropped. If applying fails, a cropped one stays, so
    // confirmCrop can be tried again.
    if (stage === 'prepare') this.candidate = undefined;
    this.instance.avatar.setUpload({ status: 'failed', error: stage === 'prepare' ? 'processing' : 'application' });
  }

  protected override onDispose(): void {
    this.finish();
  }

  private async choose(choice: Choice): Promise<boolean> {
    const { status } = await this.runOperation(choice);
    // A file that still needs its crop gives false here, as do failed and cancelled choices.
    return status === 'success';
  }

  private finish(): void {
    this.owner = undefined;
    this.candidate = undefined;
    this.instance.avatar.setUpload({ status: 'idle' });
  }
}
