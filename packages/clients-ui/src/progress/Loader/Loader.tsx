import './Loader.css';

import { TimeoutRequester } from '@pelora/timeout-requester';
import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useEffect } from 'react';

import { createBlock } from '../../className';
import { type TransitionProps, withTransition } from '../../helpers/withTransition';
import { BackdropLoader } from '../BackdropLoader/BackdropLoader';

export type LoaderProps = {
  align?: 'center' | 'bottom';
  /** Dims what is being loaded. */
  backdrop?: boolean;
  /** For how many ms it stays after `active` has ended: work in many short steps then shows as one. */
  timeoutHiding?: number;
};

export type LoaderWrapperProps = {
  children?: ReactNode;
  flex?: boolean;
  /** A number is in pixels. */
  width?: number | string;
  height?: number | string;
};

const block = createBlock('loader');
const getModifiers = resolveGetBemMods<LoaderProps & TransitionProps>({
  settings: ['active', 'animating'],
  values: ['align'],
});
const getWrapperModifiers = resolveGetBemMods<LoaderWrapperProps>({ settings: ['flex'] });

function AnimatedLoader({
  align = 'center',
  backdrop = false,
  timeoutHiding = 0,
  active,
  animating,
  parentActive,
  activate,
  deactivate,
  transitionRef,
}: LoaderProps & TransitionProps) {
  useEffect(() => {
    if (parentActive === undefined) return undefined;
    if (parentActive) {
      activate();
      return undefined;
    }
    const timer = new TimeoutRequester();
    timer.request(deactivate, timeoutHiding);
    return () => timer.cancelRequest();
  }, [parentActive, timeoutHiding, activate, deactivate]);

  const modifiers = getModifiers({ active, animating, align });
  return (
    <div ref={transitionRef} className={block(modifiers)}>
      <div className={block.element('el', modifiers)} role={active ? 'progressbar' : undefined}>
        <div className={block.element('bar', { primary: true })}>
          <div className={block.element(['bar', 'inner'])} />
        </div>
        <div className={block.element('bar', { secondary: true })}>
          <div className={block.element(['bar', 'inner'])} />
        </div>
      </div>
      {backdrop && <BackdropLoader active={active || animating} />}
    </div>
  );
}

/** A thin bar over content that is being loaded, or at the bottom of a panel. Stands in a `LoaderWrapper`. */
export const Loader = withTransition<LoaderProps>(AnimatedLoader, { transitionPropertyName: 'opacity' });

/** The content that a loader lies on. */
export function LoaderWrapper({ children, flex = false, width, height }: LoaderWrapperProps) {
  return (
    <div className={block.element('wrapper', getWrapperModifiers({ flex }))} style={{ width, height }}>
      {children}
    </div>
  );
}
