/*
 * Defines what the share panel can be asked to do, each action as a factory that takes a
 * ShareContext. Work that ends at once goes through syncAction, and work that yields an abortable
 * request goes through requestAction. Both run the work in a MobX batch, so changes it makes
 * synchronously reach observers together. The actions themselves hold no state and pass the call
 * on to the model, the services or the core API.
 */
import type { AbortableRequest } from '@pelora/async';
import { actionOf, AsyncExecutableAction, type ExecutableAction } from '@pelora/framework';
import { noop } from '@pelora/utils';
import { runInAction } from 'mobx';

import type { RequestPictureInPicture } from '../../shared';
import type { ShareContext } from './context';
import type { ShareContentHint, ShareSourceTab } from './model/values';

type Work<Parameters, Result> = (context: ShareContext, parameters: Parameters) => Result;

const syncAction = <Parameters = void>(work: Work<Parameters, void>) =>
  actionOf<ShareContext, Parameters>((context, parameters) => runInAction(() => work(context, parameters)));

/**
 * Takes the work first and the context later, giving a new action object for each context. Only
 * the synchronous part of the work is batched; what the request does afterwards lies outside.
 */
const requestAction =
  <Parameters = void, Result = void>(work: Work<Parameters, AbortableRequest<Result>>) =>
  (context: ShareContext): ExecutableAction<Parameters, Result> =>
    new (class ShareContentAction extends AsyncExecutableAction<ShareContext, Parameters, Result> {
      protected run(parameters: Parameters) {
        return runInAction(() => work(context, parameters));
      }
    })(context);

const ChangeSourceTabAction = (tab: ShareSourceTab) =>
  requestAction(({ instance: { sourceNavigation }, services }) => {
    // Choosing the open tab again gives a request that is already settled, so a running share is
    // not stopped by it.
    if (sourceNavigation.hasSourceTab(tab)) return { promise: Promise.resolve(), abort: noop };
    // The stop is called while the old tab is still set. The tab then changes without waiting for
    // the request, which is returned so that the action ends with it.
    const request = services.shareSession.stop();
    sourceNavigation.setSourceTab(tab);
    return request;
  });

/**
 * The request for picture-in-picture has an abort that does nothing, so it runs to its own end
 * once made.
 */
export const shareContentActions = {
  openShare: syncAction(({ dependencies }) => dependencies.coreApi.openShare()),
  hideWorkspaceBottom: syncAction(({ dependencies }) => dependencies.coreApi.hideWorkspaceBottom()),
  changeToDesktop: ChangeSourceTabAction('desktop'),
  changeToVideo: ChangeSourceTabAction('video'),
  clearVideoSource: requestAction(({ services }) => services.shareSession.stop()),
  selectVideoSource: syncAction(({ instance: { shareSession }, services }, [file]: readonly File[]) => {
    // An empty list gives no file and changes nothing. A share that is starting or running keeps
    // its source.
    if (!file || shareSession.isSessionActive) return;
    services.videoSource.select(file);
    // Takes the machine back to NO_SOURCE, so a requester set for the former source cannot be
    // started after the new choice.
    shareSession.reset();
  }),
  refuseVideoSource: syncAction(({ services }, file: File) => services.videoSource.refuse(file)),
  attachVideoPlayer: syncAction(({ services }, host: HTMLElement | undefined) =>
    services.videoSource.attachPlayer(host),
  ),
  selectDesktopSource: syncAction(({ dependencies }, id: string) => dependencies.coreApi.selectSource(id)),
  selectResolution: syncAction(({ dependencies }, id: string) => dependencies.coreApi.selectResolution(id)),
  setContentHint: syncAction(({ instance }, hint: ShareContentHint) => instance.shareSettings.setContentHint(hint)),
  toggleSendAsMainVideo: syncAction(({ instance }) => instance.shareSettings.toggleSendAsMainVideo()),
  toggleCaptureAudio: syncAction(({ services }) => services.shareAudio.toggleCaptureAudio()),
  startShare: requestAction(({ services }) => services.shareSession.start()),
  requestPictureInPicture: requestAction(({ dependencies }, request: Parameters<RequestPictureInPicture>[0]) => ({
    promise: dependencies.coreApi.requestPictureInPicture(request),
    abort: noop,
  })),
};
