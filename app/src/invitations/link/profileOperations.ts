import { mayAnswerLater } from '@pelora/fetch-json';

import type {
  ConferenceLink,
  CopyConnectionLinkParameters,
  InvitationServer,
  LoadError,
  SendInvitationParameters,
} from '../contracts';
import { formatEmailInvitation } from '../email/formatEmailInvitation';
import { copyText } from './copyText';
import { createConferenceUrl } from './createConferenceUrl';

type Ports = { serverApi?: InvitationServer; loadError?: LoadError };

/**
 * Without a PIN for a conference that this user may not read. When the server is merely in trouble it fails: a link that lacks
 * its PIN would shut out all who are invited.
 */
async function lookUpConference(
  { serverApi, loadError }: Ports & { serverApi: InvitationServer },
  link: ConferenceLink,
): Promise<ConferenceLink> {
  loadError?.hide();
  try {
    const { settings } = await serverApi.requestConference(link).promise;
    return { ...link, pin: settings.pin, isOpenConference: settings.openConference };
  } catch (error) {
    if (!mayAnswerLater(error)) return link;
    // Whoever clicks again while the server says nothing reads one notice all the same.
    loadError?.hide();
    loadError?.show();
    throw error;
  }
}

export async function copyConnectionLink(
  { serverApi, loadError, hasModerator }: Ports & { hasModerator: (room: string) => boolean },
  { room, withPin = hasModerator(room), serverUrl }: CopyConnectionLinkParameters,
  isActive: () => boolean,
): Promise<void> {
  if (!serverApi) throw new Error('Profile serverApi is required to copy a connection link');
  const plain = { conference: room, serverUrl: serverUrl || serverApi.getServerUrl() };
  const link = withPin ? lookUpConference({ serverApi, loadError }, plain) : Promise.resolve(plain);
  await copyText(link.then(createConferenceUrl), isActive);
}

export async function sendInvitation(
  { serverApi, loadError, openExternalUrl }: Ports & { openExternalUrl?: (url: string) => void },
  { userName, conference, emailInvitationTemplate, serverUrl }: SendInvitationParameters,
  isActive: () => boolean,
): Promise<void> {
  if (!serverApi || !openExternalUrl) throw new Error('Profile invitation dependencies are required');
  const plain = { conference, serverUrl: serverUrl || serverApi.getServerUrl() };
  const link = await lookUpConference({ serverApi, loadError }, plain);
  if (isActive()) openExternalUrl(formatEmailInvitation({ ...link, userName }, emailInvitationTemplate));
}
