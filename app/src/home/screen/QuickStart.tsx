/*
 * Draws the home screen as one scrolling column, with the update notice above the content. The
 * inputs decide what follows: the signed-in container behind the authorization gate, or the
 * anonymous one, which gets no form dialogs.
 */
import './QuickStart.css';

import { createBlock, ScrollContent } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';

import type { WithInputs } from '../contracts';
import { AnonymousContainer, AuthContainer } from './containers';
import type { FormDialogs } from './FormDialogs';

const block = createBlock('quick-start');

/** The home screen. While a call is being placed it stays mounted, out of sight. */
export const QuickStart = observer(function QuickStart({ inputs, dialogs }: WithInputs & { dialogs: FormDialogs }) {
  // Hiding by visibility keeps the layout and the state of the children, while hidden elements
  // take neither clicks nor focus.
  return (
    <div className={block()} style={{ visibility: inputs.hasCovered() ? 'hidden' : undefined }}>
      <ScrollContent overflowXHidden>
        <div className={block.element('content')}>
          <inputs.ShouldUpdateInfo />
          {inputs.hasRequiredAuth() ? (
            <inputs.AuthorizationGate>
              <AuthContainer inputs={inputs} dialogs={dialogs} />
            </inputs.AuthorizationGate>
          ) : (
            <AnonymousContainer inputs={inputs} />
          )}
        </div>
      </ScrollContent>
    </div>
  );
});
