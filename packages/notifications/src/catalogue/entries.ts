import { createFeatureLogger } from '@pelora/features';
import { applicationMessagesDescriptors } from '@pelora/translations';

import type { NotificationType } from '../model/NotificationItem';
import type { NewNotification } from '../model/NotificationsStack';
import type { CatalogueContext } from './port';

export type MessageId = keyof typeof applicationMessagesDescriptors;

export type EntryContext = CatalogueContext & { groupId: string };

/** One row of the catalogue: the category, and how the entry is made that callers use. */
export type Row<Entry = unknown> = { category: string; resolve(context: EntryContext): Entry };

type Callback = () => void;

/** `Given` is what the entry's `show` takes. */
type EntryOptions<Given> = Pick<NewNotification, 'singleton' | 'autoHide' | 'timeoutHiding' | 'icon' | 'shown'> & {
  /** A text that says more than the entry's own, if there is one. */
  chooseMessage?: (given: Given) => MessageId | undefined;
  values?: (given: Given) => Readonly<Record<string, unknown>> | undefined;
  button?: {
    text: MessageId;
    values?: (given: Given) => Record<string, string | number>;
    onClick: (given: Given) => Callback;
    /** The answer ends the notification. */
    isHiding?: true;
  };
  /** Also shown by the desktop, while the window isn't in use. */
  system?: { logger: string; error: boolean; onClick?: (given: Given) => Callback };
};

/** The switch of one category, for entries without a text too: some only say whether a window opens by itself. */
export function resolveSwitch({ port: { settings }, groupId }: EntryContext, category: string) {
  return {
    category,
    hasActive: () => settings.hasActiveItem(groupId, category),
    activate: () => settings.activateItem(groupId, category),
    deactivate: () => settings.deactivateItem(groupId, category),
  };
}

export const switchOnly = (category: string) => ({
  category,
  resolve: (context: EntryContext) => resolveSwitch(context, category),
});

function resolveMessage<Given>(
  context: EntryContext,
  { type, category, message }: { type: NotificationType; category: string; message: MessageId },
  { chooseMessage, values: toValues, button, system, ...fixed }: EntryOptions<Given>,
) {
  const { port, groupId, sendSystemNotify } = context;
  const hide = () => port.hideNotificationByCategory(category);
  return {
    ...resolveSwitch(context, category),
    hide,
    show(given: Given): string | undefined {
      const messageId = chooseMessage?.(given) ?? message;
      return port.show({
        ...fixed,
        type,
        category,
        group: groupId,
        message: messageId,
        values: toValues?.(given),
        actions: button && [
          {
            messageId: button.text,
            values: button.values?.(given),
            callback() {
              button.onClick(given)();
              if (button.isHiding) hide();
            },
          },
        ],
        onShown(values) {
          if (!system || !sendSystemNotify) return;
          sendSystemNotify(applicationMessagesDescriptors[messageId], { error: system.error, values })
            .then(() => system.onClick?.(given)())
            .catch(createFeatureLogger(system.logger));
        },
      });
    },
  };
}

const rowsOf =
  (type: NotificationType) =>
  <Given = void>(category: string, message: MessageId, options: EntryOptions<Given> = {}) => ({
    category,
    resolve(context: EntryContext) {
      const entry = resolveMessage(context, { type, category, message }, options);
      return { ...entry, show: (given: Given) => void entry.show(given) };
    },
  });

export const error = rowsOf('error');
export const info = rowsOf('info');
export const success = rowsOf('success');
/** A text with a button. */
export const prompt = rowsOf('info-actions');

/** A prompt that may stand there several times: `show` answers the id by which one of them is hidden. */
export const promptWithId = <Given>(category: string, message: MessageId, options: EntryOptions<Given>) => ({
  category,
  resolve: (context: EntryContext) => ({
    ...resolveMessage(context, { type: 'info-actions', category, message }, options),
    hideById: (id: string) => context.port.hideNotificationById(id),
  }),
});
