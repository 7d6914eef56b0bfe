/*
 * Chooses what the in-call footer shows: an idle bar with the devices, a call bar, a stream bar or
 * an interpreter's bar. The root reads the stores and mounts the bars whose conditions hold; each
 * bar then fills the slots of the same frame with controls built here or passed in as slot
 * components. Both the `user` and the `session` connection can have a call, so the call bar goes
 * through the kinds and repeats its controls for those that qualify.
 */
import { Fab } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { ConnectionKind } from '../../connection';
import type { FooterProps } from '../../layout';
import { useMessages } from '../../shared';
import { giveUpCallStart, hangUp } from '../commands';
import {
  hasCallPresence,
  hasCallScreen,
  hasDevicesReady,
  hasInterpretedCall,
  hasSendingMedia,
  hasStreamScreen,
} from '../conditions';
import type { FooterSlots } from '../slots';
import { CONNECTION_KINDS, getConnection, type WithStores } from '../stores';
import { createCallGroups, createStreamGroups } from './actionGroups';
import { AppVolumePopup } from './AppVolumePopup';
import { CallActionsBar, CallActionsGroups } from './CallActionsBar';
import { LocalPreviewAction } from './LocalPreviewAction';
import { CallActionsMedia } from './media/CallActionsMedia';
import { RecvQualityControl } from './RecvQualityControl';
import { ScreenFullAction } from './ScreenFullAction';

type BarProps = WithStores & { slots: FooterSlots; callbacks: FooterProps };

function HangUpButton({ onClick }: { onClick: () => void }) {
  const title = useMessages()(texts.callEnd);
  return <Fab mini flat icon="call_end" color="red" shape="rounded-square" title={title} onClick={onClick} />;
}

const CallBar = observer(function CallBar({ stores, slots, callbacks }: BarProps) {
  // The order of `CONNECTION_KINDS` sets the order on screen, as the lists below are filtered from
  // it.
  const present = CONNECTION_KINDS.filter((kind) => hasCallPresence(stores, kind));
  const { hasRedial } = stores.userConnectionStateStore.state;
  // A redial of the user's connection can be given up although no call is present: with `present`
  // empty and `hasRedial()` true, `endable` is `['user']`, so the hang-up button is there without
  // the action groups.
  const endable = CONNECTION_KINDS.filter((kind) => present.includes(kind) || (kind === 'user' && hasRedial()));
  const hasSound = CONNECTION_KINDS.some((kind) => getConnection(stores, kind).state.hasCallOrPurgatory());
  // The `session` kind passes unchecked. The `user` kind loses its action groups without
  // authorization, but keeps its media and hang-up buttons, which are not filtered by this.
  const isAuthorized = (kind: ConnectionKind) => kind === 'session' || stores.hasAnyAuthForUserServer();
  // The keys tie the controls to their connection. The media control builds its store from the
  // first `kind` it gets, so without them a call that ends could leave its store to the other
  // connection.
  return (
    <CallActionsBar
      leftSlot={hasSound && <AppVolumePopup stores={stores} />}
      centerLeftSlot={present.filter(isAuthorized).map((kind) => (
        <CallActionsGroups key={kind} groups={createCallGroups(stores, kind, slots[kind])} callbacks={callbacks} />
      ))}
      centerSlot={present
        .filter((kind) => hasSendingMedia(stores, kind))
        .map((kind) => (
          <CallActionsMedia key={kind} stores={stores} kind={kind} controls={slots.devices} callbacks={callbacks} />
        ))}
      centerRightSlot={endable.map((kind) => (
        <HangUpButton key={kind} onClick={() => hangUp(stores, kind)} />
      ))}
      rightSlot={
        stores.hasAnyCallActive() && (
          <>
            <slots.user.AudioChannelSettings />
            <slots.session.AudioChannelSettings />
            <RecvQualityControl stores={stores} kind="user" />
            <RecvQualityControl stores={stores} kind="session" />
            <LocalPreviewAction stores={stores} />
            <ScreenFullAction stores={stores} />
          </>
        )
      }
    />
  );
});

const StreamBar = observer(function StreamBar({ stores, slots, callbacks }: BarProps) {
  // The media controls get no `kind` here, just as on the idle bar, so they work as they do
  // outside a call.
  return (
    <CallActionsBar
      leftSlot={
        <>
          <AppVolumePopup stores={stores} />
          <slots.stream.PlaybackControls />
        </>
      }
      centerLeftSlot={
        stores.hasAvailableRegularAuth() && (
          <CallActionsGroups groups={createStreamGroups(stores, slots.stream)} callbacks={callbacks} />
        )
      }
      centerSlot={<CallActionsMedia stores={stores} controls={slots.devices} callbacks={callbacks} />}
      centerRightSlot={<HangUpButton onClick={() => stores.streamsStore.deactivateStream()} />}
      rightSlot={
        <>
          <slots.stream.ResolutionMenu />
          <ScreenFullAction stores={stores} />
        </>
      }
    />
  );
});

/** It has no hang-up: an interpreter ends the call from the header. */
function InterpreterBar({ slots: { interpreter } }: BarProps) {
  return (
    <CallActionsBar
      leftSlot={
        <>
          <interpreter.InterpreterInfo />
          <interpreter.InputChannelActions />
        </>
      }
      rightSlot={
        <>
          <interpreter.TranslationDirectionActions />
          <interpreter.HoldToMuteButton />
        </>
      }
    />
  );
}

export const CallActionsFooter = observer(function CallActionsFooter(props: BarProps) {
  const { stores, slots, callbacks } = props;
  // A call that is just being started can still count as idle; the hang-up button of the idle bar
  // then gives up the start instead of ending a call.
  const isIdle =
    hasDevicesReady(stores) &&
    !stores.userConnectionStateStore.state.hasCallInProgress() &&
    !stores.userConnectionStateStore.state.hasRedial() &&
    !stores.sessionConnectionStateStore.state.hasConnectAndCallInProgress() &&
    !stores.streamsStore.isActiveStream;
  // The four conditions are tested independently, so a change to one of them has to be checked
  // against the others, or two bars may stand together.
  return (
    <>
      {isIdle && (
        <CallActionsBar
          centerSlot={<CallActionsMedia stores={stores} controls={slots.devices} callbacks={callbacks} />}
          centerRightSlot={stores.hasCallStartInProgress() && <HangUpButton onClick={() => giveUpCallStart(stores)} />}
        />
      )}
      {hasCallScreen(stores) && <CallBar {...props} />}
      {hasStreamScreen(stores) && <StreamBar {...props} />}
      {hasInterpretedCall(stores) && <InterpreterBar {...props} />}
    </>
  );
});
