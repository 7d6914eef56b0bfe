import './Status.css';

import { resolveGetBemMods } from '@pelora/utils';

import { createBlock } from '../../className';

/** Of a contact, a participant, or the user's own connection. */
export type Presence =
  'offline' | 'registered' | 'inCall' | 'dnd' | 'online' | 'disconnected' | 'active' | 'inactive' | 'connected';

type StatusProps = { status?: Presence };

const block = createBlock('status');
const getModifiers = resolveGetBemMods<StatusProps>({ values: ['status'] });

/** The dot that tells whether someone can be reached. */
export function Status({ status }: StatusProps) {
  return <span className={block(getModifiers({ status }))} />;
}
