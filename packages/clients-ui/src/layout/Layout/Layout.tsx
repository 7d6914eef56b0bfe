/*
 * Arranges the navigation, a resizable side column, the workspace with its bars and optional
 * panel, and a footer. The column's width is handled by `useEdgeResize`: DragPanel passes it the
 * mouse moves and button clicks, and it works on the element in `asideRef`. LayoutMediaArea
 * reports through `setIsPanelRight` where the panel stands, which comes back as a modifier of the
 * whole block. The top bar and the footer are FloatContents that share one decision on whether
 * they show.
 */
import './Layout.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useRef, useState } from 'react';

import { createBlock } from '../../className';
import { useEdgeResize } from '../../helpers/useEdgeResize';
import { DragPanel } from '../DragPanel/DragPanel';
import { FloatContent } from '../FloatContent/FloatContent';
import { LayoutMediaArea } from '../LayoutMediaArea/LayoutMediaArea';

export type LayoutProps = {
  lang?: string;
  /**
   * The render props are called as plain functions while Layout draws. A new function at each
   * drawing therefore doesn't remount its content by itself, and hooks called directly inside one
   * would count as Layout's own.
   */
  renderNav: () => ReactNode;
  renderAside: () => ReactNode;
  renderWorkspace: () => ReactNode;
  renderWorkspaceTop: () => ReactNode;
  renderWorkspaceBottom: () => ReactNode;
  /** Lies over the workspace. */
  renderWorkspaceFloatContent: () => ReactNode;
  /** Usually gives a `LayoutMediaPanel`. */
  renderWorkspacePanel?: () => ReactNode;
  renderFooter: () => ReactNode;
  /**
   * Only sets a modifier: `renderAside` is called and its content mounted even when this is false.
   */
  isActiveAside?: boolean;
  /** A small window: the bars lie over the workspace, and hide while the pointer rests. */
  compact?: boolean;
  /** Smaller still: without bars. */
  superCompact?: boolean;
  /**
   * Without it the footer isn't drawn at all, and `renderFooter` isn't called.
   */
  footerWorkspace?: boolean;
  /** Keeps the bars from hiding. */
  forceShownFloatPanel?: boolean;
  /** In pixels. */
  initialWidthAside?: number;
  onChangeWidthAside?: (width: number) => void;
};

type ModifierProps = {
  panelPlacement?: 'right' | 'bottom';
  footerWorkspace: boolean;
  compact: boolean;
  activeAside: boolean;
};

const MIN_ASIDE_WIDTH = 296;
const MAX_ASIDE_WIDTH = 500;

const block = createBlock('layout');
const getModifiers = resolveGetBemMods<ModifierProps>({
  settings: ['footerWorkspace', 'compact', 'activeAside'],
  values: ['panelPlacement'],
});

/** The frame of the main window. */
export function Layout({
  lang,
  renderNav,
  renderAside,
  renderWorkspace,
  renderWorkspaceTop,
  renderWorkspaceBottom,
  renderWorkspaceFloatContent,
  renderWorkspacePanel,
  renderFooter,
  isActiveAside = false,
  compact = false,
  superCompact = false,
  footerWorkspace = false,
  forceShownFloatPanel = false,
  initialWidthAside = MIN_ASIDE_WIDTH,
  onChangeWidthAside,
}: LayoutProps) {
  const asideRef = useRef<HTMLDivElement>(null);
  const [isPanelRight, setIsPanelRight] = useState(false);
  const aside = useEdgeResize({
    targetRef: asideRef,
    resizeEdge: 'right',
    minValue: MIN_ASIDE_WIDTH,
    maxValue: MAX_ASIDE_WIDTH,
    initialValue: initialWidthAside,
    onChange: onChangeWidthAside,
  });

  const isFloating = compact || superCompact;
  // False hides the bars, true keeps them, and undefined lets a floating bar follow the pointer.
  // `superCompact` wins: with `forceShownFloatPanel` also set, the result is still false. The `||
  // undefined` matters, since a plain false would hide the bars in an ordinary window too.
  const areBarsShown = superCompact ? false : forceShownFloatPanel || undefined;
  const panelSide = isPanelRight ? 'right' : 'bottom';
  // A super compact window takes the `compact` modifier as well. Without a panel the placement is
  // undefined, whatever side was last reported.
  const modifiers = getModifiers({
    panelPlacement: renderWorkspacePanel && panelSide,
    footerWorkspace,
    compact: isFloating,
    activeAside: isActiveAside,
  });
  // Goes either into LayoutMediaArea or straight into the section. When the panel prop comes or
  // goes, the parent changes, so React mounts the workspace afresh and state held inside it is
  // lost.
  const workspace = (
    <div className={block.element(['workspace', 'content'])}>
      {renderWorkspaceFloatContent()}
      {renderWorkspace()}
    </div>
  );

  return (
    <div className={block(modifiers)} lang={lang}>
      <div className={block.element('nav')}>{renderNav()}</div>
      <div className={block.element('wrapper-content')}>
        <main className={block.element('content')}>
          <aside className={block.element('aside')}>
            <div className={block.element('aside-viewport')}>
              <div ref={asideRef} className={block.element('aside-content')}>
                {renderAside()}
              </div>
            </div>
            <DragPanel
              direction={aside.isChanged}
              setMaxSize={aside.setMaxValue}
              setMinSize={aside.setMinValue}
              onResizeStart={aside.startResize}
              onResize={aside.resize}
              onResizeEnd={aside.stopResize}
            />
          </aside>
          <section className={block.element('workspace')}>
            <div className={block.element(['workspace', 'top'])}>
              <FloatContent active={areBarsShown} position={isFloating ? 'top' : 'static'}>
                {renderWorkspaceTop()}
              </FloatContent>
            </div>
            {renderWorkspacePanel ? (
              <LayoutMediaArea panel={renderWorkspacePanel()} onChangeRight={setIsPanelRight}>
                {workspace}
              </LayoutMediaArea>
            ) : (
              workspace
            )}
            <div className={block.element(['workspace', 'bottom'])}>{renderWorkspaceBottom()}</div>
          </section>
        </main>
        {footerWorkspace && (
          <FloatContent active={areBarsShown} position={isFloating ? 'bottom' : 'static'} isNotUnmount>
            <footer className={block.element('footer')}>{renderFooter()}</footer>
          </FloatContent>
        )}
      </div>
    </div>
  );
}
