/*
 * Draws the tile that starts a conference at once. A click creates a temporary, active conference
 * with an empty participants list, described by the user and their own name, and then passes it on
 * to be called by number. While the request is loading the button is disabled and a spinner is
 * drawn after it. A failure shows a notice, unless its id says that the request was cancelled.
 */
import { CANCEL_ERROR_ID } from '@pelora/async';
import { ButtonInfo, CircularProgress } from '@pelora/clients-ui';
import { useRequest } from '@pelora/framework';
import { messagesDescriptors as texts } from '@pelora/translations';

import { formatGroupCallCreator } from '../../call-history';
import { removeTemporaryConference, resolveCreateTemporaryConference } from '../../live-conference';
import { prepareCall, useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { WithInputs } from '../contracts';

type Props = WithInputs & { user: string };

/** Makes a temporary conference without participants, and calls it. */
function useQuickConferenceStarter({ inputs, user }: Props) {
  const { notificator, serverApi, connectionStateStore } = inputs;
  const create = () => {
    // All of it goes to one server, even if the user changes the profile meanwhile.
    const serverUrl = serverApi.getServerUrl();
    const createTemporaryConference = resolveCreateTemporaryConference({
      notificator,
      serverApi: serverApi.atServerUrl(serverUrl),
      setGroupCallNumbers: (numbers) => connectionStateStore.executableActions.setGroupCallNumbers.execute(numbers),
      // The removal names the server URL that was read at the click, so it goes to the server that
      // the creation was sent to.
      removeConference: (conference) => removeTemporaryConference(connectionStateStore, { conference, serverUrl }),
    });
    const description = formatGroupCallCreator({ user, displayName: inputs.getOwnName() });
    // The signal from prepareCall is handed on to the creation, so that an abort reaches the
    // running request too.
    return prepareCall(inputs, (signal) =>
      createTemporaryConference({ data: { description, active: true, participants: [] } }, signal),
    );
  };
  const { run, resetCurrentState, isLoading } = useRequest(create, {
    onSuccess: ({ conference }) => void inputs.callToServerByNumberWithConditionalConfirm(conference),
    onFail: (errorId) => errorId !== CANCEL_ERROR_ID && void notificator.conferences.errors.failedToStartMeeting.show(),
  });
  const start = () => {
    // Clears the outcome of an earlier attempt before the new one runs.
    resetCurrentState();
    run();
  };
  return { start, isLoading };
}

export function QuickConferenceAction(props: Props) {
  const formatMessage = useMessages();
  const { start, isLoading } = useQuickConferenceStarter(props);
  return (
    <div className="quick-actions__busy-tile">
      <ButtonInfo
        icon="video_call"
        colorIcon={isLoading ? 'gray' : 'primary'}
        disabled={isLoading}
        secondaryText={formatMessage(texts.startQuickConferenceInfo)}
        testid={TOUR_TEST_IDS.home.startMeetingButton}
        onClick={start}
      >
        {formatMessage(texts.startQuickConference)}
      </ButtonInfo>
      {isLoading && <CircularProgress active size="large" alignment="center" />}
    </div>
  );
}
