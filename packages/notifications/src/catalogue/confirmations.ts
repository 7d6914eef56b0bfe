import { deferred } from '@pelora/utils';

import { createActionCanceledError } from '../actionCanceledError';
import type { NotificationAction } from '../model/NotificationItem';
import { resolveSwitch, type EntryContext, type MessageId } from './entries';
import type { ShowParameters } from './port';

export const ID_ACTION_DO_YES = 'ID_ACTION_DO_YES';
export const ID_ACTION_DO_NOT_SHOW_AGAIN = 'ID_ACTION_DO_NOT_SHOW_AGAIN';

export const hasYesAction = ({ id }: { id?: string }) => id === ID_ACTION_DO_YES;
export const hasDoNotShowAgainAction = ({ id }: { id?: string }) => id === ID_ACTION_DO_NOT_SHOW_AGAIN;

type Question = {
  category: string;
  message: MessageId;
  values?: Readonly<Record<string, unknown>>;
  isUnexpected?: boolean;
};

/**
 * Ends well when the user agrees, and with "action canceled" however else the question goes: declined, hidden, replaced by
 * the next one of its group or withdrawn by the store.
 */
function ask(
  { port, groupId }: EntryContext,
  question: Question,
  { isDiscouraged, ...options }: Pick<ShowParameters, 'type' | 'autoHide'> & Pick<NotificationAction, 'isDiscouraged'>,
  createFurtherActions?: (agree: () => void) => NotificationAction[],
): Promise<void> {
  const { promise, resolve, reject } = deferred();
  const agree = () => {
    resolve();
    port.removeNotificationByCategory(question.category);
  };
  port.show({
    ...question,
    ...options,
    group: groupId,
    singleton: true,
    actions: [
      { id: ID_ACTION_DO_YES, messageId: 'yes', isDiscouraged, callback: agree },
      ...(createFurtherActions?.(agree) ?? []),
    ],
    onClose: () => reject(createActionCanceledError()),
  });
  return promise;
}

/** A question that the user can switch off: from then on it counts as agreed. */
function showConfirmation(context: EntryContext, question: Question): Promise<void> {
  const { settings } = context.port;
  const { category } = question;
  if (!settings.hasActiveItem(context.groupId, category)) return Promise.resolve();
  return ask(context, question, { type: 'confirmation' }, (agree) => [
    {
      id: ID_ACTION_DO_NOT_SHOW_AGAIN,
      messageId: 'yesAlways',
      callback() {
        agree();
        settings.deactivateItem(context.groupId, category);
      },
    },
  ]);
}

/** A question that leaves the rest of the window usable. */
const showPromptConfirmation = (context: EntryContext, question: Question) =>
  ask(context, question, { type: 'info-actions', autoHide: false });

/** A question that is asked every time: its answer is never taken for granted. */
const showYesOnlyConfirmation = (context: EntryContext, question: Question) =>
  ask(context, question, { type: 'confirmation' });

/** The same, where "No" is the safe answer. */
const showWarningConfirmation = (context: EntryContext, question: Question) =>
  ask(context, question, { type: 'confirmation', isDiscouraged: true });

const rowsOf =
  <Switch>(show: typeof showConfirmation, resolveBase: (context: EntryContext, category: string) => Switch) =>
  <Given = void>(
    category: string,
    message: MessageId,
    toValues?: (given: Given) => Question['values'],
    isUnexpected?: (given: Given) => boolean,
  ) => ({
    category,
    resolve: (context: EntryContext) => ({
      ...resolveBase(context, category),
      show: (given: Given) =>
        show(context, { category, message, values: toValues?.(given), isUnexpected: isUnexpected?.(given) }),
      hide: () => context.port.removeNotificationByCategory(category),
    }),
  });

const resolveWithoutSwitch = (context: EntryContext, category: string) => {
  const { hasActive } = resolveSwitch(context, category);
  return { category, hasActive };
};

export const confirmation = rowsOf(showConfirmation, resolveSwitch);
export const promptConfirmation = rowsOf(showPromptConfirmation, resolveWithoutSwitch);
export const yesOnlyConfirmation = rowsOf(showYesOnlyConfirmation, resolveWithoutSwitch);
export const warningConfirmation = rowsOf(showWarningConfirmation, resolveWithoutSwitch);
