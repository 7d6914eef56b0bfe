/*
 * Turns a message id and its values into text, and on request makes the address in `link`
 * clickable. A message without a descriptor is shown as it came.
 */
import { Link } from '@pelora/clients-ui';
import {
  applicationMessagesDescriptors,
  type FormatMessage,
  getMessageDescriptor,
  type MessageValues,
} from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { Fragment, type ReactNode } from 'react';

type NotificationMessageProps = {
  message: string;
  values?: MessageValues;
  formatMessage: FormatMessage;
  /** The value `link` can then be clicked, if it is a web address. */
  linkify?: boolean;
};

const OBJECT_REPLACEMENT = '\uFFFC';

/** A mark that none of the texts contains. */
function choosePlaceholder(texts: readonly string[]): string {
  let placeholder = OBJECT_REPLACEMENT;
  // Grows by one character until no text contains it: if a link already holds one such character,
  // the mark becomes two of them.
  while (texts.some((text) => text.includes(placeholder))) placeholder += OBJECT_REPLACEMENT;
  return placeholder;
}

export const NotificationMessage = observer(function NotificationMessage({
  message,
  values,
  formatMessage,
  linkify = false,
}: NotificationMessageProps): ReactNode {
  const descriptor = getMessageDescriptor(message, applicationMessagesDescriptors);
  if (!descriptor) return message;
  const text = formatMessage(descriptor, values);
  const link = values?.link;
  if (!linkify || typeof link !== 'string' || !/^https?:\/\//i.test(link)) return text;

  const placeholder = choosePlaceholder([text, ...Object.values(values ?? {}).map(String)]);
  // Formatting again with the mark in place of the link shows where the translation puts it.
  // "Follow X using HTTPS" splits into "Follow " and " using HTTPS", and the link goes before
  // every piece but the first.
  return formatMessage(descriptor, { ...values, link: placeholder })
    .split(placeholder)
    .map((piece, index) => (
      // oxlint-disable-next-line react/no-array-index-key -- the pieces of one text keep their order
      <Fragment key={index}>
        {index > 0 && (
          <Link type="linkText" href={link}>
            {link}
          </Link>
        )}
        {piece}
      </Fragment>
    ));
});
