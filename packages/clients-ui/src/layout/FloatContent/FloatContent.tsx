import './FloatContent.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useLayoutEffect, useRef } from 'react';

import { createBlock } from '../../className';
import { useAutoHideTransition } from '../../helpers/useAutoHideTransition';
import { afterTransition } from '../../helpers/withTransition';

export type FloatContentProps = {
  children?: ReactNode;
  /** Without it, the content shows when the pointer moves and hides while it rests. */
  active?: boolean;
  /** Hears of each showing and hiding that the owner hasn't asked for. */
  setActive?: (active: boolean) => void;
  /** "static" is always there, unless `active` says otherwise. */
  position?: 'bottom-center' | 'bottom' | 'top' | 'top-right' | 'top-right-no-padding' | 'right-center' | 'static';
  /** What changes when it hides: "position" moves it out. */
  type?: 'position' | 'opacity';
  /** Keeps the children while they are hidden. */
  isNotUnmount?: boolean;
  testid?: string;
};

type ModifierProps = FloatContentProps & { animating: boolean };

const block = createBlock('float-content');
const getModifiers = resolveGetBemMods<ModifierProps>({
  settings: ['active', 'animating', 'isNotUnmount'],
  values: ['position', 'type'],
});

/** Controls that lie on a picture. They are there while one needs them. */
export function FloatContent({
  children,
  active: parentActive,
  setActive,
  position = 'bottom-center',
  type = 'position',
  isNotUnmount = false,
  testid,
}: FloatContentProps) {
  const elRef = useRef<HTMLDivElement>(null);
  const transitionPropertyName = type === 'opacity' ? 'opacity' : 'transform';
  const { active, animating, stopAnimating } = useAutoHideTransition({
    parentActive,
    elRef,
    transitionPropertyName,
    enabled: position !== 'static',
    onChangeActive: setActive,
  });
  useLayoutEffect(() => {
    return animating ? afterTransition(elRef.current!, transitionPropertyName, stopAnimating) : undefined;
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- it may turn back on its way
  }, [active, animating, transitionPropertyName, stopAnimating]);

  return (
    <div
      ref={elRef}
      data-testid={testid}
      className={block(getModifiers({ active, animating, position, type, isNotUnmount }))}
    >
      {(active || animating || isNotUnmount) && children}
    </div>
  );
}
