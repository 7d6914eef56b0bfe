import type { ServerApiBinding } from '@pelora/sdk';
import type { ServerApi } from '@pelora/vcs-api';
import type { ReactNode } from 'react';

import type { DialogKeys } from '../invitations';
import type { Notificator } from '../shared';

/** The store keeps those that it was given when the dialog opened. */
export type ConferenceSettingsSources = {
  getConference: () => string | undefined;
  serverApi: Pick<
    ServerApiBinding<ServerApi>,
    | 'requestConference'
    | 'requestEditConference'
    | 'requestConferencePin'
    | 'requestStartConference'
    | 'requestStopConference'
  >;
  notificator: Notificator;
  /** Has the running call read its conference's settings again. */
  signalizatorChangeConferenceSettings?: { offerRequest(): void };
  hasScheduled?: () => boolean;
  onClose: () => void;
};

export type ConferenceSettingsModalInCallProps = DialogKeys &
  Omit<ConferenceSettingsSources, 'hasScheduled'> & { testid: string };

export type ConferenceSettingsModalWithParticipantsProps = DialogKeys &
  Pick<ConferenceSettingsSources, 'serverApi' | 'notificator' | 'onClose'> & {
    conference: string;
    isSchedules: boolean;
    participantsForModerator: ReactNode;
    /** The picker of participants lies over this one, and has the keys. */
    isCovered?: boolean;
    /** Out of sight with all that is typed, until it is shown again. */
    isHidden?: boolean;
    onChangeUnsaved?: (isUnsaved: boolean) => void;
  };
