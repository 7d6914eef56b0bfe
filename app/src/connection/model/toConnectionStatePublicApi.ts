import type { ConnectionStateInstance } from './ConnectionStateModel';

/** Each function reads the model at that moment, so observers that call it are tracked. */
export function toConnectionStatePublicApi(model: ConnectionStateInstance) {
  return {
    /** False in the waiting room. */
    hasCallActive: () => model.isCallActive,
    hasCallOrPurgatory: () => model.isCallOrPurgatory,
    hasCallInProgressOrPurgatory: (isConnectCounted?: boolean) => model.hasCallInProgressOrPurgatory(isConnectCounted),
    hasPurgatoryActive: () => model.isPurgatoryActive,
    hasPurgatoryRoom: () => model.isPurgatoryRoom,
    hasOutgoingOrConfirmedCall: () => model.isOutgoingOrConfirmedCall,
    hasCallInProgress: () => model.isCallInProgress,
    hasConnectInProgress: () => model.isConnectInProgress,
    hasConnectAndCallInProgress: () => model.isConnectAndCallInProgress,
    /** A broken call is being placed again. Meanwhile no other question here tells of a call. */
    hasRedial: () => model.statusesRoot.system.isCallReconnecting(),
    /** From its placing to its end. Breaks don't interrupt it, not for a moment. */
    hasOngoingCall: () => model.isCallOngoing,
    hasOutOfCall: () => model.isOutOfCall,
    /** Ready, in a call, or placing a broken call again. */
    hasFurtherConnected: () => model.isFurtherConnected,
    hasDisconnecting: () => model.isDisconnecting,
    hasDisconnected: () => model.isDisconnected,
    hasConnecting: () => model.isConnecting,
    /** Ready, and no call. */
    hasConnected: () => model.isConnected,
    hasOutgoingCall: () => model.isOutgoingCall,
    /** The waiting room included. */
    hasConfirmedCall: () => model.isConfirmedCall,
    hasCallDisconnecting: () => model.isCallDisconnecting,
    hasNotAvailableShare: () => model.isNotAvailableShare,
    hasRequestedShare: () => model.isRequestedShare,
    hasActiveShare: () => model.isActiveShare,
    hasIncomingNotAvailable: () => model.incomingIsNotAvailable,
    hasIncomingAvailable: () => model.incomingIsAvailable,
    hasIncomingFailed: () => model.incomingIsFailed,
    hasIncomingDeclined: () => model.incomingIsDeclined,
    hasShareInProgress: () => model.shareInProgress,
    hasPeerToPeerCall: () => model.isPeerToPeerCall,
    hasDuplexSendingMediaMode: () => model.isDuplexSendingMediaMode,
    hasAudioOnlyCallType: () => model.isAudioOnlyCallType,
    hasAudioPlusContentCallType: () => model.isAudioPlusContentCallType,
    hasAudioPlusVideoCallType: () => model.isAudioPlusVideoCallType,
    hasAudioCallType: () => model.isAudioCallType,
    hasBusyToConnect: () => model.isBusyToConnect,
    hasBusyOutgoingCall: () => model.isBusyOutgoingCall,
    hasOutgoingCallInProgress: () => model.isOutgoingCallInProgress,
    hasBusyOutgoingConnectAndCall: () => model.isBusyOutgoingConnectAndCall,
    hasOutgoingConnectAndCallInProgress: () => model.isOutgoingConnectAndCallInProgress,
    getIncomingCallData: () => model.incomingCallData,
    /** Also while that server is only being tried: it comes and goes with each attempt. */
    getSipServerUrl: () => model.sipServerUrl,
    /**
     * Of the connection that is kept up by itself: from the registration until it is given up, also while a lost socket
     * opens again.
     */
    getReachedServerUrl: () => model.reachedServerUrl,
    getSipServerIp: () => model.sipServerIp,
    getIncomingNumber: () => model.incomingNumber,
    getIncomingDisplayName: () => model.incomingDisplayName,
    getRoom: () => model.room,
    getRoomOrTargetRoom: () => model.roomOrTargetRoom,
    /** The other side called. */
    getAnswer: () => model.answer,
    getParticipantName: () => model.participantName,
    getNumber: () => model.number,
    getConferenceToken: () => model.conferenceToken,
    getAuthorizationUser: () => model.authorizationUser,
    getUser: () => model.user,
    getDisplayName: () => model.displayName,
    getName: () => model.getName(),
    getAuthorId: () => model.getAuthorId(),
    getNumberToCallLater: () => model.numberToCallLater,
    getGroupCallNumbers: () => [...model.groupCallNumbers],
    /** Never holds the password. */
    getConnectionSnapshot: () => model.statusesRoot.connectionSnapshot,
    getAutoConnectorSnapshot: () => model.statusesRoot.autoConnectorSnapshot,
    getCallReconnectSnapshot: () => model.statusesRoot.callReconnectSnapshot,
    getCallSnapshot: () => model.statusesRoot.callSnapshot,
    getCallSessionSnapshot: () => model.statusesRoot.callSessionSnapshot,
    getIncomingSnapshot: () => model.statusesRoot.incomingSnapshot,
    getPresentationSnapshot: () => model.statusesRoot.presentationSnapshot,
    getSystemSnapshot: () => model.statusesRoot.systemSnapshot,
  };
}
