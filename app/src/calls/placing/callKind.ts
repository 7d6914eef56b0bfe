/*
 * Decides whether what has been dialled can be called, and as which kind of caller. The predicates
 * read the dialled call, the settings and the user connection anew each time they are asked. The
 * function built from them puts their answers in a fixed order, where the first match wins:
 * refusals first, then the account, the anonymous user and the address.
 */
import { isSameServerOrigin } from '@pelora/auth-service';

import type { ConnectionState } from '../../connection';
import type { ConnectionSettings } from '../../connection-profiles';
import type { DialedCall, KindOfCall } from '../contracts';

/** All observable, and all about what has been dialled. */
export type CallPredicates = Record<
  | 'hasPossibleCallByAuthorizedUser'
  | 'hasPossibleCallByAnonymousUser'
  | 'hasPossibleCallByUrlOrIp'
  | 'hasCallToOwnNumber'
  | 'hasBusyOutgoingCall'
  | 'hasDifferentServer',
  () => boolean
>;

type Sources = {
  dialed: DialedCall;
  settings: Pick<
    ConnectionSettings,
    'isRegisteredUser' | 'isValidForConnectionWithoutRegister' | 'displayName' | 'sipServerUrl'
  >;
  getUserState: () => Pick<ConnectionState['state'], 'getSipServerUrl' | 'hasFurtherConnected' | 'getUser'> | undefined;
  hasBusyOutgoingCall: () => boolean;
};

export function createCallPredicates({ dialed, settings, getUserState, hasBusyOutgoingCall }: Sources): CallPredicates {
  // Without a dialled server there is no difference: the call then counts as one to the server in
  // the settings.
  const hasDifferentServer = () =>
    Boolean(dialed.sipServerUrl) && !isSameServerOrigin(dialed.sipServerUrl, settings.sipServerUrl);
  return {
    hasBusyOutgoingCall,
    hasDifferentServer,
    hasPossibleCallByAuthorizedUser() {
      const user = getUserState();
      if (!user?.getSipServerUrl()) return false;
      return settings.isRegisteredUser && dialed.isValidConference && user.hasFurtherConnected();
    },
    hasPossibleCallByAnonymousUser: () =>
      settings.isValidForConnectionWithoutRegister && dialed.isValidDialedConferenceOnly,
    hasPossibleCallByUrlOrIp: () => dialed.isValid && Boolean(settings.displayName) && dialed.isDialedUrlOrIp,
    // The same number at another server belongs to somebody else and isn't refused. The first
    // check keeps an undefined conference from equalling the number of a user who isn't there.
    hasCallToOwnNumber: () =>
      Boolean(dialed.conference) && dialed.conference === getUserState()?.getUser() && !hasDifferentServer(),
  };
}

export function createGetKindOfCall({
  debug,
  ...predicates
}: CallPredicates & { debug: (...values: unknown[]) => void }): () => KindOfCall {
  return () => {
    const facts = {
      isPossibleCallByAuthorizedUser: predicates.hasPossibleCallByAuthorizedUser(),
      isPossibleCallByUrlOrIp: predicates.hasPossibleCallByUrlOrIp(),
      isCallToOwnNumber: predicates.hasCallToOwnNumber(),
      isBusyOutgoingCall: predicates.hasBusyOutgoingCall(),
      isDifferentServer: predicates.hasDifferentServer(),
    };
    debug('getKindOfCall', facts);
    if (facts.isCallToOwnNumber) return { isPossibleCall: false, reason: 'callToOwnNumber' };
    if (facts.isBusyOutgoingCall) return { isPossibleCall: false, reason: 'busyOutgoingCall' };
    if (facts.isPossibleCallByAuthorizedUser && !facts.isDifferentServer)
      return { isPossibleCall: true, kind: 'authorizedUser' };
    // A registered user who dials another server gets past the account check and lands here, to be
    // called as `anonymousUser` or, failing that, as `urlOrIp`.
    if (predicates.hasPossibleCallByAnonymousUser()) return { isPossibleCall: true, kind: 'anonymousUser' };
    if (facts.isPossibleCallByUrlOrIp) return { isPossibleCall: true, kind: 'urlOrIp' };
    return { isPossibleCall: false, reason: 'notPossibleCall' };
  };
}
