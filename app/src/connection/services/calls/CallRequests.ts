/*
 * Places outgoing calls, answers incoming ones, or connects first and then calls, and hands back a
 * promise with an abort for each. An outgoing call hangs up an earlier one, begins a generation in
 * the shared CallLifecycle, gathers the media and headers, and then goes to the facade; an answer
 * does the same without the hang-up. The generation ties the steps together: the cancel methods
 * close or invalidate it, and steps that resume after a wait look at it before they go on. It
 * therefore has to begin before media is requested or handlers are made.
 */
import { CancelableRequest, createCancelError, createLeadingDebounce, type AbortableRequest } from '@pelora/async';
import { OperationRelevance } from '@pelora/framework';
import { noop } from '@pelora/utils';
import {
  getExtraHeaders,
  type AnswerParameters,
  type CallToServerParameters,
  type SipConnectorFacade,
} from '@pelora/voxlane';

import type { CallRequestParameters, CallResult } from '../../contracts';
import { hasCallerGivenUp, hasIgnorableError } from '../../failures';
import type { ConnectionStateInstance } from '../../model/ConnectionStateModel';
import type { ConnectionStateCoreApi } from '../../ports';
import type { ConnectRequests } from '../connect/ConnectRequests';
import type { CallUserMediaService } from '../media/CallUserMediaService';
import type { MediaStateSender } from '../media/MediaStateSender';
import { CallLifecycle, type CallGeneration } from './CallLifecycle';

/** A button that is pressed twice within this time acts once. */
const DEBOUNCE_MS = 300;

/** A screen's picture: text has to stay readable, however slow it gets. */
const DETAIL = { contentHint: 'detail', degradationPreference: 'maintain-resolution' } as const;

type Inputs = {
  model: ConnectionStateInstance;
  coreApi: Pick<ConnectionStateCoreApi, 'userMedia' | 'getCallContext' | 'effects'>;
  facade: SipConnectorFacade;
  connects: ConnectRequests;
  callUserMediaService: CallUserMediaService;
  mediaStateSender: MediaStateSender;
  getServerUrl: () => string;
  reportError: (error: unknown) => void;
};

/** Places and answers calls. Of each kind of request only the newest counts. */
export class CallRequests {
  /**
   * The field initializers read this.inputs, so the constructor's parameter property has to be
   * assigned before they run. A build setting that turns this order round would break the class.
   */
  private readonly callLifecycle = new CallLifecycle(this.inputs.coreApi.userMedia.mediaStreamForCallRequester, () =>
    this.inputs.callUserMediaService.stop(),
  );
  /**
   * A cancel makes the id of a running start stale, so its next check stops it.
   */
  private readonly connectAndCallStarts = new OperationRelevance();

  private readonly callRequester = new CancelableRequest(this.placeCall.bind(this), { moduleName: 'callToServer' });
  private readonly answerRequester = new CancelableRequest(this.runAnswer.bind(this), { moduleName: 'answer' });
  private readonly connectAndCallRequester = new CancelableRequest(this.runConnectAndCall.bind(this), {
    moduleName: 'connectAndCallToServerRequester',
    // The start's id goes stale first, so a connect that settles during the cancel can't lead on
    // to a call. The connection, the call and the stream follow, as the start may have reached any
    // of these stages.
    afterCancelRequest: () => {
      this.connectAndCallStarts.cancelOperations();
      this.inputs.connects.cancelConnect();
      this.inputs.connects.cancelAutoConnect();
      this.callRequester.cancelRequest();
      this.callLifecycle.releaseStream();
    },
  });

  /**
   * The start is wrapped inside the debounce, so a press that is dropped neither begins a call nor
   * reports a failure.
   */
  readonly call = createLeadingDebounce(
    (parameters: CallRequestParameters) => this.toRequest(this.runCall(parameters), () => this.cancelCall()),
    DEBOUNCE_MS,
  );
  readonly answer = createLeadingDebounce(
    () => this.toRequest(this.startAnswer(), () => this.cancelAnswer()),
    DEBOUNCE_MS,
  );
  readonly connectAndCall = createLeadingDebounce(
    (parameters: CallRequestParameters) =>
      this.toRequest(this.connectAndCallRequester.request(parameters), () => this.cancelConnectAndCall()),
    DEBOUNCE_MS,
  );

  constructor(private readonly inputs: Inputs) {}

  cancelCall(): void {
    // Closing the lifecycle reaches a start that still waits for its media. Nothing has been
    // requested from callRequester at that point, so cancelling the requester alone would miss it.
    this.callLifecycle.close();
    this.call.cancel();
    this.callRequester.cancelRequest();
  }

  cancelAnswer(): void {
    this.callLifecycle.close();
    this.answer.cancel();
    // Unlike a call, an answer runs inside its requester from before the media is asked for, so
    // this cancel covers that wait too.
    this.answerRequester.cancelRequest();
  }

  /** Leaves the connection, and a call that is up already. */
  cancelPendingConnectAndCall(): void {
    this.callLifecycle.invalidate();
    this.connectAndCall.cancel();
    this.connectAndCallRequester.cancelRequest();
  }

  cancelConnectAndCall(): void {
    // The pending start goes first, or it could place a call while the hang-up below is under way.
    this.cancelPendingConnectAndCall();
    // The user takes it back. If only its connection went, it would count as broken.
    if (this.inputs.facade.sipConnector.requestedCall) void this.endCall();
    // Neither this nor the hang-up is awaited. Both swallow the facade's failure, so no rejection
    // is left unhandled.
    void this.inputs.connects.stopAutoConnect();
  }

  cancelAll(): void {
    // Calls neither endCall nor stopAutoConnect, which is the difference from
    // cancelConnectAndCall.
    this.cancelPendingConnectAndCall();
    this.cancelCall();
    this.cancelAnswer();
  }

  /**
   * Reports the start's failure, once. An abort ends a call that rings already, which would otherwise come up without its
   * camera; one after the start is over does nothing.
   */
  private toRequest(start: Promise<CallResult>, cancel: () => void): AbortableRequest<CallResult> {
    // Turns false as soon as the start settles and before its failure is reported, so an abort
    // made from within reportError does nothing.
    let isPending = true;
    const promise = start
      .finally(() => (isPending = false))
      .catch((error: unknown) => {
        this.inputs.reportError(error);
        throw error;
      });
    const abort = () => {
      if (!isPending) return;
      // Read before cancel(), which cancels these requesters and could change the answer.
      const isRinging = this.callRequester.requested || this.answerRequester.requested;
      cancel();
      if (isRinging && this.inputs.facade.sipConnector.requestedCall) void this.endCall();
    };
    return { promise, abort };
  }

  private endCall(): Promise<void> {
    // A failed hang-up is ignored, because the callers either go on to a new call or don't wait
    // for the outcome.
    return this.inputs.facade.hangUp().catch(noop);
  }

  /** The connector keeps one call: an earlier one would go on, microphone and all, where nobody can hang it up. */
  private async endEarlierCall(): Promise<void> {
    const { model, facade } = this.inputs;
    // A call that is only requested, or is reconnecting, counts as much as an active one. With
    // none of the three, no hang-up is sent.
    const { requestedCall, isCallActive } = facade.sipConnector;
    if (requestedCall || isCallActive || model.statusesRoot.system.isCallReconnecting()) await this.endCall();
  }

  /** Once a call has begun, its end tells the user what became of it. Before that, only the failure can. */
  private async placeCall(parameters: CallToServerParameters): Promise<CallResult> {
    const { facade } = this.inputs;
    let hasBegun = false;
    // Listens before the call is placed. An event missed here would make the failure of a begun
    // call look like a failed start.
    const stopListening = facade.on('call:start-call', () => (hasBegun = true));
    try {
      return await facade.callToServer(parameters);
    } catch (error) {
      // Resolving to undefined keeps toRequest from reporting a failure on top of the call's own
      // end.
      if (hasBegun) return undefined;
      throw error;
    } finally {
      stopListening();
    }
  }

  private async runConnectAndCall(parameters: CallRequestParameters): Promise<CallResult> {
    const startId = this.connectAndCallStarts.startOperation();
    this.inputs.model.setNumberToCallLater(parameters.conference);
    // The check runs after each of the two waits in connectForCall, so a start that was cancelled
    // during either one doesn't reach runCall.
    await this.inputs.connects.connectForCall(parameters.conference, () =>
      this.connectAndCallStarts.checkCancellation(startId),
    );
    // Goes past the debounced call, so a press on that button shortly before can't swallow this
    // one.
    return this.runCall(parameters);
  }

  private async runCall(parameters: CallRequestParameters): Promise<CallResult> {
    const { conference } = parameters;
    if (!conference) throw new Error('Invalid conference');
    try {
      // Not awaited yet: the hang-up goes out before begin(), and the media is prepared while it
      // runs. The new call waits for both.
      const earlierCallEnded = this.endEarlierCall();
      const generation = this.begin(conference);
      const [call] = await Promise.all([this.prepareCall(generation, parameters), earlierCallEnded]);
      // The hang-up can take longer than the media, and the call may have been given up in
      // between.
      if (!generation.isActive()) return undefined;
      // Taken once, when the call is placed, so each redial compares the current profile with the
      // account this call started from.
      const account = this.getAccount();
      const getCallParameters = (signal: AbortSignal) => this.prepareRedial(parameters, account, signal);
      return await this.callRequester.request({ ...call, conference, getCallParameters });
    } catch (error) {
      if (hasIgnorableError(error)) return undefined;
      throw error;
    }
  }

  /** Each attempt to place a broken call again is a call of its own, with the picture and the mutes of that moment. */
  private prepareRedial(parameters: CallRequestParameters, account: string, signal: AbortSignal) {
    this.requireIceServers();
    // The user has changed the profile meanwhile, and on another server that number is somebody else's.
    if (this.getAccount() !== account) {
      void this.endCall();
      throw createCancelError('CallRequests');
    }
    // The handlers made below belong to this new generation, not to the one of the broken call.
    // The effect before a call runs again with each attempt.
    const generation = this.begin(parameters.conference);
    // An aborted attempt may still be waiting for its media; with the generation closed,
    // prepareMedia rejects instead of handing it over.
    signal.addEventListener('abort', () => generation.close());
    return this.prepareCall(generation, parameters);
  }

  private getAccount(): string {
    const { user = '', sipServerUrl } = this.inputs.model;
    // An undefined user gives an empty name, so two guests on the same server compare as equal,
    // while another server makes them differ.
    return `${user}@${sipServerUrl}`;
  }

  private async prepareCall(generation: CallGeneration, caller: CallRequestParameters) {
    const media = await this.prepareMedia(generation);
    // Read after the media has arrived, so a context that changed during the wait decides the
    // settings. Spreading a false isDetail adds nothing.
    const { isPresentationCall, isScreenShareVideoSource } = this.inputs.coreApi.getCallContext();
    const isDetail = isPresentationCall || isScreenShareVideoSource;
    return { ...media, ...this.createHandlers(generation, caller), ...(isDetail && DETAIL) };
  }

  private async startAnswer(): Promise<CallResult> {
    const { model, getServerUrl, reportError } = this.inputs;
    // These checks stand outside the try, so their errors reject and toRequest reports them.
    // Failures of the answer itself are reported in the catch below and resolve to undefined,
    // which keeps each to one report.
    if (!getServerUrl()) throw new Error('Invalid sipServerUrl');
    this.requireIceServers();
    if (!model.incomingNumber) throw new Error('Invalid conference');
    const generation = this.begin(model.incomingNumber);
    try {
      return await this.answerRequester.request(generation);
    } catch (error) {
      generation.close();
      if (!hasCallerGivenUp(error)) reportError(error);
      return undefined;
    }
  }

  private async runAnswer(generation: CallGeneration): Promise<CallResult> {
    const { model } = this.inputs;
    // Kept from before the wait, as the model may name another caller once the media is there.
    const { incomingNumber } = model;
    const media = await this.prepareMedia(generation);
    // While the camera opened, the caller may have given up, or another may have taken that place.
    if (!model.incomingIsAvailable || model.incomingNumber !== incomingNumber) generation.close();
    // Covers both the close above and a cancel during the wait. The answer then resolves to
    // undefined without an error.
    if (!generation.isActive()) return undefined;
    // Only a presentation call gets the detail settings here; prepareCall also gives them to a
    // screen share.
    const { isPresentationCall } = this.inputs.coreApi.getCallContext();
    return this.inputs.facade.answerToIncomingCall({
      ...media,
      ...this.createHandlers(generation),
      ...(isPresentationCall ? DETAIL : { degradationPreference: 'balanced' }),
    });
  }

  private requireIceServers(): void {
    if (!this.inputs.model.statusesRoot.connection.iceServers) throw new Error('Invalid iceServers');
  }

  private begin(number: string): CallGeneration {
    // Checked before the lifecycle is touched, so a failure leaves the current generation as it
    // was.
    this.requireIceServers();
    const generation = this.callLifecycle.begin();
    this.inputs.callUserMediaService.onBeforeProgressCall();
    this.inputs.coreApi.effects?.callProgress?.onBeforeProgressCall?.(number);
    return generation;
  }

  /** Rejects with the cancel error when the call was given up meanwhile. */
  private async prepareMedia(generation: CallGeneration): Promise<AnswerParameters> {
    const { model, coreApi, facade, mediaStateSender } = this.inputs;
    const { iceServers, remoteAddress } = model.statusesRoot.connection;
    const mediaStream = await coreApi.userMedia.mediaStreamForCallRequester
      .request(coreApi.getCallContext())
      .catch((error: unknown) => {
        // A failure that comes after the call was given up is dropped here, and the check below
        // turns it into the cancel error. Late success and late failure thus end alike.
        if (!generation.isActive()) return undefined;
        // No call will follow, so the generation must not stay active.
        generation.close();
        throw error;
      });
    if (!generation.isActive()) throw createCancelError('CallRequests');
    const { sessionId, isPresentationCall } = coreApi.getCallContext();
    // Taken after the wait, so a microphone switched off while the camera opened is already muted
    // in the headers: isEnabledMic false gives isMutedAudio true.
    const { isEnabledMic, isEnabledCam } = mediaStateSender.takeState();
    const extraHeaders = getExtraHeaders({
      isMutedAudio: !isEnabledMic,
      isMutedVideo: !isEnabledCam,
      // A broken call is placed again before its account is registered anew.
      isRegistered: facade.sipConnector.isRegisterConfig,
      isPresentationCall,
      remoteAddress,
      sessionId,
    });
    return { mediaStream, extraHeaders, iceServers };
  }

  /**
   * Progress handlers act while their generation is active, the two for an ending go through
   * atEnd. An answer passes no caller, hence the empty default.
   */
  private createHandlers(generation: CallGeneration, caller: Omit<CallRequestParameters, 'conference'> = {}) {
    const { callUserMediaService: media, coreApi } = this.inputs;
    const effects = coreApi.effects?.callProgress;
    return {
      onEnterConference: generation.whileActive((progress: { isSuccessProgressCall: boolean }) => {
        // The media service is told before the effects, here and in the next two handlers.
        media.onEnterConference(progress);
        effects?.onEnterConference?.(progress);
      }),
      onSuccessProgressCall: generation.whileActive((progress: { isPurgatory: boolean }) => {
        media.onSuccessProgressCall(progress);
        effects?.onSuccessProgressCall?.(progress);
      }),
      onEnterPurgatory: generation.whileActive(() => {
        media.onEnterPurgatory();
        effects?.onEnterPurgatory?.();
      }),
      onFinishProgressCall: generation.whileActive(() => effects?.onFinishProgressCall?.()),
      onFailProgressCall: generation.atEnd(() => {
        effects?.onFailProgressCall?.();
        caller.onFailProgressCall?.();
      }),
      onEndedCall: generation.atEnd(() => {
        effects?.onEndedCall?.();
        caller.onEndedCall?.();
      }),
    };
  }
}
