/*
 * Maps each command name to a function that builds the command for a given connection context.
 * Most entries are a short piece of work inside a helper, and the choice of helper decides what an
 * abort does and when the work starts. Subscriptions have two helpers of their own, one for
 * connector events and one for watching the model, and both yield a command whose result is the
 * function that stops listening. Three entries build their own command class, because they need a
 * validator, a longer flow or an extra method.
 */
import { createAbortableRequest, type AbortableRequest } from '@pelora/async';
import { noop } from '@pelora/utils';

import type { ConnectionContext, ConnectionServices } from '../context';
import type { ConnectionCommands } from '../contracts';
import { toUnabortable } from '../failures';
import type { ConnectionStateInstance } from '../model/ConnectionStateModel';
import {
  subscribeConferenceRoom,
  subscribeEnterConference,
  subscribeParticipantRole,
  subscribeRoom,
  subscribeSpectatorRole,
  subscribeUseLicense,
} from '../model/subscribers';
import type { SipConnectionService } from '../services/SipConnectionService';
import { ConnectAndCallCommand } from './ConnectAndCallCommand';
import { ConnectionStateSubscriptionCommand, DelegatingCommand } from './ConnectionStateCommand';
import { FetchInfoAndConnectCommand } from './FetchInfoAndConnectCommand';
import { SendDialToneCommand } from './SendDialToneCommand';

/**
 * Lets an entry take any service by name, such as `groupCallService`, next to the short names
 * `sip` and `model`.
 */
type Tools = ConnectionServices & { sip: SipConnectionService; model: ConnectionStateInstance };
/**
 * The parameters come second, so work that needs none can leave them out, as `answer` does.
 * `Result` is a request, a promise or a plain value, depending on the helper that wraps the work.
 */
type Work<Parameters, Result> = (tools: Tools, parameters: Parameters) => Result;

/** The service says what an abort does. */
function direct<Parameters, Result>(work: Work<Parameters, AbortableRequest<Result>>) {
  // Runs once for each command that is built, while `work` runs at each execution. A flag such as
  // `shouldDisconnectAfterCall` in `hangUp` is therefore read afresh every time. If the work
  // throws at once, `run` in the base class turns that into a rejection, so entries need no
  // handling of their own.
  return (context: ConnectionContext) => {
    // The references are copied when the command is built, so a service that is replaced in the
    // context later would not be seen by this command.
    const tools = { ...context.services, sip: context.services.sipConnectionService, model: context.instance };
    return new DelegatingCommand(context, (parameters: Parameters) => work(tools, parameters));
  };
}

/** Runs to its end whatever the caller does. */
const plain = <Parameters, Result>(work: Work<Parameters, Promise<Result> | Result>) =>
  direct<Parameters, Result>((tools, parameters) => toUnabortable(Promise.resolve(work(tools, parameters))));

/** An abort releases the caller, while the work goes on. */
const abortable = <Parameters, Result>(work: Work<Parameters, Promise<Result>>) =>
  direct<Parameters, Result>((tools, parameters) => createAbortableRequest(() => work(tools, parameters)));

/** Runs after the code that executed it. */
const deferred = <Parameters, Result>(work: Work<Parameters, Result>) =>
  plain<Parameters, Result>((tools, parameters) => Promise.resolve().then(() => work(tools, parameters)));

/** Listens to the connector. */
function subscription<Listener>(subscribe: (sip: SipConnectionService, listener: Listener) => () => void) {
  // Here the service is looked up when the command runs, not when it is built. The listener is the
  // command's parameter, so one command can be executed with different listeners.
  return (context: ConnectionContext) =>
    new ConnectionStateSubscriptionCommand(context, (listener: Listener) =>
      subscribe(context.services.sipConnectionService, listener),
    );
}

/** Watches the statuses. */
function tracked<Listener>(subscribe: (model: ConnectionStateInstance, listener: Listener) => () => void) {
  // Without an active lifecycle nothing is watched: the command still succeeds and hands out a
  // `noop`, and the listener stays silent even if a lifecycle begins later, until the caller
  // subscribes again. With one, the stop function goes through `trackSubscriber`, so the service
  // knows of the watcher, and the caller gets what that returns.
  return (context: ConnectionContext) =>
    subscription<Listener>((sip, listener) =>
      sip.hasActiveLifecycle() ? sip.trackSubscriber(subscribe(context.instance, listener)) : noop,
    )(context);
}

/**
 * The mapped type ties every entry to its contract. A command added to `ConnectionCommands`
 * without a factory here, or with one of the wrong type, does not compile.
 */
export const commandFactories: {
  [Name in keyof ConnectionCommands]: (context: ConnectionContext) => ConnectionCommands[Name];
} = {
  connectToServer: direct(({ sip }, parameters) => sip.connectToServer(parameters ?? undefined)),
  callToServer: direct(({ sip }, parameters) => sip.callToServer(parameters)),
  // Has a class because it overrides the validator, which a `DelegatingCommand` has no parameter
  // for.
  connectAndCallToServer: (context) => new ConnectAndCallCommand(context),
  answer: direct(({ sip }) => sip.answer()),
  hangUp: plain(({ sip, temporaryCallService }) =>
    (sip.shouldDisconnectAfterCall ? temporaryCallService : sip).hangUp(),
  ),
  disconnectFromServer: plain(({ sip }) => sip.disconnectFromServer()),
  // Keeps an abort flag for each run and answers `false` for most failures, which is more than the
  // helpers do.
  fetchInfoAndConnectToServer: (context) => new FetchInfoAndConnectCommand(context),
  cancelMeeting: direct(({ groupCallService }, meeting) => groupCallService.cancelMeeting(meeting)),
  stopGroupCallConference: direct(({ groupCallService }, conference) => groupCallService.stopConference(conference)),
  stopGroupCallConferenceWhenOfflineModerators: direct(({ groupCallService }, conference) =>
    groupCallService.stopWhenOfflineModerators(conference),
  ),
  startAutoConnect: direct(({ sip }) => sip.startAutoConnect()),
  stopAutoConnect: plain(({ sip }) => sip.stopAutoConnect()),
  restartAutoConnect: plain(({ sip }) => sip.restartAutoConnect()),
  sendMediaState: plain(({ sip }) => sip.sendMediaState()),
  sendVideoTrack: direct(({ sip }, parameters) => sip.sendVideoTrack(parameters)),
  shutdown: direct(({ sip, temporaryCallService }) => {
    // Must come before the shutdown, so that a temporary call start still under way is already
    // invalid when the service begins to close.
    temporaryCallService.invalidateCallStart();
    return sip.shutdown();
  }),
  setNumberToCallLater: deferred(({ model }, number) => model.setNumberToCallLater(number ?? undefined)),
  setGroupCallNumbers: deferred(({ model }, numbers) => model.setGroupCallNumbers(numbers)),
  resetGroupCallNumbers: deferred(({ model }) => model.resetGroupCallNumbers()),
  waitForSelectedChannels: direct(({ sip }) => sip.waitForSelectedChannels()),
  sendSelectedChannels: abortable(({ sip }, channels) => sip.sendSelectedChannels(channels)),
  refuseConferenceToken: plain(({ sip }, token) => sip.connector.refuseConferenceToken(token)),
  setRecvQuality: abortable(({ sip }, quality) => sip.facade.sipConnector.setRecvQuality(quality)),
  declineIncomingCall: abortable(({ sip }) => sip.facade.declineToIncomingCall()),
  // Promise callers need its `request`, which the commands made by the helpers do not have.
  sendDialTone: (context) => new SendDialToneCommand(context),
  requestCameraPermission: abortable(({ sip }) => sip.facade.askPermissionToEnableCam()),
  startPresentation: abortable(({ sip }, parameters) => sip.facade.startPresentation(parameters)),
  updatePresentation: abortable(({ sip }, parameters) => sip.facade.updatePresentation(parameters)),
  stopPresentation: abortable(({ sip }) => sip.facade.stopPresentation()),
  getRecvQuality: deferred(({ sip }) => (sip.hasActiveLifecycle() ? sip.connector.getRecvQuality() : undefined)),

  subscribeSelectedChannelsChanged: subscription((sip, listener) => sip.subscribeSelectedChannelsChanged(listener)),
  subscribeChangeConferenceRoleToParticipant: tracked(subscribeParticipantRole),
  subscribeChangeConferenceRoleToSpectator: tracked(subscribeSpectatorRole),
  subscribeChangeConferenceRoom: tracked(subscribeConferenceRoom),
  subscribeChangeRoom: tracked(subscribeRoom),
  subscribeEnterConference: tracked(subscribeEnterConference),
  subscribeMoveToParticipants: subscription((sip, { onMove }) =>
    sip.subscribe('api:participant:move-request-to-participants', () => onMove()),
  ),
  subscribeMoveToSpectators: subscription((sip, { onMoveWithAvailableSendingMedia, onMoveWithoutSendingMedia }) =>
    sip.subscribe('api:participant:move-request-to-spectators', ({ isAvailableSendingMedia }) =>
      isAvailableSendingMedia ? onMoveWithAvailableSendingMedia() : onMoveWithoutSendingMedia(),
    ),
  ),
  subscribeUseLicense: tracked(subscribeUseLicense),
  subscribeRecvQualityAvailability: subscription((sip, listener) => {
    // Two events feed one listener: a session that starts gives `true`, one that ends gives
    // `false`. The listener gets no value from this code at the moment of subscribing.
    const stopStarted = sip.subscribe('call:recv-session-started', () => listener(true));
    const stopEnded = sip.subscribe('call:recv-session-ended', () => listener(false));
    // Both subscriptions have to end together, since this one function serves as the command's
    // result and as its abort. If either were left out, its event would go on calling a listener
    // that the caller believes is gone.
    return () => {
      stopStarted();
      stopEnded();
    };
  }),
  subscribeRecvQualityChanged: subscription((sip, listener) =>
    sip.subscribe('call:recv-quality-changed', ({ quality, effectiveQuality }) =>
      listener({ quality, effectiveQuality }),
    ),
  ),
  subscribeWordRequestAccepted: subscription((sip, listener) =>
    sip.subscribe('api:participation:accepting-word-request', listener),
  ),
  subscribeWordRequestRejected: subscription((sip, listener) =>
    sip.subscribe('api:participation:cancelling-word-request', listener),
  ),
  subscribePresentationStoppedByServerCommand: subscription((sip, listener) =>
    sip.subscribe('stopped-presentation-by-server-command', () => listener()),
  ),
  subscribeCameraStoppedByServerCommand: subscription((sip, listener) =>
    sip.subscribe('api:admin:stop-main-cam', () => listener()),
  ),
};
