import type {
  ConferenceLink,
  CopyConnectionLinkParameters,
  InvitationServer,
  SendInvitationParameters,
} from '../contracts';
import { formatEmailInvitation } from '../email/formatEmailInvitation';
import { copyText } from './copyText';
import { createConferenceUrl } from './createConferenceUrl';

/** Never fails: a conference that can't be read counts as one without a PIN. */
async function lookUpConference(serverApi: InvitationServer, link: ConferenceLink): Promise<ConferenceLink> {
  try {
    const { settings } = await serverApi.requestConference(link).promise;
    return { ...link, pin: settings.pin, isOpenConference: settings.openConference };
  } catch {
    return link;
  }
}

export async function copyConnectionLink(
  { serverApi, hasModerator }: { serverApi?: InvitationServer; hasModerator: (room: string) => boolean },
  { room, withPin = hasModerator(room), serverUrl }: CopyConnectionLinkParameters,
  isActive: () => boolean,
): Promise<void> {
  if (!serverApi) throw new Error('Profile serverApi is required to copy a connection link');
  const plain = { conference: room, serverUrl: serverUrl || serverApi.getServerUrl() };
  const link = withPin ? lookUpConference(serverApi, plain) : Promise.resolve(plain);
  await copyText(link.then(createConferenceUrl), isActive);
}

export async function sendInvitation(
  { serverApi, openExternalUrl }: { serverApi?: InvitationServer; openExternalUrl?: (url: string) => void },
  { userName, conference, emailInvitationTemplate, serverUrl }: SendInvitationParameters,
  isActive: () => boolean,
): Promise<void> {
  if (!serverApi || !openExternalUrl) throw new Error('Profile invitation dependencies are required');
  const link = await lookUpConference(serverApi, { conference, serverUrl: serverUrl || serverApi.getServerUrl() });
  if (isActive()) openExternalUrl(formatEmailInvitation({ ...link, userName }, emailInvitationTemplate));
}
