/*
 * Runs the recording machine from two sides: the user's start and stop requests, and the recording
 * flag reported by the server. A request makes the machine pending at once, and its answer settles
 * it. A success is also noted in the conference settings, so that a later report to the contrary
 * can count as a change.
 */
import { createAbortableRequest } from '@pelora/async';
import { reactionOf, Store } from '@pelora/framework';

import { PendingChangeAction } from '../PendingChangeAction';
import { type ConferenceRecording, ConferenceRecordingModel } from './ConferenceRecordingModel';
import type { ConferenceRecordingCoreApi, ConferenceRecordingServerApi } from './ports';

type Context = { instance: ConferenceRecording };

export type ConferenceRecordingStore = ReturnType<typeof createConferenceRecordingStore>;

/** Follows what the server reports, and is ahead of it only after a request of its own. */
export function createConferenceRecordingStore({
  coreApi,
  serverApi,
}: {
  coreApi: ConferenceRecordingCoreApi;
  serverApi: ConferenceRecordingServerApi;
}) {
  const startRecording = ({ instance }: Context) =>
    new PendingChangeAction({
      begin() {
        // A new attempt takes away the error that an earlier one may have left.
        coreApi.hideInsufficientStorageSpaceError();
        instance.setPendingStartRecording();
      },
      request: () => createAbortableRequest(serverApi.requestStartRecording),
      succeed() {
        instance.setRecording();
        coreApi.noteRecording(true);
      },
      fail(error) {
        instance.setNotRecording();
        // Only a 507 answer shows a message. After other failures the button just returns to its
        // old state.
        if (serverApi.has507Error(error)) coreApi.showInsufficientStorageSpaceError();
      },
    });

  const stopRecording = ({ instance }: Context) =>
    new PendingChangeAction({
      begin: () => instance.setPendingStopRecording(),
      request: () => createAbortableRequest(serverApi.requestStopRecording),
      succeed() {
        instance.setNotRecording();
        coreApi.noteRecording(false);
      },
      fail: () => instance.setRecording(),
    });

  const followServer = ({ instance }: Context) =>
    coreApi.onChangeRecording({
      callbackStartRecording() {
        // The machine takes an outcome only from a pending state, so the pending event must come
        // first. If it is already RECORDING, it ignores both events, which makes a repeated report
        // harmless.
        instance.setPendingStartRecording();
        instance.setRecording();
      },
      callbackStopRecording() {
        instance.setPendingStopRecording();
        instance.setNotRecording();
      },
    });

  return new Store(() => ConferenceRecordingModel.create(), {
    executableActionFactories: { startRecording, stopRecording },
    reactions: [reactionOf(followServer)],
    // Both are functions, so that an observer which calls them follows the model.
    instanceToPublicAPI: (model) => ({ hasLoading: () => model.isLoading, hasRecording: () => model.isRecording }),
  }).getPublicAPI();
}
