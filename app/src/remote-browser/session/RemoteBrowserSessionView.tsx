/*
 * Draws a session as a loader, a failure, a takeover notice or the connected browser with its
 * address bar, video and switch. Whether keys are forwarded is kept in the store, while the
 * expanded state is local to the connected view. The video, the switch and the expand button turn
 * forwarding on. The switch, a click elsewhere or Escape, held or pressed in the expanded view,
 * turns it off.
 */
import {
  Button,
  Caption,
  createBlock,
  IconButton,
  ToggleSwitch,
  useClickOutside,
  useFormatMessage,
} from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useRef, useState } from 'react';

import { LoadFailure, Loading, Placeholder } from '../Placeholder';
import type { SessionViewProps } from './RemoteBrowserSessionPresenter';
import { toRemoteKeyEvent } from './remoteInput';
import { ExpandedRemoteVideo, RemoteVideo } from './RemoteVideo';
import { useRemoteBrowserKeyboard } from './useRemoteBrowserKeyboard';

const block = createBlock('remote-browser');

/**
 * Each name is also a key of `actions`, so one loop finds the click and the disabled check of its
 * button. `as const` keeps the names literal, which that lookup needs to type-check.
 */
const NAVIGATION = [
  { name: 'navigateBack', icon: 'arrow_back', title: texts.back },
  { name: 'navigateForward', icon: 'arrow_forward', title: texts.remoteBrowserForward },
  { name: 'navigateRefresh', icon: 'refresh', title: texts.remoteBrowserReload },
] as const;

/**
 * The address is for display: the input is disabled and read-only, and shows what `currentUrl`
 * returns at render. The buttons send navigation commands and do not write to it.
 */
const AddressBar = observer(function AddressBar({
  actions,
  fields,
  onExpand,
}: Pick<SessionViewProps, 'actions' | 'fields'> & { onExpand: () => void }) {
  const formatMessage = useFormatMessage();
  return (
    <div className={block.element('bar')}>
      {NAVIGATION.map(({ name, icon, title }) => (
        <IconButton
          key={name}
          icon={icon}
          size="medium-small"
          title={formatMessage(title)}
          disabled={actions[name].hasDisabled()}
          onClick={() => actions[name].onClick()}
        />
      ))}
      <input
        disabled
        readOnly
        className={block.element('address')}
        aria-label={formatMessage(texts.remoteBrowserAddress)}
        value={fields.currentUrl.value()}
      />
      <IconButton
        icon="open_in_full"
        size="medium-small"
        blurAfterClick={false}
        title={formatMessage(texts.remoteBrowserExpand)}
        onClick={onExpand}
      />
    </div>
  );
});

const ConnectedSession = observer(function ConnectedSession({
  keys,
  actions,
  fields,
  getMediaStream,
}: SessionViewProps) {
  const formatMessage = useFormatMessage();
  const { interception } = fields;
  const [isExpanded, setExpanded] = useState(false);
  const screenRef = useRef<HTMLDivElement>(null);
  const toggleRef = useRef<HTMLDivElement>(null);
  const expandedRef = useRef<HTMLDivElement>(null);
  // The expanded video is listed with the screen and the switch, so working inside it does not
  // release the keys.
  useClickOutside([screenRef, toggleRef, expandedRef], interception.deactivate);
  // `hasEnabled` gets the getter and not its result, because the hook watches it in a reaction of
  // its own.
  useRemoteBrowserKeyboard({
    ...keys,
    hasEnabled: interception.value,
    keyboardKeydown: actions.keyboardKeydown,
    keyboardKeyup: actions.keyboardKeyup,
    parser: toRemoteKeyEvent,
    onEscapeHeld: interception.deactivate,
  });

  const expand = () => {
    setExpanded(true);
    // Typing can start in the expanded view without another click on the video.
    interception.activate();
  };
  // The keys come back to the client, so that the next Escape closes the dialog.
  const escape = () => {
    // Escape ends both the expanded view and the forwarding. The close button only calls
    // `setExpanded(false)` and leaves the forwarding as it was.
    setExpanded(false);
    interception.deactivate();
  };
  // Shared by the small and the expanded video; the small one stays mounted under the dialog. A
  // click on the small one is sent to the remote browser and also bubbles to the screen element,
  // which activates interception.
  const video = { mediaStream: getMediaStream(), onClick: actions.mouseClick.onClick };
  return (
    <>
      <AddressBar actions={actions} fields={fields} onExpand={expand} />
      <div ref={screenRef} className={block.element('screen')} onClick={interception.activate}>
        <RemoteVideo {...video} />
        {interception.value() && <div className={block.element('outline')} />}
      </div>
      <div ref={toggleRef} className={block.element('toggle')}>
        <ToggleSwitch
          label={formatMessage(texts.forwardMouseAndKeyboardInputToExternalSurfoClient)}
          checked={interception.value()}
          disabled={interception.hasDisabled()}
          onChange={(isOn) => (isOn ? interception.activate() : interception.deactivate())}
        />
        {interception.value() && <Caption>{formatMessage(texts.remoteBrowserReleaseKeys)}</Caption>}
      </div>
      {isExpanded && (
        <ExpandedRemoteVideo
          {...keys}
          {...video}
          ref={expandedRef}
          onClose={() => setExpanded(false)}
          onEscape={escape}
        />
      )}
    </>
  );
});

export const RemoteBrowserSessionView = observer(function RemoteBrowserSessionView(props: SessionViewProps) {
  const formatMessage = useFormatMessage();
  const { connect } = props.actions;
  // Checked before the takeover flag, so taking control shows the loader as soon as `connect`
  // marks the sync as in progress.
  if (props.hasLoading()) return <Loading />;
  if (props.hasSyncError()) return <LoadFailure />;
  // The hooks of the connected view live in their own component, so a takeover unmounts it and
  // ends its key handling and expanded state.
  if (!props.hasReplacedByAnotherAdmin()) return <ConnectedSession {...props} />;
  return (
    <Placeholder>
      <span className={block.element('headline')}>{formatMessage(texts.replacedByAnotherAdmin)}</span>
      <Button raised rounded size="medium" disabled={connect.hasDisabled()} onClick={() => connect.onClick()}>
        {formatMessage(texts.takeControl)}
      </Button>
    </Placeholder>
  );
});
