/*
 * Stacks two texts as spans in one div, styled as header and subheader.
 */
import './DoubleParagraph.css';

import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type DoubleParagraphProps = { header?: ReactNode; subheader?: ReactNode };

const block = createBlock('double-paragraph');

/** A line with a quieter one below. */
export function DoubleParagraph({ header, subheader }: DoubleParagraphProps) {
  // Both spans are rendered even without content, so a missing `subheader` leaves an empty span
  // behind.
  return (
    <div className={block()}>
      <span className={block.element('header')}>{header}</span>
      <span className={block.element('subheader')}>{subheader}</span>
    </div>
  );
}
