import './QuickActions.css';

import { ButtonInfo, useBoolean } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import { useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { WithInputs } from '../contracts';
import { ScheduleConferenceAction } from '../scheduling/ScheduleConferenceAction';
import { useCloseWhenCovered } from '../useCloseWhenCovered';
import { QuickConferenceAction } from './QuickConferenceAction';

const IDS = TOUR_TEST_IDS.home;

function Tiles({ children }: { children: ReactNode }) {
  return (
    <div className="quick-actions">
      <div className="quick-actions__tiles" data-testid={IDS.quickActions}>
        {children}
      </div>
    </div>
  );
}

function JoinConferenceAction({ inputs }: WithInputs) {
  const formatMessage = useMessages();
  const [isOpen, open, close] = useBoolean();
  useCloseWhenCovered(inputs, close);
  return (
    <>
      <ButtonInfo
        icon="login"
        secondaryText={formatMessage(texts.joinConferenceInfo)}
        testid={IDS.connectToMeetingButton}
        onClick={open}
      >
        {formatMessage(texts.joinConference)}
      </ButtonInfo>
      {isOpen && (
        <inputs.ConnectToMeetingModal
          actionsOrchestrator={inputs.actionsOrchestrator}
          actionsPriority={inputs.actionsPriority}
          connectionDialedSettingsStore={inputs.connectionDialedSettingsStore}
          getKindOfCall={inputs.getKindOfCall}
          closeModal={close}
          onClickCall={inputs.callToServerByNumberWithConditionalConfirm}
        />
      )}
    </>
  );
}

function CreateConferenceAction({ onClick }: { onClick: () => void }) {
  const formatMessage = useMessages();
  return (
    <ButtonInfo
      icon="event"
      secondaryText={formatMessage(texts.schedulePermanentOrQuickConference)}
      testid={IDS.createConferenceButton}
      onClick={onClick}
    >
      {formatMessage(texts.createConference)}
    </ButtonInfo>
  );
}

type QuickActionsProps = WithInputs & { onCreateConference: () => void };

const CreateOrScheduleConferenceAction = observer(function CreateOrScheduleConferenceAction({
  inputs,
  onCreateConference,
  serverUrl,
}: QuickActionsProps & { serverUrl: string }) {
  return inputs.conferenceEditorStore.isAvailableConferenceEditor ? (
    <CreateConferenceAction onClick={onCreateConference} />
  ) : (
    <ScheduleConferenceAction inputs={inputs} serverUrl={serverUrl} />
  );
});

function DevicesSettingsAction({ inputs }: WithInputs) {
  const formatMessage = useMessages();
  return (
    <ButtonInfo
      icon="settings"
      colorIcon="gray"
      secondaryText={formatMessage(texts.openDevicesSettings)}
      testid={IDS.devicesSettingsButton}
      onClick={() => inputs.toSettingsDevices()}
    >
      {formatMessage(texts.settingsDevices)}
    </ButtonInfo>
  );
}

export const QuickActions = observer(function QuickActions({ inputs, onCreateConference }: QuickActionsProps) {
  const serverUrl = inputs.connectionSettingsStore.sipServerUrl;
  const user = inputs.connectionStateStore.state.getUser();
  return (
    <Tiles>
      <JoinConferenceAction inputs={inputs} />
      {inputs.profileStore.state.data.isAllowGroupCall && serverUrl && user && (
        <>
          <QuickConferenceAction inputs={inputs} user={user} />
          <CreateOrScheduleConferenceAction {...{ inputs, serverUrl, onCreateConference }} />
        </>
      )}
      <DevicesSettingsAction inputs={inputs} />
    </Tiles>
  );
});

export function AnonymousQuickActions({ inputs }: WithInputs) {
  const formatMessage = useMessages();
  const logIn = () => {
    const uuid = inputs.connectionSettingsStore.currentProfileId;
    if (uuid) inputs.toEditSettingsConnectionProfile({ uuid, isRegisteredUser: true });
    else inputs.toAddSettingsConnectionProfile({ isRegisteredUser: true });
  };
  return (
    <Tiles>
      <JoinConferenceAction inputs={inputs} />
      <ButtonInfo
        icon="person"
        colorIcon="gray"
        secondaryText={formatMessage(texts.authorizeInfo)}
        testid={IDS.signInButton}
        onClick={logIn}
      >
        {formatMessage(texts.authorize)}
      </ButtonInfo>
      <DevicesSettingsAction inputs={inputs} />
    </Tiles>
  );
}
