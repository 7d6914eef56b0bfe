/*
 * Shows one notification as a yes or no question and carries out the answer in two steps. A button
 * or key only records the choice, which makes the overlay inactive; when the overlay reports that
 * it is hidden, the recorded choice invokes an action or removes the notification. Buttons and
 * keys share the same two functions, so they can't drift apart. Which answer is suggested depends
 * on the yes action alone.
 */
import './ConfirmationModal.css';

import {
  Button,
  CheckboxField,
  DialogTitleContext,
  Modal,
  ModalActions,
  ModalActionsItem,
  ModalContent,
  ModalFooter,
  PositioningOverlay,
  useKeyboardActions,
} from '@pelora/clients-ui';
import { ID_ACTION_DO_NOT_SHOW_AGAIN, ID_ACTION_DO_YES } from '@pelora/notifications';
import { applicationMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ReactNode, type Ref, useContext, useRef, useState } from 'react';

import { useTimeToNotice, withNextActionPriority } from '../shared';
import { TOUR_TEST_IDS } from '../test-ids';
import type { NotificationViewProps } from './contracts';
import { NotificationMessage } from './NotificationMessage';

/** The dialog has no heading, so its question names it. */
function Question({ children, ref }: { children: ReactNode; ref: Ref<HTMLParagraphElement> }) {
  return (
    <p ref={ref} id={useContext(DialogTitleContext)} className="confirmation-question">
      {children}
    </p>
  );
}

/** A question with yes and no. The first answer holds, and takes effect once the dialog has gone. */
export const ConfirmationModal = observer(function ConfirmationModal({
  notification: { message, values, actions, isUnexpected, remove },
  formatMessage,
  actionsOrchestrator,
}: NotificationViewProps) {
  const [dontShowAgain, setDontShowAgain] = useState(false);
  const [choice, setChoice] = useState<'yes' | 'no'>();
  // The updater looks at the choice already made, so a late click while the dialog fades changes
  // nothing: after 'yes', declining gets 'yes' as `made` and returns it.
  const agree = () => setChoice((made) => made ?? 'yes');
  const decline = () => setChoice((made) => made ?? 'no');
  // It lies over all dialogs that are open already, also over those that have taken the keys from others.
  const [topmostKeys] = useState(() => withNextActionPriority(actionsOrchestrator));
  const questionRef = useRef<HTMLParagraphElement>(null);
  const hasHadTimeToNotice = useTimeToNotice();
  const findAction = (wanted: string) => actions.find(({ id }) => id === wanted);
  // Only an explicit true turns the suggestion to no. If the flag or the whole action is missing,
  // yes is suggested. The same value decides the raised button and what Enter does, which keeps
  // the two in step.
  const isNoSuggested = findAction(ID_ACTION_DO_YES)?.isDiscouraged === true;

  // Escape declines at once, even for an unexpected question, because declining is the answer that
  // invokes no action. Only Enter has to wait.
  useKeyboardActions({
    actionsOrchestrator: topmostKeys,
    onPressEscapeButton: decline,
    onPressEnterButton() {
      // The dialog comes a moment after the keys are its own, and nobody answers what can't be read yet.
      if (!questionRef.current || (isUnexpected && !hasHadTimeToNotice())) return;
      if (isNoSuggested) decline();
      else agree();
    },
  });

  const applyChoice = () => {
    // The ticked box matters only together with yes, where it swaps the plain action for the one
    // that also stops the asking. Ticked and then answered with no, the tick is dropped and the
    // notification is just removed.
    if (choice === 'yes') findAction(dontShowAgain ? ID_ACTION_DO_NOT_SHOW_AGAIN : ID_ACTION_DO_YES)?.invoke();
    else remove();
  };

  return (
    <PositioningOverlay active={!choice} centered fastAnimation zIndexHighest withBackdrop onHidden={applyChoice}>
      <Modal size="medium" withBackdrop testid={TOUR_TEST_IDS.notifications.overlays.confirmation}>
        <ModalContent>
          <Question ref={questionRef}>
            <NotificationMessage message={message} values={values} formatMessage={formatMessage} />
          </Question>
        </ModalContent>
        <ModalFooter>
          <ModalActions>
            {findAction(ID_ACTION_DO_NOT_SHOW_AGAIN) && (
              <ModalActionsItem direction="left">
                <CheckboxField
                  label={formatMessage(texts.dontShowAgain)}
                  checked={dontShowAgain}
                  onChange={setDontShowAgain}
                />
              </ModalActionsItem>
            )}
            <ModalActionsItem>
              <Button raised={isNoSuggested} onClick={decline}>
                {formatMessage(texts.no)}
              </Button>
            </ModalActionsItem>
            <ModalActionsItem>
              <Button raised={!isNoSuggested} onClick={agree}>
                {formatMessage(texts.yes)}
              </Button>
            </ModalActionsItem>
          </ModalActions>
        </ModalFooter>
      </Modal>
    </PositioningOverlay>
  );
});
