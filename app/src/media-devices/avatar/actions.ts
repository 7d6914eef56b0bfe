/*
 * Passes the avatar's public actions on to the image preparation service. Choosing files and
 * confirming a crop are asynchronous and share one cancel handler, while cancelling the crop and
 * removing the picture are synchronous.
 */
import type { AvatarActions, CropArea, MediaOwner } from '../contracts';
import type { MediaContext } from '../store/context';
import { asyncAction, syncAction, type ActionFactories } from '../store/defineAction';

const cancelChoice = {
  onCancel: ({ services }: MediaContext, cancellation: { owner?: MediaOwner } | undefined) =>
    services.avatarImagePreparationService.cancel(cancellation?.owner),
};

export const avatarActions: ActionFactories<AvatarActions> = {
  selectAvatarFiles: asyncAction(
    async ({ services }, choice: readonly File[] | { files: readonly File[]; owner: MediaOwner }) => {
      // A list of files has no `files` key, so `in` tells the bare form from the one with an
      // owner.
      const { files, owner } = 'files' in choice ? choice : { files: choice, owner: undefined };
      const isTaken = await services.avatarImagePreparationService.selectFiles(files, owner);
      // Only a caller that names an owner learns the outcome; the bare form resolves to undefined
      // either way.
      return owner === undefined ? undefined : isTaken;
    },
    cancelChoice,
  ),
  confirmAvatarCrop: asyncAction(async ({ services }, choice: CropArea | { area: CropArea; owner: MediaOwner }) => {
    const { area, owner } = 'area' in choice ? choice : { area: choice, owner: undefined };
    const isTaken = await services.avatarImagePreparationService.confirmCrop(area, owner);
    return owner === undefined ? undefined : isTaken;
  }, cancelChoice),
  cancelAvatarCrop: syncAction(({ services }) => services.avatarImagePreparationService.cancelCrop()),
  removeAvatarImage: syncAction(({ services }) => services.avatarImagePreparationService.removeImage()),
};
