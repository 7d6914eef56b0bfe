/*
 * Shows one notification as a toast and connects its timer, clicks and keys with the
 * notification's own state. Closing by key goes through the snackbar, whose `onHide` then calls
 * `hide`, so the notification is told in one place however the toast leaves.
 */
import { Snackbar, type SnackbarReference, useKeyboardActions } from '@pelora/clients-ui';
import { applicationMessagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';

import { useTimeToNotice } from '../shared';
import type { NotificationViewProps } from './contracts';
import { NotificationMessage } from './NotificationMessage';

/** Behind all else that waits for Enter. */
const ANSWER_PRIORITY = -1;

/** A toast. An error counts as read once it has left, any other message only when the user has clicked it. */
export const NotificationSnackbar = observer(function NotificationSnackbar({
  notification,
  formatMessage,
  actionsOrchestrator,
  actionsPriority,
}: NotificationViewProps) {
  const { type, message, values, icon, actions, autoHide, timeoutHiding, hide, markAsRead } = notification;
  const isError = type === 'error';
  // Information and success pass by themselves and get no close button. The other kinds follow
  // `autoHide` and can be closed, so that nothing with an answer vanishes on this timer.
  const isPassing = type === 'info' || type === 'success';
  const snackbar = useRef<SnackbarReference>(null);
  const hasHadTimeToNotice = useTimeToNotice();

  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: actionsPriority, passesEnterOn: true },
    onPressEscapeButton: () => snackbar.current?.deactivate(),
  });
  // Registered apart from Escape because Enter needs another priority. Only the kind
  // 'info-actions' answers to it, with its first action, and not before the user has had time to
  // notice the toast.
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: ANSWER_PRIORITY, sparesFields: true },
    onPressEnterButton: type === 'info-actions' ? () => hasHadTimeToNotice() && actions[0]?.invoke() : undefined,
  });

  return (
    <Snackbar
      ref={snackbar}
      type={isError || type === 'success' ? type : 'info'}
      icon={icon}
      autoHide={isPassing || autoHide}
      timeoutHiding={isPassing ? timeoutHiding : undefined}
      notClosable={isPassing}
      closeActionText={formatMessage(applicationMessagesDescriptors.close)}
      actions={actions.map((action) => ({
        key: action.id ?? action.messageId,
        text: <NotificationMessage message={action.messageId} values={action.values} formatMessage={formatMessage} />,
        callback: action.invoke,
      }))}
      onClick={isError ? undefined : markAsRead}
      onHide={() => {
        // Without this an error closed by Escape would stay unread, since errors get no `onClick`.
        if (isError) markAsRead();
        hide();
      }}
    >
      <NotificationMessage message={message} values={values} formatMessage={formatMessage} linkify={isError} />
    </Snackbar>
  );
});
