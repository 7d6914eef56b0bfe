/*
 * Derives the answers to the page's questions about one connection from the statuses under
 * `statusesRoot`. The getters build on one another, from single statuses up to unions such as
 * "connecting or in a call", so a change to a low one spreads to those above it. The second group
 * of views takes arguments or chooses a name, and reads the first through `self`. The model's own
 * actions write only the number to call and the group numbers.
 */
import { types, type Instance, type SnapshotIn } from 'mobx-state-tree';

import { StatusesRoot } from './StatusesRoot';

/** The statuses of one connection, and the words in which the page asks about them. */
export const ConnectionStateModel = types
  .model('ConnectionState', {
    statusesRoot: types.optional(StatusesRoot, {}),
    /** The conference of the latest connect-and-call; the call history reads it when the call ends. */
    numberToCallLater: types.maybe(types.string),
    groupCallNumbers: types.array(types.string),
  })
  .views((self) => ({
    /** The waiting room included. */
    get isConfirmedCall() {
      return self.statusesRoot.system.isCallActive();
    },
    get isPurgatoryRoom() {
      return self.statusesRoot.call.isPurgatory();
    },
    get isPurgatoryActive() {
      return this.isPurgatoryRoom;
    },
    // Narrower than the system status of the same name, which also holds in the waiting room.
    get isCallActive() {
      return this.isConfirmedCall && !this.isPurgatoryRoom;
    },
    // Equal to a confirmed call or the waiting room, so it also holds when the room is reported
    // without a confirmed call.
    get isCallOrPurgatory() {
      return this.isCallActive || this.isPurgatoryRoom;
    },
    get isOutgoingCall() {
      return self.statusesRoot.system.isCallConnecting();
    },
    get isCallDisconnecting() {
      return self.statusesRoot.system.isCallDisconnecting();
    },
    get isOutgoingOrConfirmedCall() {
      return this.isOutgoingCall || this.isConfirmedCall;
    },
    // Runs from dialling to the end of hanging up. It is false between a break and the next
    // attempt; `isCallOngoing` covers that gap.
    get isCallInProgress() {
      return this.isOutgoingOrConfirmedCall || this.isCallDisconnecting;
    },
    /** From its placing to its end, with every break in between: a call that is placed again is still the same one. */
    get isCallOngoing() {
      const { callReconnect } = self.statusesRoot;
      // A redial that has run out of attempts or failed for good leaves its status other than
      // idle, yet the call is over. For example, while a redial waits, no call is in progress but
      // the result is true; once the limit is reached it turns false.
      const isGivenUp = callReconnect.isLimitReached() || callReconnect.isErrorTerminal();
      return this.isCallInProgress || !(callReconnect.isIdle() || isGivenUp);
    },
    get isDisconnecting() {
      return self.statusesRoot.system.isDisconnecting();
    },
    get isDisconnected() {
      return self.statusesRoot.system.isDisconnected();
    },
    get isConnecting() {
      return self.statusesRoot.system.isConnecting();
    },
    /** Ready, and no call. */
    get isConnected() {
      return self.statusesRoot.system.isReadyToCall();
    },
    // False during a call, because `isConnected` means ready without one. Use
    // `isConnectAndCallInProgress` where a call should count.
    get isConnectInProgress() {
      return this.isConnecting || this.isConnected;
    },
    get isConnectAndCallInProgress() {
      return this.isConnectInProgress || this.isCallInProgress;
    },
    // A connection that is ready but has no call gives false here, so this is not the opposite of
    // being in a call.
    get isOutOfCall() {
      return this.isDisconnected || this.isConnecting || this.isDisconnecting;
    },
    /** Ready, in a call, or placing a broken call again. */
    get isFurtherConnected() {
      return !this.isOutOfCall && !this.isCallDisconnecting;
    },
    // Also true when the connection already stands ready, not only while it is being made or
    // closed.
    get isBusyToConnect() {
      return this.isConnectInProgress || this.isDisconnecting;
    },
    get isBusyOutgoingCall() {
      return this.isOutgoingCall || this.isCallDisconnecting;
    },
    // Comes to the same as `isCallInProgress`, which contains both parts of `isBusyOutgoingCall`;
    // a confirmed call therefore counts as well.
    get isOutgoingCallInProgress() {
      return this.isBusyOutgoingCall || this.isCallInProgress;
    },
    get isBusyOutgoingConnectAndCall() {
      return this.isBusyToConnect || this.isBusyOutgoingCall;
    },
    // Differs from `isBusyOutgoingConnectAndCall` by the confirmed call, which counts only here.
    get isOutgoingConnectAndCallInProgress() {
      return this.isBusyOutgoingConnectAndCall || this.isOutgoingCallInProgress;
    },
    get isNotAvailableShare() {
      return self.statusesRoot.presentation.isIdle();
    },
    get isRequestedShare() {
      return self.statusesRoot.presentation.isStarting();
    },
    get isActiveShare() {
      return self.statusesRoot.presentation.isActive();
    },
    get shareInProgress() {
      return this.isRequestedShare || this.isActiveShare;
    },
    get incomingIsNotAvailable() {
      return self.statusesRoot.incoming.isIdle();
    },
    get incomingIsAvailable() {
      return self.statusesRoot.incoming.isRinging();
    },
    /** Nobody took it: the caller gave up, the connection broke, or it rang for as long as it may. */
    get incomingIsFailed() {
      const { incoming } = self.statusesRoot;
      return incoming.isFailed() || incoming.isTerminated();
    },
    get incomingIsDeclined() {
      return self.statusesRoot.incoming.isDeclined();
    },
    get incomingCallData() {
      return self.statusesRoot.incoming.remoteCallerData;
    },
    get incomingNumber() {
      return self.statusesRoot.incoming.incomingNumber;
    },
    get incomingDisplayName() {
      return self.statusesRoot.incoming.displayName;
    },
    get sipServerUrl() {
      return self.statusesRoot.connection.sipServerUrl;
    },
    // The address may be known before the server has answered, so it is given out only while the
    // automatic connection is monitoring an established one.
    get reachedServerUrl() {
      return self.statusesRoot.autoConnector.isConnectedMonitoring() ? this.sipServerUrl : undefined;
    },
    get sipServerIp() {
      return self.statusesRoot.connection.sipServerIp;
    },
    get authorizationUser() {
      return self.statusesRoot.connection.authorizationUser;
    },
    get user() {
      return self.statusesRoot.connection.user;
    },
    get displayName() {
      return self.statusesRoot.connection.displayName;
    },
    get isPeerToPeerCall() {
      return self.statusesRoot.call.isP2PCall();
    },
    get room() {
      return self.statusesRoot.call.room;
    },
    get roomOrTargetRoom() {
      return self.statusesRoot.call.roomOrTargetRoom;
    },
    get participantName() {
      return self.statusesRoot.call.participantName;
    },
    get number() {
      return self.statusesRoot.call.number;
    },
    get answer() {
      return self.statusesRoot.call.isAnswered;
    },
    get conferenceToken() {
      return self.statusesRoot.call.token;
    },
    get isDuplexSendingMediaMode() {
      return self.statusesRoot.callSession.isDuplexSendingMediaMode;
    },
    get isAudioOnlyCallType() {
      return self.statusesRoot.callSession.isAudioOnlyType();
    },
    get isAudioPlusContentCallType() {
      return self.statusesRoot.callSession.isAudioPlusContentType();
    },
    get isAudioPlusVideoCallType() {
      return self.statusesRoot.callSession.isAudioPlusVideoType();
    },
    get isAudioCallType() {
      return this.isAudioOnlyCallType || this.isAudioPlusContentCallType;
    },
  }))
  .views((self) => ({
    // With a ready connection and no call, the result is false by default and true when
    // `isConnectCounted` is set. A call in the waiting room counts either way.
    hasCallInProgressOrPurgatory(isConnectCounted = false): boolean {
      return (isConnectCounted ? self.isBusyOutgoingConnectAndCall : self.isBusyOutgoingCall) || self.isCallOrPurgatory;
    },
    // An active share is enough by itself, so a presentation that is already running still counts
    // after the call stops being a participant's.
    hasCallActiveForPresentation(call: { isParticipantOrPresentationMainStreamCall: boolean }): boolean {
      return self.isConfirmedCall && (call.isParticipantOrPresentationMainStreamCall || self.isActiveShare);
    },
    // `??` skips only a missing participant name; an empty one would be returned, unlike in
    // `getName`, where the empty text gives way to the user.
    getAuthorId: () => self.participantName ?? self.user,
    // A connection without a display name reports the empty text.
    getName: () => self.displayName || self.user,
  }))
  .actions((self) => ({
    // Called without a number, it clears the stored one.
    setNumberToCallLater(number?: string) {
      self.numberToCallLater = number;
    },
    setGroupCallNumbers(numbers: readonly string[]) {
      // Replaces the contents and keeps the array itself, so whoever observes it sees the new
      // numbers. The copy leaves the caller's list untouched.
      self.groupCallNumbers.replace([...numbers]);
    },
    resetGroupCallNumbers() {
      self.groupCallNumbers.clear();
    },
  }));

export type ConnectionStateInstance = Instance<typeof ConnectionStateModel>;
/**
 * The input form of the snapshot, in which parts that have a default may be left out.
 */
export type ConnectionStateSnapshot = SnapshotIn<typeof ConnectionStateModel>;
