/*
 * Shows the conference settings beside a participants panel supplied by the caller, in a large
 * dialog that can also start, stop or remove the conference. The outer component creates the
 * settings object through the hook and reports unsaved changes to its owner; the inner views only
 * read that object and call its handlers. A failed load replaces columns and footer alike.
 */
import { Button, Modal, ModalContent, ScrollContent } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect } from 'react';

import { Dialog, useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { ConferenceSettingsModalWithParticipantsProps } from '../contracts';
import type { WithSettings } from '../store/ConferenceSettingsModalPresenter';
import { ConferenceSettingsForm } from './ConferenceSettingsForm';
import {
  ConferenceSettingsLoader,
  ConferenceSettingsLoadError,
  ConferenceSettingsModalFooter,
  ConferenceSettingsModalHeader,
  type FrameProps,
} from './frameParts';
import { useConferenceSettings } from './useConferenceSettings';

type WithParticipants = { participantsForModerator: ReactNode };

/**
 * Start and stop exclude each other, depending on whether the conference is active. A scheduled
 * conference that has not started gets a further button, which removes it through the same handler
 * as stopping. Being temporary changes only the wording of the stop button.
 */
const ConferenceStartStopButtons = observer(function ConferenceStartStopButtons({ settings }: WithSettings) {
  const formatMessage = useMessages();
  return (
    <div className="conference-settings__power">
      {settings.hasActive() ? (
        <Button outlined size="medium" color="dark-gray" onClick={settings.onStopConference}>
          {formatMessage(settings.hasTemporary() ? texts.stopAndDeleteConference : texts.stopConference)}
        </Button>
      ) : (
        <Button outlined size="medium" onClick={settings.onStartConference}>
          {formatMessage(texts.startConference)}
        </Button>
      )}
      {settings.hasNotStartedScheduleConference() && (
        <Button outlined size="medium" color="dark-gray" onClick={settings.onStopConference}>
          {formatMessage(texts.remove)}
        </Button>
      )}
    </div>
  );
});

/**
 * A running request replaces both columns with the loader, participants included. The initial
 * loading takes only the left column, so the participants can be seen before the settings have
 * arrived.
 */
const Columns = observer(function Columns({ settings, participantsForModerator }: WithSettings & WithParticipants) {
  if (settings.hasRequestLoading()) return <ConferenceSettingsLoader />;
  return (
    <div className="conference-settings__columns">
      {settings.hasInitialLoading() ? (
        <ConferenceSettingsLoader />
      ) : (
        <div className="conference-settings__left">
          <ScrollContent overflowXHidden>
            <ConferenceSettingsForm settings={settings} />
          </ScrollContent>
          <ConferenceStartStopButtons settings={settings} />
        </div>
      )}
      {participantsForModerator}
    </div>
  );
});

const ConferenceSettingsModalWithParticipantsView = observer(function ConferenceSettingsModalWithParticipantsView({
  participantsForModerator,
  ...frame
}: FrameProps & WithParticipants) {
  return (
    <Modal size="large" height="twoThirdHeight" withBackdrop testid={TOUR_TEST_IDS.home.overlays.myMeetings}>
      <ConferenceSettingsModalHeader />
      {frame.settings.hasFail() ? (
        <ConferenceSettingsLoadError {...frame} />
      ) : (
        <>
          <ModalContent>
            <Columns settings={frame.settings} participantsForModerator={participantsForModerator} />
          </ModalContent>
          <ConferenceSettingsModalFooter {...frame} />
        </>
      )}
    </Modal>
  );
});

/** Open for as long as it is mounted. */
export function ConferenceSettingsModalWithParticipants({
  conference,
  isSchedules,
  serverApi,
  notificator,
  onClose,
  isHidden = false,
  isCovered = false,
  onChangeUnsaved,
  ...frame
}: ConferenceSettingsModalWithParticipantsProps) {
  // These sources are read from the first render only: getConference goes on returning the
  // conference given then. To edit another conference the component has to be mounted anew, for
  // instance under another key.
  const settings = useConferenceSettings({
    serverApi,
    notificator,
    onClose,
    getConference: () => conference,
    hasScheduled: () => isSchedules,
  });
  // Being covered counts as unsaved, so the owner hears true even when the settings are untouched;
  // uncovered and in their initial state, they give false. isCovered is a plain prop that MobX
  // cannot track, hence its place among the dependencies. A new onChangeUnsaved function restarts
  // the reaction and is told the current state again, so it should keep its identity between
  // renders.
  useEffect(
    () =>
      settings &&
      reaction(
        () => isCovered || !settings.hasInitialState(),
        (isUnsaved) => onChangeUnsaved?.(isUnsaved),
        { fireImmediately: true },
      ),
    [settings, isCovered, onChangeUnsaved],
  );
  // Has to stay below the hooks, which must run in the same order on the first render, when there
  // are no settings yet.
  if (!settings) return null;
  // Hiding only deactivates the dialog. This component stays mounted, so the settings object and
  // the edits in it survive until it is shown again.
  return (
    <Dialog active={!isHidden}>
      <ConferenceSettingsModalWithParticipantsView {...frame} isCovered={isCovered} settings={settings} />
    </Dialog>
  );
}
