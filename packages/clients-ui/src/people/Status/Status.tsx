import './Status.css';

import { resolveGetBemMods } from '@pelora/utils';

import { createBlock } from '../../className';

/** Of a contact, a participant, or the user's own connection. */
export type Presence =
  'offline' | 'registered' | 'inCall' | 'dnd' | 'online' | 'disconnected' | 'active' | 'inactive' | 'connected';

type StatusProps = {
  status?: Presence;
  /** What the colour means, where no text beside it says so. */
  label?: string;
};

const block = createBlock('status');
const getModifiers = resolveGetBemMods<StatusProps>({ values: ['status'] });

/** The dot that tells whether someone can be reached. */
export function Status({ status, label }: StatusProps) {
  return <span className={block(getModifiers({ status }))} role={label && 'img'} aria-label={label} title={label} />;
}
