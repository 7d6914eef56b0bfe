/*
 * Wraps whatever buttons it is given in a styled bar and turns `bottomBorder` into a modifier of
 * the class name; it holds no state and handles no clicks.
 */
import './AddressBookBottomActions.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type AddressBookBottomActionsProps = { children?: ReactNode; bottomBorder?: boolean };

const block = createBlock('address-book-bottom-actions');
const getModifiers = resolveGetBemMods<AddressBookBottomActionsProps>({ settings: ['bottomBorder'] });

/** The bar under the list. */
export function AddressBookBottomActions({ children, bottomBorder }: AddressBookBottomActionsProps) {
  return <div className={block(getModifiers({ bottomBorder }))}>{children}</div>;
}
