/*
 * Builds a poll card from parts that hang on the PollCard function, so one import brings them all.
 * The card itself only wraps its children: it draws them in the order given and requires none of
 * them. The header is the part with logic, leaving out each text that isn't a valid string.
 */
import './PollCard.css';

import { isValidNumber, isValidString } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type PollCardHeaderProps = {
  title?: string;
  subtitle?: string;
  /** What it is, above the title. */
  meta?: string;
  metaCounter?: string | number;
};

type Part = { children?: ReactNode };

const block = createBlock('poll-card');

function PollCardHeader({ title, subtitle, meta, metaCounter }: PollCardHeaderProps) {
  const hasMeta = isValidString(meta);
  // The counter may be text or a number, so either check is enough. With metaCounter 12 and no
  // meta, the row is drawn with the counter alone.
  const hasCounter = isValidString(metaCounter) || isValidNumber(metaCounter);
  return (
    <div className={block.element('header')}>
      {(hasMeta || hasCounter) && (
        <div className={block.element('meta')}>
          {hasMeta && <span className={block.element('meta-title')}>{meta}</span>}
          {hasCounter && <span className={block.element('meta-counter')}>{metaCounter}</span>}
        </div>
      )}
      {isValidString(title) && <div className={block.element('title')}>{title}</div>}
      {isValidString(subtitle) && <div className={block.element('subtitle')}>{subtitle}</div>}
    </div>
  );
}

/** A poll in the chat, made of `PollCard.Header`, `PollCard.Content` and `PollCard.Footer`. */
export const PollCard = Object.assign(({ children }: Part) => <div className={block()}>{children}</div>, {
  Header: PollCardHeader,
  Content: ({ children }: Part) => <div className={block.element('content')}>{children}</div>,
  Footer: ({ children }: Part) => <div className={block.element('footer')}>{children}</div>,
});
