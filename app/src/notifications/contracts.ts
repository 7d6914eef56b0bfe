/*
 * Types for the props that pass unchanged through the notifications place to each toast and
 * confirmation, to which a view adds just its own row.
 */
import type { NotificationRow } from '@pelora/notifications';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';
import type { FormatMessage } from '@pelora/translations';

/** What all toasts and confirmations share. */
export type NotificationSurroundings = {
  formatMessage: FormatMessage;
  actionsOrchestrator: KeyboardActionsOrchestrator;
  actionsPriority: number;
};

export type NotificationViewProps = NotificationSurroundings & { notification: NotificationRow };
