/*
 * Binds the group call requester to the stores, notices and commands of one user connection. A
 * request goes through the debounce, is checked for a user, a remote address and ICE servers, gets
 * its description, and is then handed to the requester, which makes the conference and calls. The
 * hooks passed in write the new conference into the stores before the user calls in, and clear the
 * recorded numbers at the end.
 */
import { createLeadingDebounce } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { hasActionCanceledError } from '@pelora/notifications';

import type { ConnectionState } from '../../connection';
import { executeAction, type Notificator } from '../../shared';
import type { UserProfile } from '../../user-profile';
import type { ConferenceStore } from '../contracts';
import { showGroupCallParticipantsError } from './groupCallErrors';
import { createTemporaryConferenceAndCallToServerRequester } from './groupCallRequesters';
import type { GroupCallInputs } from './temporaryConference';

type Inputs = Pick<GroupCallInputs, 'serverApi'> & {
  connection: ConnectionState;
  notificator: Notificator;
  profileStore: UserProfile;
  conferenceStore: ConferenceStore;
  describeTemporaryConference: (call: {
    participants: string[];
    creator: { user: string; displayName?: string };
  }) => string;
};

const REPEAT_WINDOW_MS = 300;

const debug = createDebugLogger('resolveCreateTemporaryConferenceAndCallToServerFromStores');
const missing = (what: string) => new Error(`Not enough data to create temporary conference: ${what}`);

/** The group call of the user connection. A request that closely follows another joins it. */
export function createTemporaryConferenceAndCallRequester(inputs: Inputs) {
  const { connection, notificator, profileStore, conferenceStore } = inputs;
  const { state, executableActions } = connection;
  const requester = createTemporaryConferenceAndCallToServerRequester({
    ...inputs,
    hasUnconfirmedError: hasActionCanceledError,
    handleErrorCallParticipantsFromConference: showGroupCallParticipantsError(notificator),
    onBeforeCreateConference: () => void notificator.confirms.hideAll(),
    onSuccessCreateConference: ({ conference }) => {
      // Settings and moderator permissions take the same parsed number, so the text "60021"
      // becomes 60021 for both.
      const number = Number.parseInt(conference, 10);
      conferenceStore.conferenceSettings.setNumber(number);
      profileStore.executableActions.addConferenceModeratePermissions.execute(number);
      conferenceStore.conferenceSettings.setIsTemporary(true);
    },
    // Runs after a failed or cancelled call too. A reset that fails is logged and leaves the
    // outcome of the call as it was.
    onFinishCreateConferenceAndCall: () => {
      executeAction(executableActions.resetGroupCallNumbers, undefined).catch(
        debug.resolveDebugByMessage('failed to reset the numbers'),
      );
    },
    callToServerRequester: {
      request: (conference) => executeAction(executableActions.callToServer, { conference }),
      cancelRequest: () => executableActions.callToServer.cancel(),
    },
  });

  const request = createLeadingDebounce(async ({ participants }: { participants: string[] }) => {
    // Read on each run rather than at creation, so a call uses the user and server of that moment.
    const user = state.getUser();
    const configuration = state.getConnectionSnapshot().context.connectionConfiguration;
    debug('request', { participants, user, remoteAddress: configuration?.remoteAddress });
    // These checks throw before the requester starts, so its hooks don't run and it shows no
    // notice.
    if (!user) throw missing('creator');
    if (!configuration?.remoteAddress) throw missing('remoteAddress');
    if (!configuration.iceServers) throw missing('iceServers');
    const creator = { user, displayName: state.getDisplayName() };
    const description = inputs.describeTemporaryConference({ participants, creator });
    await requester.request({ data: { participants, description, active: true } });
  }, REPEAT_WINDOW_MS);

  return {
    request,
    cancelRequest() {
      // The debounced function takes no signal, so cancelling it can't stop a conference already
      // being made. The requester has to be cancelled as well.
      request.cancel();
      requester.cancelRequest();
    },
  };
}
