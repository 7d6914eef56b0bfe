/*
 * Shows the conference settings in a medium dialog during a call. The hook supplies the settings
 * object, and its state picks the content: an error with its own close button, a loader, or the
 * form. The footer stays in place while loading, but gives way to the error.
 */
import { Modal, ModalContent } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';

import { Dialog } from '../../shared';
import type { ConferenceSettingsModalInCallProps } from '../contracts';
import { ConferenceSettingsForm } from './ConferenceSettingsForm';
import {
  ConferenceSettingsLoader,
  ConferenceSettingsLoadError,
  ConferenceSettingsModalFooter,
  ConferenceSettingsModalHeader,
  type FrameProps,
} from './frameParts';
import { useConferenceSettings } from './useConferenceSettings';

/**
 * The transition key flips when loading succeeds, the moment at which the loader is exchanged for
 * the taller form.
 */
const ConferenceSettingsModalView = observer(function ConferenceSettingsModalView({
  testid,
  ...frame
}: FrameProps & { testid: string }) {
  const { settings } = frame;
  return (
    <Modal size="medium" height="adaptive" withBackdrop testid={testid} sizeTransitionKey={settings.hasSuccess()}>
      <ConferenceSettingsModalHeader />
      {settings.hasFail() ? (
        <ConferenceSettingsLoadError {...frame} />
      ) : (
        <>
          <ModalContent withScroll>
            {settings.hasSuccess() ? <ConferenceSettingsForm settings={settings} /> : <ConferenceSettingsLoader />}
          </ModalContent>
          <ConferenceSettingsModalFooter {...frame} />
        </>
      )}
    </Modal>
  );
});

/** Open for as long as it is mounted. */
export function ConferenceSettingsModalInCall(props: ConferenceSettingsModalInCallProps) {
  const { actionsOrchestrator, actionsPriority, testid } = props;
  // The hook keeps the sources from the first render, so later changes to them have no effect
  // while the dialog is mounted.
  const settings = useConferenceSettings(props);
  if (!settings) return null;
  return (
    <Dialog>
      <ConferenceSettingsModalView {...{ settings, actionsOrchestrator, actionsPriority, testid }} />
    </Dialog>
  );
}
