/*
 * Builds the dialogs for creating and editing a conference, for adding participants and for
 * moderating a call. Each factory returns a late view at once and joins the loaded screens with
 * the parts when the load is done. Members are picked through a core API that is made from those
 * same parts. The form dialogs stand behind the regular auth guard and the moderation dialog
 * behind the user call guard, while the add-participants dialog gets no guard here.
 */
import type { ComponentType } from 'react';

import type { CreateConferenceFormModalProps, EditConferenceFormModalProps } from '../../conference-form';
import { type AddParticipantsModalProps, InviteOrAddParticipantsAvailability } from '../../invitations';
import type { ModerationTabSources } from '../../participants';
import { createLateView, Dialog, openCallCaptionModal, openRemoteBrowser } from '../../shared';
import type { Needs } from '../parts';

/**
 * Shared by the forms and the add-participants dialog, as both hand their parts to
 * createMemberPickerCoreApi.
 */
type Picking =
  'actionsOrchestrator' | 'contactsStore' | 'addressBookStore' | 'getContactsWithoutUser' | 'statusSynchronizationApi';

export type ConferenceFormNeeds = Needs<
  Picking | 'notificator' | 'settingsServerApi' | 'profileStore' | 'userConnectionStateStore' | 'withRegularAuthGuard'
>;

export type AddParticipantsNeeds = Needs<Picking | 'addParticipantsToConference'>;

/**
 * The runtime keeps a loaded module, so the several callers below share one copy of the screens.
 */
const loadScreens = () => import('../../conference-form/late');

/** Each is open for as long as it is mounted. */
export function createConferenceFormModals(parts: ConferenceFormNeeds) {
  // Each modal calls this for itself when it loads, so the create and edit forms get separate
  // picker APIs over the same parts.
  const load = async () => {
    const screens = await loadScreens();
    const sources = {
      actionsOrchestrator: parts.actionsOrchestrator,
      notificator: parts.notificator,
      directory: screens.createMemberPickerCoreApi(parts),
      serverApi: parts.settingsServerApi,
      statusSynchronization: parts.statusSynchronizationApi,
    };
    return { ...screens, sources };
  };
  // The connection has no user while it is being made anew.
  const getUserNumber = () =>
    parts.userConnectionStateStore.state.getUser() ?? parts.profileStore.state.data.authUserNumber;
  return {
    CreateConferenceFormModal: parts.withRegularAuthGuard(
      createLateView<CreateConferenceFormModalProps>(async () => {
        const { CreateConferenceFormHost, sources } = await load();
        // The props come last, so a value from the caller wins over a source of the same name.
        return (props) => <CreateConferenceFormHost {...sources} {...props} />;
      }),
    ),
    EditConferenceFormWithScheduleModal: parts.withRegularAuthGuard(
      createLateView<EditConferenceFormModalProps>(async () => {
        const { EditConferenceFormHost, sources } = await load();
        // Here getUserNumber follows the props, so a caller cannot replace it. It is passed as a
        // function, and the form gets the number that holds when it asks.
        return (props) => <EditConferenceFormHost {...sources} {...props} getUserNumber={getUserNumber} />;
      }),
    ),
  };
}

/**
 * Resolves to a component, so the core API is made once for each load and not on each render.
 */
async function loadPicker(parts: AddParticipantsNeeds): Promise<ComponentType<AddParticipantsModalProps>> {
  const { AddParticipantsToConferenceModal, createMemberPickerCoreApi } = await loadScreens();
  const coreApi = createMemberPickerCoreApi(parts);
  return (props) => (
    <AddParticipantsToConferenceModal
      {...props}
      coreApi={coreApi}
      statusSynchronization={parts.statusSynchronizationApi}
      actionsOrchestrator={parts.actionsOrchestrator}
      addParticipantsToConference={parts.addParticipantsToConference}
    />
  );
}

/** Open for as long as it is mounted. */
export const createAddParticipantsToConferenceModal = (parts: AddParticipantsNeeds) =>
  createLateView<AddParticipantsModalProps>(async () => {
    // The picker comes without a frame, so this view adds the Dialog around it. The moderation
    // modal hands the same picker to its button instead.
    const AddParticipantsModal = await loadPicker(parts);
    return (props) => (
      <Dialog>
        <AddParticipantsModal {...props} />
      </Dialog>
    );
  });

export function createModerationModals(
  parts: AddParticipantsNeeds &
    Needs<
      | 'withUserCallGuard'
      | 'notificationsStore'
      | 'connectionSettingsStore'
      | 'userConnectionStateStore'
      | 'userServerApi'
      | 'userConferenceStore'
      | 'userServerFeaturesStore'
      | 'participantsStore'
      | 'userParticipantsActions'
    >,
  { hasAvailableOpenRemoteBrowser }: Pick<ModerationTabSources, 'hasAvailableOpenRemoteBrowser'>,
): ComponentType {
  const { participantsStore, userConnectionStateStore: connectionStateStore } = parts;
  // Made when the factory runs, so one instance exists before the late modules do and serves every
  // mount of the view.
  const coreApi = new InviteOrAddParticipantsAvailability({
    participantsStore,
    connectionStateStore,
    // Asked at each call, so the answer follows the current notification items.
    canShowModal: () =>
      parts.notificationsStore.hasActiveItem(
        'GROUP_NOTIFICATIONS_INVITE_OR_ADD_PARTICIPANTS',
        'AUTO_SHOW_INVITE_OR_ADD_PARTICIPANTS',
      ),
  });
  const sources: ModerationTabSources = {
    getParticipants: participantsStore.getAllParticipants,
    getPurgatoryParticipants: participantsStore.getPurgatoryParticipants,
    hasEnabledStream: () => parts.userConferenceStore.hasEnabledStream(),
    hasAvailableOpenRemoteBrowser,
    openRemoteBrowser,
    hasAvailableChangeWatermark: parts.userServerFeaturesStore.hasAvailableChangeWatermark,
    openChangeWatermark: openCallCaptionModal,
  };
  return parts.withUserCallGuard(
    createLateView(async () => {
      // The four loads run side by side, and one failure rejects them all, so the view gets every
      // piece or none. The picker loads the same screens module as the first entry, which costs no
      // second load.
      const [{ InviteOrAddParticipantsContainer }, AddParticipantsModal, invitations, { ModerationParticipantsTab }] =
        await Promise.all([
          loadScreens(),
          loadPicker(parts),
          import('../../invitations/late'),
          import('../../participants/late'),
        ]);
      const { AddFromContactsButton, ShareConferenceLinkField, useConferenceShareSettings } = invitations;
      // A component of its own, because useConferenceShareSettings is a hook and needs one to run
      // in. It is defined once for each load: inside the render below it would be a new type every
      // time, and React would remount the field.
      function ConferenceLink(link: { conference: string; serverUrl: string }) {
        const settings = useConferenceShareSettings({ serverApi: parts.userServerApi, conference: link.conference });
        return <ShareConferenceLinkField {...link} {...settings} />;
      }
      return () => (
        <InviteOrAddParticipantsContainer
          coreApi={coreApi}
          actionsOrchestrator={parts.actionsOrchestrator}
          getRoom={connectionStateStore.state.getRoom}
          getServerUrl={parts.connectionSettingsStore.getSipServerUrl}
          getParticipantsCount={() => participantsStore.getAllParticipants().length}
          ConferenceLink={ConferenceLink}
          addButton={<AddFromContactsButton {...{ participantsStore, connectionStateStore, AddParticipantsModal }} />}
          participants={
            <ModerationParticipantsTab isInsideModal sources={sources} actions={parts.userParticipantsActions} />
          }
        />
      );
    }),
  );
}
