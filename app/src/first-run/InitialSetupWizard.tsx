import './firstRun.css';

import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import {
  Button,
  CheckboxField,
  CircularProgress,
  Divider,
  Loader,
  LoaderWrapper,
  Modal,
  ModalFooter,
  ModalHeading,
  ModalLayout,
  Text,
  useFormatMessage,
  useKeyboardActions,
} from '@pelora/clients-ui';
import { usePropsView } from '@pelora/framework';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';
import { uiMessagesDescriptors as texts } from '@pelora/translations';

import { ProfileTextField } from '../connection-profiles';
import { Dialog } from '../shared';
import { TOUR_TEST_IDS } from '../test-ids';
import { createConnectionProfileForm, type SetupPorts } from './createConnectionProfileForm';
import { InitialSetupPresenter } from './InitialSetupPresenter';

type InitialSetupWizardProps = {
  ports: SetupPorts;
  actionsOrchestrator: KeyboardActionsOrchestrator;
  productName: string;
};

/** In a small window the fields that open would stay below the edge. */
const bringIntoSight = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'nearest' });

const SetupForm = observer(function SetupForm({ ports, actionsOrchestrator, productName }: InitialSetupWizardProps) {
  const formatMessage = useFormatMessage();
  const [store] = useState(() => createConnectionProfileForm(ports));
  const form = usePropsView(InitialSetupPresenter, { store });
  const submit = () => form.submit.onClick();
  const skip = () => form.skip.onClick();
  // Without a priority, so that the question about a certificate gets the keys first.
  useKeyboardActions({ actionsOrchestrator, onPressEnterButton: submit, onPressEscapeButton: skip });

  const footer = (
    <ModalFooter>
      <div className="first-run__buttons">
        {!form.skip.hasDisabled() && (
          <Button outlined size="big" onClick={skip}>
            {formatMessage(texts.skip)}
          </Button>
        )}
        {form.hasVisibleSubmit() && (
          <Button
            raised
            size="big"
            disabled={form.submit.hasDisabled()}
            loader={form.hasValidating() && <CircularProgress active size="small" />}
            onClick={submit}
          >
            {formatMessage(texts.done)}
          </Button>
        )}
      </div>
    </ModalFooter>
  );
  const header = (
    <>
      <div className="first-run__brand">
        <img className="first-run__mark" src="./icon.svg" alt="" />
        {productName}
      </div>
      <ModalHeading>{formatMessage(texts.connectionSetup)}</ModalHeading>
    </>
  );
  return (
    <ModalLayout header={header} footer={footer}>
      <div className="first-run__fields">
        <Text>{formatMessage(texts.connectionSetupHint)}</Text>
        <div className="first-run__caption">
          <Text color="gray">{formatMessage(texts.connectionProfile)}</Text>
        </div>
        <ProfileTextField
          isFocusedAtFirst
          field={form.displayName}
          label={texts.displayName}
          placeholder={texts.displayNamePlaceholder}
        />
        <div className="first-run__address">
          <LoaderWrapper>
            <ProfileTextField
              field={form.serverUrl}
              label={texts.serverAddress}
              placeholder={texts.serverAddressPlaceholder}
            />
            <Loader align="bottom" active={form.hasValidating()} />
          </LoaderWrapper>
        </div>
        <CheckboxField
          type="reversed"
          label={formatMessage(texts.signIn)}
          checked={form.registeredUser.getValue()}
          disabled={form.registeredUser.hasDisabled()}
          onChange={form.registeredUser.onChange}
        />
        {form.registeredUser.getValue() && (
          <div ref={bringIntoSight} className="first-run__fields">
            <Divider padding />
            <ProfileTextField
              field={form.name}
              label={texts.numberOrLogin}
              placeholder={texts.numberOrLoginPlaceholder}
            />
            <ProfileTextField
              type="password"
              field={form.password}
              label={texts.password}
              placeholder={texts.passwordPlaceholder}
            />
          </div>
        )}
      </div>
    </ModalLayout>
  );
});

/** The dialog of the first start: a name, a server and perhaps an account. */
export function InitialSetupWizard(props: InitialSetupWizardProps) {
  return (
    <Dialog>
      <Modal withBackdrop size="medium" testid={TOUR_TEST_IDS.firstRun.overlays.setup}>
        <SetupForm {...props} />
      </Modal>
    </Dialog>
  );
}
