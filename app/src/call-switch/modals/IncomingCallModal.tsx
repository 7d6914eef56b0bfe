/*
 * Draws the dialog for a ringing call and hands the user's answer to the store. The store's modal
 * type selects the buttons and the message, so the same dialog changes while it is open if the
 * user's present call ends. A click or Enter runs `switchCall` with a way out of that present
 * call, while decline and Escape run `declineIncomingCall`. Two guards, one for keys and one for
 * buttons, start over when the number changes, so that an answer meant for one caller doesn't
 * reach the next.
 */
import './IncomingCallModal.css';

import {
  BlockInfoCall,
  CircularProgress,
  Fab,
  Modal,
  ModalContent,
  ModalFooter,
  ModalHeading,
  useFormatMessage,
  useKeyboardActions,
  UserAvatar,
  type FabProps,
} from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useTimeToNotice } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { IncomingCallDetails } from '../contracts';
import { getDisplayDataIncomingCall, type WayOut } from '../store/sources';
import type { CallSwitchModalsProps } from './CallSwitchModals';

const { overlays } = TOUR_TEST_IDS.callSwitch;

/**
 * `wayOut` says what happens to the present call before the new one is answered: nothing, a
 * hang-up, or the end of the conference for everyone. `as const` keeps these words as literal
 * types; as plain strings they would not fit `WayOut`.
 */
const VARIANTS = {
  USER_OUTSIDE_CALL: {
    testid: overlays.incomingCall,
    answers: [{ wayOut: 'none', caption: texts.acceptIncomingCall }],
  },
  USER_IN_CALL: {
    testid: overlays.incomingCallDuringCall,
    answers: [{ wayOut: 'hangUp', caption: texts.acceptIncomingCall }],
  },
  LAST_MODERATOR_TEMPORARY_CONFERENCE: {
    testid: overlays.stopConferenceForIncomingCall,
    answers: [
      { wayOut: 'stopConference', caption: texts.end },
      { wayOut: 'hangUp', caption: texts.leave },
    ],
  },
} as const;

/**
 * The button already carries the caption as its accessible name, so the visible text is hidden
 * from screen readers, which would otherwise read it twice.
 */
function CaptionedButton({ caption, ...button }: FabProps & { caption: string }) {
  return (
    <div className="incoming-call__button">
      <Fab {...button} ariaLabel={caption} />
      <span aria-hidden>{caption}</span>
    </div>
  );
}

/**
 * A user with a call to lose is told that it will be hung up; otherwise the seconds until the
 * automatic answer are shown, if there is one.
 */
const Message = observer(function Message({ store: { state } }: Pick<CallSwitchModalsProps, 'store'>) {
  const formatMessage = useFormatMessage();
  if (state.getModalType() !== 'USER_OUTSIDE_CALL') {
    return <p className="incoming-call__message">{formatMessage(texts.hangUpAndAcceptIncomingCall)}</p>;
  }
  const countdown = state.getCountdownAutoAnswerIncomingCall();
  // Compared with undefined and not by truth, so that a countdown of 0 is still shown. The rest is
  // rounded to the nearest second: 4600 ms reads as 5, 4400 ms as 4.
  if (countdown === undefined) return null;
  return (
    <p className="incoming-call__message">
      {formatMessage(texts.autoAnswerIncomingCallAfter)}{' '}
      {formatMessage(texts.durationSeconds, { seconds: Math.round(countdown / 1000) })}
    </p>
  );
});

export const IncomingCallModal = observer(function IncomingCallModal({
  store,
  actionsOrchestrator,
  call,
}: CallSwitchModalsProps & { call: IncomingCallDetails }) {
  const formatMessage = useFormatMessage();
  const { switchCall, declineIncomingCall } = store.executableActions;
  // Looked up at every drawing, since the type can change under a call that goes on ringing.
  const { testid, answers } = VARIANTS[store.state.getModalType()];
  const { name, initials, subtitle } = getDisplayDataIncomingCall(call);
  const decline = () => declineIncomingCall.execute();
  const answerBy = (wayOut: WayOut) => () => switchCall.execute(wayOut);
  const accepted = store.state.getAcceptedWayOut();
  // Tied to the number, so another caller starts the wait again. The returned function is asked
  // when Enter is pressed, not when the dialog is drawn. With two answers Enter gets no handler at
  // all, as neither of them is the obvious one.
  const hasHadTimeToNotice = useTimeToNotice(call.incomingNumber);

  useKeyboardActions({
    actionsOrchestrator,
    onPressEscapeButton: decline,
    onPressEnterButton: answers.length === 1 ? () => hasHadTimeToNotice() && answerBy(answers[0].wayOut)() : undefined,
  });

  // The row of buttons has the number as its key. Another caller therefore gets new elements, and
  // their CSS animations run from the beginning instead of being finished already.
  return (
    <Modal size="auto" withBackdrop testid={testid}>
      <ModalHeading centered>{`${formatMessage(texts.incomingCall)}...`}</ModalHeading>
      <ModalContent>
        <div className="incoming-call">
          <BlockInfoCall
            title={name}
            subtitle={subtitle}
            media={
              <UserAvatar animating size="big">
                {initials}
              </UserAvatar>
            }
          />
          <Message store={store} />
        </div>
      </ModalContent>
      <ModalFooter>
        <div key={call.incomingNumber} className="incoming-call__buttons">
          <CaptionedButton
            caption={formatMessage(texts.declineIncomingCall)}
            color="red"
            icon="phone_disabled"
            onClick={decline}
          />
          {answers.map(({ wayOut, caption }) => {
            // Once the earlier call is over, one answer is left in the place of two.
            const isPressed = accepted !== undefined && (accepted === wayOut || answers.length === 1);
            // Say 'stopConference' was accepted and the conference is now over: the type becomes
            // USER_OUTSIDE_CALL, whose single answer is 'none'. The two words differ, but the lone
            // button still shows the progress, because the accepted answer is being carried out.
            return (
              <CaptionedButton
                key={wayOut}
                caption={formatMessage(caption)}
                icon={isPressed ? undefined : 'call'}
                loader={isPressed && <CircularProgress active size="small" alignment="center" />}
                disabled={!switchCall.canExecute(wayOut)}
                onClick={answerBy(wayOut)}
              />
            );
          })}
        </div>
      </ModalFooter>
    </Modal>
  );
});
