/*
 * Lists the notifications that the application's state holds at the moment: errors first, then
 * warnings, successes and plain information. As an observer it is drawn again when that state
 * changes, and the button of an entry calls the `hide` that came with it.
 */
import type { ApplicationFacade } from '@pelora/sdk';
import { applicationMessagesDescriptors, getMessageDescriptor } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

/** What the application has to say at the moment. */
export const Messages = observer(function Messages({ application: { state } }: { application: ApplicationFacade }) {
  const { intl, notifications } = state;
  if (!intl || !notifications) return null;
  const { error, warning, success, info } = notifications.shownByType;
  return (
    <ul className="messages" role="log">
      {[...error, ...warning, ...success, ...info].map(({ id, message, values, hide }) => {
        // A message for which no descriptor is found leaves no entry in the list, rather than an
        // empty one.
        const descriptor = getMessageDescriptor(message, applicationMessagesDescriptors);
        return (
          descriptor && (
            <li key={id}>
              {intl.formatMessage(descriptor, values)}
              <button type="button" aria-label="OK" onClick={hide}>
                ×
              </button>
            </li>
          )
        );
      })}
    </ul>
  );
});
