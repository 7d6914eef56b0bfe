import './Link.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { MouseEventHandler, ReactNode } from 'react';

import { createBlock } from '../../className';

type LinkLook = {
  /** "linkText" runs on in the text around it. */
  type?: 'link' | 'linkText' | 'menu';
  size?: 'regular' | 'small';
};

export type LinkProps = LinkLook & { children?: ReactNode; href?: string };

export type LinkButtonProps = LinkLook & {
  children?: ReactNode;
  title?: string;
  disabled?: boolean;
  onClick?: MouseEventHandler<HTMLButtonElement>;
};

const block = createBlock('link');
const getModifiers = resolveGetBemMods<LinkLook>({ values: ['type', 'size'] });

/** Opens outside of the page, which stays unnamed there. */
export function Link({ children, href, ...look }: LinkProps) {
  return (
    <a className={block(getModifiers(look))} href={href} target="_blank" rel="noreferrer">
      {children}
    </a>
  );
}

/** An action that looks like a link. */
export function LinkButton({
  children,
  type = 'link',
  size = 'regular',
  title,
  disabled = false,
  onClick,
}: LinkButtonProps) {
  return (
    <button
      type="button"
      className={block(getModifiers({ type, size }))}
      title={title}
      disabled={disabled}
      onClick={onClick}
    >
      {children}
    </button>
  );
}
