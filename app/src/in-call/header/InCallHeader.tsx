/*
 * Chooses the bands at the top of the window from the state of stream and calls, and fills each
 * with a title and its actions. `InCallHeader` decides which bands appear, and they share the
 * frame `Band`. The call band and the interpreter's band exclude each other, because
 * `hasCallScreen` is false during an interpreted call. Toolbars and link buttons come in as
 * `slots`, so this code decides when they show and which room they get, but not how they look.
 */
import './header.css';

import { IconButton, LayoutHeader } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import { useMessages } from '../../shared';
import type { StreamItem } from '../../streams';
import { hangUp } from '../commands';
import { hasCallScreen, hasInterpretedCall, hasModeratorIn, hasStreamScreen } from '../conditions';
import type { HeaderSlots } from '../slots';
import type { WithStores } from '../stores';
import { CallInfo, CallInfoTitle, TitleLines } from './CallInfo';

type Props = WithStores & { slots: HeaderSlots };

/**
 * The frame of all bands. Children stand before the actions, and both may be absent: the bar
 * itself is drawn even when empty.
 */
const Band = observer(function Band({
  stores,
  actions,
  children,
}: WithStores & { actions?: ReactNode; children?: ReactNode }) {
  return (
    <LayoutHeader backgroundColor={stores.appSettingsState.isCompactOrSuperCompactMode ? 'black-transparent' : 'dark'}>
      {children}
      <div className="call-header__actions">{actions}</div>
    </LayoutHeader>
  );
});

/** A moderator's toolbar has a link button of its own. */
const ConferenceActions = observer(function ConferenceActions({ stores, slots }: Props) {
  if (hasModeratorIn(stores, 'participantsStore')) return <slots.ModeratorToolbar />;
  const user = stores.userConnectionStateStore.state;
  const session = stores.sessionConnectionStateStore.state;
  // Being in the waiting room is enough for a link. A call between two people is left out, as it
  // has no conference to link to.
  const isUserInRoom = (user.hasCallActive() || user.hasPurgatoryActive()) && !user.hasPeerToPeerCall();
  // Yields the room, or a falsy value as soon as one condition fails, and the link button is drawn
  // only for a room. The PIN goes along only if the user moderates that very room; the session
  // link goes without one.
  const userRoom = isUserInRoom && stores.hasAnyAuthForUserServer() && user.getRoomOrTargetRoom();
  const sessionRoom = stores.hasReserveAuthForSessionServer() && session.getRoomOrTargetRoom();
  return (
    <>
      {sessionRoom && (
        <slots.CopyLinkButton kind="session" room={sessionRoom} withPin={false} serverUrl={session.getSipServerUrl()} />
      )}
      {userRoom && (
        <slots.CopyLinkButton
          kind="user"
          room={userRoom}
          withPin={stores.profileStore.state.hasModerator(userRoom)}
          serverUrl={user.getSipServerUrl()}
        />
      )}
    </>
  );
});

const StreamBand = observer(function StreamBand({ stores, slots, stream }: Props & { stream: StreamItem }) {
  const formatMessage = useMessages();
  // Without regular authorization the band stays, but has neither title nor actions.
  if (!stores.hasAvailableRegularAuth()) return <Band stores={stores} />;
  // The pieces are joined by no-break spaces, so the line can't wrap between them, only at
  // ordinary spaces inside a text.
  const subtitle = [
    formatMessage(texts.nowWatching, { count: stream.online }),
    '•',
    formatMessage(texts.streamBeganOn),
    new Date(stream.time).toLocaleDateString(stores.intlStore.locale, {
      year: 'numeric',
      month: 'short',
      day: 'numeric',
    }),
  ].join('\u00A0');
  // The moderator's toolbar replaces the link button here too. Otherwise the link leads to the
  // configured server, not to that of a connection.
  const actions = hasModeratorIn(stores, 'streamParticipantsStore') ? (
    <slots.StreamModeratorToolbar />
  ) : (
    <slots.CopyLinkButton
      kind="stream"
      room={stream.number}
      withPin={stores.profileStore.state.hasModerator(stream.number)}
      serverUrl={stores.connectionSettingsStore.sipServerUrl}
    />
  );
  return (
    <Band stores={stores} actions={actions}>
      <TitleLines title={stream.description} subtitle={subtitle} />
    </Band>
  );
});

/**
 * Uses `CallInfoTitle` and not `CallInfo`, so the title is plain text that opens no statistics.
 * The band brings its own button for ending the call, which acts on the user connection.
 */
const InterpreterBand = observer(function InterpreterBand(props: Props) {
  const { stores } = props;
  const formatMessage = useMessages();
  const actions = (
    <>
      <ConferenceActions {...props} />
      <IconButton
        size="medium"
        color="error"
        icon="logout"
        title={formatMessage(texts.callEnd)}
        onClick={() => hangUp(stores, 'user')}
      />
    </>
  );
  return (
    <Band stores={stores} actions={actions}>
      <CallInfoTitle stores={stores} kind="user" />
    </Band>
  );
});

export const InCallHeader = observer(function InCallHeader(props: Props) {
  const { stores } = props;
  const user = stores.userConnectionStateStore.state;
  const session = stores.sessionConnectionStateStore.state;
  // The stream band needs only that the user connection has no call in progress. While a session
  // connection is up, it can therefore stand above the call band.
  const stream = hasStreamScreen(stores) && stores.streamsStore.activeStream;
  return (
    <>
      {stream && <StreamBand {...props} stream={stream} />}
      {hasCallScreen(stores) && (
        <Band stores={stores} actions={<ConferenceActions {...props} />}>
          {(user.hasOutgoingCallInProgress() || user.hasRedial()) && <CallInfo stores={stores} kind="user" />}
          {session.hasOutgoingConnectAndCallInProgress() && <CallInfo stores={stores} kind="session" />}
        </Band>
      )}
      {hasInterpretedCall(stores) && <InterpreterBand {...props} />}
    </>
  );
});
