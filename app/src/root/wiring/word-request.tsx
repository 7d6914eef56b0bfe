/*
 * Builds the footer action with which a participant asks for the word in a session, user or stream
 * room. `kind` picks the stores, channel ports and server API once, at creation, and the `ports`
 * object carries them into the `RequestWord` component, which is imported on demand. `AskedRoom`
 * is created outside that component, so it survives unmounting.
 */
import type { BarAction, RoomKind } from '../../in-call';
import type { FooterProps } from '../../layout';
import { createLateView } from '../../shared';
import { AskedRoom, type RequestWordPorts } from '../../word-request';
import type { Needs } from '../parts';

export function createRequestWord(
  parts: Needs<
    | 'effect'
    | 'roomChannelPorts'
    | 'userConnectionStateStore'
    | 'sessionConnectionStateStore'
    | 'userConferenceStore'
    | 'sessionConferenceStore'
    | 'userServerApi'
    | 'sessionServerApi'
    | 'settingsServerApi'
    | 'mediaDevicesStore'
    | 'streamsStore'
    | 'notificator'
    | 'actionsOrchestrator'
    | 'callToServerByNumberWithConditionalConfirm'
  >,
  kind: RoomKind,
): BarAction {
  // A stream has no conference store of its own here and uses the user's, as it does for the
  // connection state.
  const conference = kind === 'session' ? parts.sessionConferenceStore : parts.userConferenceStore;
  // The stream is deactivated before the call to the room starts.
  const joinConference = (room: string) => {
    parts.streamsStore.deactivateStream();
    return parts.callToServerByNumberWithConditionalConfirm(room);
  };
  const askedRoom = new AskedRoom();
  parts.effect(() => askedRoom.follow(parts.roomChannelPorts[kind].getRoom));
  const ports: RequestWordPorts = {
    askedRoom,
    ...parts.roomChannelPorts[kind],
    connectionStateStore: kind === 'session' ? parts.sessionConnectionStateStore : parts.userConnectionStateStore,
    serverApi: { user: parts.userServerApi, session: parts.sessionServerApi, stream: parts.settingsServerApi }[kind],
    notificator: parts.notificator,
    actionsOrchestrator: parts.actionsOrchestrator,
    hasEnabledReactions: () => conference.hasEnabledReactions(),
    hasMutedRealMic: () => {
      // A fake microphone does not count as a muted one: muted and fake gives false, muted and
      // real gives true.
      const { isMutedAudio, isFakeMic } = parts.mediaDevicesStore.state.systemDevices.getUserMediaSettings();
      return isMutedAudio && !isFakeMic;
    },
    onAcceptRequestedWord: kind === 'stream' ? joinConference : undefined,
  };
  return createLateView(async () => {
    const { RequestWord } = await import('../../word-request/late');
    return ({ onStartRequestWord, onStopRequestWord }: FooterProps) => (
      <RequestWord ports={ports} onStartRequestWord={onStartRequestWord} onStopRequestWord={onStopRequestWord} />
    );
  });
}
