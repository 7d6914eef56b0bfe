import { writeCallHistories } from './wiring/call-history';
import {
  bindKernelToCalls,
  bindRemoteMedia,
  bindVideoPositioning,
  giveUpNewCallsForSleep,
  toggleSessionCallRoutes,
  toggleStreamRoutes,
  toggleUserCallRoutes,
} from './wiring/calls';
import { synchronizeAddressBook, synchronizeContacts } from './wiring/contacts';
import { connectSerialPowerSignal } from './wiring/media-devices';
import {
  followSessionConferenceParticipants,
  followStreamParticipants,
  followUserCallParticipants,
  followUserConferenceParticipants,
} from './wiring/participants';
import { connectConferenceEditorCapability } from './wiring/server-features';
import { followStreams } from './wiring/streams';
import { inOrder } from './sequence';
import { toggleRoutesByCall, toggleRoutesByStores } from './wiring/navigation';

/** What keeps the stores in step with the connections and the authorization, for as long as the page lives. */
export const startRootReactions = inOrder(
  toggleRoutesByCall,
  toggleUserCallRoutes,
  toggleSessionCallRoutes,
  toggleStreamRoutes,
  toggleRoutesByStores,
  bindRemoteMedia,
  followUserCallParticipants,
  followUserConferenceParticipants,
  connectConferenceEditorCapability,
  followSessionConferenceParticipants,
  writeCallHistories,
  synchronizeContacts,
  bindKernelToCalls,
  giveUpNewCallsForSleep,
  bindVideoPositioning,
  followStreams,
  followStreamParticipants,
  synchronizeAddressBook,
  connectSerialPowerSignal,
);
