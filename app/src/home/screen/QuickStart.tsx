import './QuickStart.css';

import { createBlock, ScrollContent } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';

import type { WithInputs } from '../contracts';
import { AnonymousContainer, AuthContainer } from './containers';

const block = createBlock('quick-start');

/** The home screen. It stays mounted under a call, so that its list is there at once afterwards. */
export const QuickStart = observer(function QuickStart({ inputs }: WithInputs) {
  return (
    <div className={block()} style={{ visibility: inputs.hasCovered() ? 'hidden' : undefined }}>
      <ScrollContent overflowXHidden>
        <div className={block.element('content')}>
          <inputs.ShouldUpdateInfo />
          {inputs.hasRequiredAuth() ? (
            <inputs.AuthorizationGate>
              <AuthContainer inputs={inputs} />
            </inputs.AuthorizationGate>
          ) : (
            <AnonymousContainer inputs={inputs} />
          )}
        </div>
      </ScrollContent>
    </div>
  );
});
