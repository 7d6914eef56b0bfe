import './PanelFrame.css';

import { AsideHeader, createBlock, IndentationContainer, Panel, PanelBlock } from '@pelora/clients-ui';
import type { KeyboardEventHandler, ReactNode } from 'react';

export type PanelFrameProps = {
  title: string;
  children?: ReactNode;
  /** Space around the content. Lists that reach from edge to edge switch it off. */
  isIndentationContainer?: boolean;
  testid?: string;
  testidTitle?: string;
};

const block = createBlock('panel-frame');

/** A header with controls on either side of the title, over content that takes the rest of the column and scrolls. */
export function PanelFrame({
  title,
  start,
  end,
  children,
  isIndentationContainer = true,
  testid,
  testidTitle,
  onKeyDown,
}: PanelFrameProps & { start?: ReactNode; end?: ReactNode; onKeyDown?: KeyboardEventHandler }) {
  return (
    <Panel testid={testid} onKeyDown={onKeyDown}>
      <PanelBlock>
        <AsideHeader>
          {start && <div className={block.element('controls', { start: true })}>{start}</div>}
          <h2 className={block.element('title')} title={title} data-testid={testidTitle}>
            {title}
          </h2>
          {end && <div className={block.element('controls', { end: true })}>{end}</div>}
        </AsideHeader>
      </PanelBlock>
      <PanelBlock withScroll>
        {isIndentationContainer ? <IndentationContainer>{children}</IndentationContainer> : children}
      </PanelBlock>
    </Panel>
  );
}
