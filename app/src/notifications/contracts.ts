import type { KeyboardActionsOptions } from '@pelora/clients-ui';
import type { NotificationRow } from '@pelora/notifications';
import type { FormatMessage } from '@pelora/translations';

/** What all toasts and confirmations share. */
export type NotificationSurroundings = {
  formatMessage: FormatMessage;
  actionsOrchestrator: KeyboardActionsOptions['actionsOrchestrator'];
  actionsPriority: number;
};

export type NotificationViewProps = NotificationSurroundings & { notification: NotificationRow };
