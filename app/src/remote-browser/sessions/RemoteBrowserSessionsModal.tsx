/*
 * Shows the modal in which a user picks a remote browser session and works in it. The sessions
 * store supplies the list and the selection, and the presenter turns them into view props plus a
 * `Session` component that already has its signalling API and URL getter. The view therefore adds
 * just the keys. Loader, failure, empty notice and content are alternatives chosen by one switch.
 */
import {
  ContentStateSwitch,
  createBlock,
  Modal,
  ModalContent,
  ModalHeading,
  Select,
  SelectOption,
  useFormatMessage,
} from '@pelora/clients-ui';
import { useStoreComposition } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ComponentType, useMemo } from 'react';

import { TOUR_TEST_IDS } from '../../test-ids';
import type { RemoteBrowserKeys } from '../contracts';
import { LoadFailure, Loading, Placeholder } from '../Placeholder';
import type { RemoteBrowserSignalingApi } from '../ports';
import { RemoteBrowserSessionContainer } from '../session/RemoteBrowserSessionContainer';
import { createRemoteBrowserSessionsStore, type SessionsInputs } from './createRemoteBrowserSessionsStore';
import { RemoteBrowserSessionsPresenter } from './RemoteBrowserSessionsPresenter';

const block = createBlock('remote-browser');
/**
 * Kept outside the component so that each render passes the same object to the composition.
 */
const features = { session: { Component: RemoteBrowserSessionContainer } };

type ViewProps = ReturnType<RemoteBrowserSessionsPresenter['createPropsView']> & {
  Session: ComponentType<RemoteBrowserKeys>;
  keys: RemoteBrowserKeys;
};

/**
 * `Session` is keyed by the session id, so choosing another one unmounts the old session with its
 * local state and mounts a new one, instead of handing new props to the old.
 */
const Sessions = observer(function Sessions({ getSessionField, Session, keys }: ViewProps) {
  const formatMessage = useFormatMessage();
  const field = getSessionField();
  // Undefined while nothing is selected; the select is then drawn alone, without a session below
  // it.
  const selected = field.getValue()?.sessionId;
  return (
    <div className={block()}>
      <Select title={formatMessage(texts.remoteBrowserSession)} value={selected} onChange={field.setValue}>
        {field.getOptions().map(({ sessionId, initialUrl }) => (
          <SelectOption key={sessionId} value={sessionId}>{`${sessionId} (${initialUrl})`}</SelectOption>
        ))}
      </Select>
      {selected !== undefined && <Session key={selected} {...keys} />}
    </div>
  );
});

/**
 * The state getters are handed to the switch uncalled. Creating the `Sessions` element does not
 * run it; React does that once the switch renders it, so its field is not read while another state
 * is shown.
 */
function RemoteBrowserSessionsView(props: ViewProps) {
  const formatMessage = useFormatMessage();
  const noSessions = (
    <Placeholder>
      <span className={block.element('headline')}>{formatMessage(texts.noRemoteBrowserSessions)}</span>
      <span>{formatMessage(texts.remoteBrowserAvailableAfterSurfoConnection)}</span>
    </Placeholder>
  );
  return (
    <Modal withBackdrop size="extraLarge" height="twoThirdHeight" testid={TOUR_TEST_IDS.remoteBrowser.overlays.session}>
      <ModalHeading closeTitle={formatMessage(texts.close)} onClose={props.handleClose}>
        {formatMessage(texts.remoteBrowser)}
      </ModalHeading>
      <ModalContent flex>
        <ContentStateSwitch
          hasLoader={props.hasLoader}
          hasError={props.hasSyncError}
          hasNoContent={props.hasNoContent}
          loader={<Loading />}
          error={<LoadFailure />}
          noContent={noSessions}
          content={<Sessions {...props} />}
        />
      </ModalContent>
    </Modal>
  );
}

/**
 * `keys` collects the props not named here and goes down to the session as one object.
 */
export function RemoteBrowserSessionsModal({
  coreApi,
  serverApi,
  signalingApi,
  userNumber,
  ...keys
}: SessionsInputs & RemoteBrowserKeys & { signalingApi: RemoteBrowserSignalingApi }) {
  // The inputs are listed one by one because an object built during render would be new each time
  // and would rebuild the store, losing the list and the selection.
  const store = useMemo(
    () => createRemoteBrowserSessionsStore({ coreApi, serverApi, userNumber }),
    [coreApi, serverApi, userNumber],
  );
  // The factory closes over `signalingApi`, which is therefore also given as `dependencies`.
  // `composition` brings the bound `Session` and `propsView` the getters, and both are spread into
  // the view.
  const { composition, propsView } = useStoreComposition(
    (parts) => new RemoteBrowserSessionsPresenter(parts, signalingApi),
    { store, features, dependencies: signalingApi },
  );
  return <RemoteBrowserSessionsView {...propsView} {...composition} keys={keys} />;
}
