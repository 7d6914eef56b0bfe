/*
 * Shows toasts of each type with different sets of icon, actions and close button. None has
 * `autoHide`, so they stay until their close button is clicked, and the one with `notClosable`
 * stays for good.
 */
import { noop } from '@pelora/utils';

import { Snackbar } from './Snackbar';

const later = { key: 'later', text: 'Later', callback: noop };
const retry = { key: 'retry', text: 'Try again', color: 'blue', callback: noop } as const;

export const Types = () => (
  <>
    <Snackbar type="info" icon="info" closeActionText="Close" onHide={noop}>
      The recording has begun
    </Snackbar>
    <Snackbar type="success" icon="check_circle" notClosable onHide={noop}>
      The link was copied
    </Snackbar>
    <Snackbar type="error" closeActionText="Close" onHide={noop}>
      No connection to the server
    </Snackbar>
  </>
);

/**
 * Both have the same actions, but only the error gets the `stacked` modifier. Its long message
 * shows how the text wraps beside them.
 */
export const WithActions = () => (
  <>
    <Snackbar type="info" icon="download" actions={[later, retry]} closeActionText="Close" onHide={noop}>
      A new version is there
    </Snackbar>
    <Snackbar type="error" icon="error" actions={[later, retry]} closeActionText="Close" onHide={noop}>
      The file could not be saved, because there is no room left on this computer. Make some room first.
    </Snackbar>
  </>
);
