import type { ExecutableAction, StorePublicApi } from '@pelora/framework';

import type { CallResult, ConnectionState } from '../connection';

export type CallOrder = { connection: ConnectionState; conference: string };

type CallMediaState = {
  hasStarted(): boolean;
  hasCallStartInProgress(): boolean;
};

/** A run that is cancelled reports to `onError`, with an error that `isCancellation` knows. */
export type CallMediaActions = {
  muteCamera: ExecutableAction;
  /** In an audio call of the given connection it waits for the server's permission. */
  unmuteCamera: ExecutableAction<{ connection?: ConnectionState } | void>;
  stopSecondCamera: ExecutableAction;
  startSecondCamera: ExecutableAction;
  /** Ends the calls that stand in the way first. Gives nothing when that caller doesn't ring any more. */
  answerIncomingCall: ExecutableAction<void, CallResult>;
  /** The same, and then mutes and enters full screen as the settings say. */
  autoAnswerIncomingCall: ExecutableAction<void, CallResult>;
  /** Takes the place of a call that is being started. */
  callToServer: ExecutableAction<CallOrder, CallResult>;
  /** Refused while a call is being started. */
  connectAndCallToServer: ExecutableAction<CallOrder, CallResult>;
  hangUpCall: ExecutableAction;
  /** Gives up the start or the answer, also one that rings already. A call that is up stays. */
  cancelCallStart: ExecutableAction;
  start: ExecutableAction;
  shutdown: ExecutableAction;
};

/** Binds the connections to camera and microphone. It owns neither side. */
export type CallMediaCoordinator = StorePublicApi<CallMediaState, CallMediaActions>;
