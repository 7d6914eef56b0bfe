/*
 * Shows a PIN field with a keypad and a send button for as long as the given route is available.
 * Typed text and pressed keys both end in the offer method of one PinPadStore, which decides what
 * the field holds. Sending starts from a "#", from submitting the form or from the button, and the
 * inputs stay disabled until the store reports that it is no longer sending.
 */
import './PurgatoryPinPad.css';

import {
  Button,
  createBlock,
  DialpadField,
  ExtendedDialPad,
  ExtendedDialPadKeys,
  CircularProgress,
} from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { FormEvent } from 'react';

import type { ConnectionState } from '../../connection';
import type { NavigationStore, RouteDescription } from '../../navigation';
import { useMessages } from '../../shared';
import { DialFieldResetButton } from '../dialPad/DialFieldButtons';
import { PinPadStore } from './PinPadStore';
import { usePadStore } from '../usePadStore';

type PadProps = { connection: ConnectionState; testid: string };

const PIN_PAD_KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '0', '#'];

const block = createBlock('pin-pad');
/**
 * Kept outside the component because usePadStore has it among its effect's dependencies: a new
 * function per render would destroy and remake the store each time, and lose the digits.
 */
const createStore = (connection: ConnectionState) => new PinPadStore(connection);

export const PurgatoryPinPad = observer(function PurgatoryPinPad({
  navigationStore,
  PURGATORY_ROUTE,
  ...pad
}: PadProps & { navigationStore: NavigationStore; PURGATORY_ROUTE: RouteDescription }) {
  // Once the route is no longer available, PinPad is unmounted and its store destroyed, which also
  // aborts the key being sent.
  return navigationStore.getRouteById(PURGATORY_ROUTE.id)?.available ? <PinPad {...pad} /> : null;
});

const PinPad = observer(function PinPad({ connection, testid }: PadProps) {
  const formatMessage = useMessages();
  const store = usePadStore(createStore, connection);
  if (!store) return null;
  const { value, isSending } = store.state;
  // Serves both the form and the button. preventDefault keeps the browser from submitting the form
  // and reloading the page.
  const send = (event: FormEvent) => {
    event.preventDefault();
    void store.send();
  };
  return (
    <div className={block()}>
      <ExtendedDialPad>
        <form data-testid={testid} onSubmit={send}>
          <DialpadField
            isInitialFocus={!isSending}
            label={formatMessage(messagesDescriptors.navigationPinCode)}
            value={value}
            disabled={isSending}
            icon={<DialFieldResetButton isDisabled={isSending} onClick={() => store.offer('')} />}
            onChange={store.offer}
          />
        </form>
        <ExtendedDialPadKeys muted buttons={PIN_PAD_KEYS} disabled={isSending} onClick={store.press} />
      </ExtendedDialPad>
      <Button
        raised
        color="blue"
        disabled={isSending}
        loader={isSending && <CircularProgress active size="small" />}
        onClick={send}
      >
        {formatMessage(messagesDescriptors.send)}
      </Button>
    </div>
  );
});
