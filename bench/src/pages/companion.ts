// The second person of a conference, by the connector alone, and the moderator who keeps everybody busy.
import './call';
import { createModerator } from './moderator';

const { access, ask, signIn, setVisitor } = createModerator();
/** The measured person's number. */
const ANNA = '1001';

const companion = {
  signIn,
  setVisitor,
  async say(message: string) {
    await ask('POST', 'messages', { conference: access.conference, message });
  },
  async clearChat() {
    await ask('DELETE', 'messages/delete_all', { conference: access.conference });
  },
  async setMicrophone(isOn: boolean) {
    const order = { conference: access.conference, participants: [ANNA] };
    await ask('POST', isOn ? 'enable_mic' : 'disable_mic', order);
  },
};
Object.assign(globalThis, { companion });
export type Companion = typeof companion;
