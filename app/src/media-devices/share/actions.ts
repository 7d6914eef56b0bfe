/*
 * Connects the share actions to the store's share media, its list of screen sources and its file
 * form. Updates of a running share pass through one dispatcher, which ignores them while the
 * second camera is being shared. The actions that toggle, hide or show something carry a condition
 * that decides whether they can run. File actions are asynchronous, because a document's page has
 * to load.
 */
import type { PdfNavigation, ShareActions, ShareFile, ShareMediaUpdate } from '../contracts';
import { asyncAction, syncAction, type ActionFactories } from '../store/defineAction';
import type { ShareMediaInstance } from './ModelShareMedia';

function updateShareMedia(shareMedia: ShareMediaInstance, update: ShareMediaUpdate): Promise<void> | void {
  // The second camera has an owner of its own, and nobody else may end or replace its share.
  if (shareMedia.isSecondCameraShareInProgress) return undefined;
  // The result of the model's method is returned, so that the asynchronous action waits for it and
  // passes on its failure, for example when a stream is completed before any share was begun.
  switch (update.kind) {
    case 'begin':
      return shareMedia.setRequested(update.sourceType);
    case 'complete':
      return shareMedia.setMediaStream(update.stream);
    case 'replace':
      return shareMedia.replaceMediaStream(update.stream);
    case 'fail':
      return shareMedia.setFailed(update.error);
    case 'set-destination':
      return shareMedia.setDestination(update.destination);
    case 'set-priority-stream':
      // An update without a stream takes the priority stream away, and the ordinary one is
      // presented again.
      return shareMedia.replacePriorityMediaStream(update.stream);
    case 'set-capture-audio':
      return shareMedia.setCaptureAudio(update.enabled);
    case 'reset':
      return shareMedia.reset();
    // A kind that is not listed changes nothing.
    default:
      return undefined;
  }
}

/**
 * Builds a synchronous action whose condition and effect both get the share media of the same
 * instance, so the effect can rely on what the condition has checked.
 */
const guarded = (canRun: (shareMedia: ShareMediaInstance) => boolean, run: (shareMedia: ShareMediaInstance) => void) =>
  syncAction(({ instance }) => run(instance.shareMedia), { canRun: ({ instance }) => canRun(instance.shareMedia) });

/**
 * Hiding and showing can run only when they would change the view, whereas toggling the view needs
 * no more than a view that is available.
 */
export const shareActions: ActionFactories<ShareActions> = {
  updateShareMediaReadiness: syncAction(({ instance }, isReady) => instance.shareMedia.setReady(isReady)),
  updateShareMedia: asyncAction(({ instance }, update: ShareMediaUpdate) =>
    updateShareMedia(instance.shareMedia, update),
  ),
  replaceScreenShareSources: syncAction(({ instance: { screenShareForm } }, update) => {
    // An update brings either a list or just a status. A list always counts as synced; a status
    // alone leaves the sources and the selection as they are.
    if ('sources' in update) screenShareForm.setSources(update.sources);
    screenShareForm.setSyncStatus('sources' in update ? 'synced' : update.status);
  }),
  selectScreenShareSource: syncAction(({ instance }, id) => instance.screenShareForm.selectSource(id)),
  setScreenSharePrioritySource: syncAction(({ instance }, source) =>
    instance.screenShareForm.setPrioritySource(source),
  ),
  selectShareResolution: syncAction(({ instance }, id) => instance.selectShareResolution(id)),
  toggleCaptureAudio: guarded(
    (share) => share.isScreenShareAvailable,
    (share) => share.setCaptureAudio(!share.isEnabledCaptureAudio),
  ),
  toggleShareView: guarded(
    (share) => share.isShareViewAvailable,
    (share) => share.setShareViewHidden(!share.isHiddenShareView),
  ),
  hideShareView: guarded(
    (share) => share.isShareViewAvailable && !share.isHiddenShareView,
    (share) => share.setShareViewHidden(true),
  ),
  showShareView: guarded(
    (share) => share.isShareViewAvailable && share.isHiddenShareView,
    (share) => share.setShareViewHidden(false),
  ),
  replaceShareFile: asyncAction(({ instance }, file: ShareFile) => instance.shareFileForm.setFile(file), {
    // The reset also outdates a page that is still loading, so a cancelled file cannot turn up
    // later.
    onCancel: ({ instance }) => instance.shareFileForm.reset(),
  }),
  resetShareFile: asyncAction(({ instance }) => instance.shareFileForm.reset()),
  navigateSharePdfPage: asyncAction(({ instance }, to: PdfNavigation) => instance.shareFileForm.navigate(to)),
};
