import './FieldUnderline.css';

import { resolveGetBemMods } from '@pelora/utils';

import { createBlock } from '../../className';

type FieldUnderlineProps = { disabled?: boolean };

const block = createBlock('field-underline');
const getModifiers = resolveGetBemMods<FieldUnderlineProps>({ settings: ['disabled'] });

/**
 * The line of a field; its nearest positioned parent is the field. That may set `--ui-comp-field-underline-width`, as a
 * border's width for one to four sides, `--ui-comp-field-underline-radius` and `--ui-comp-field-underline-color`.
 */
export function FieldUnderline({ disabled = false }: FieldUnderlineProps) {
  return <div className={block(getModifiers({ disabled }))} />;
}
