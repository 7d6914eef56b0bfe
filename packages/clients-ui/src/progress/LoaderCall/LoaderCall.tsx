/*
 * Draws four waves over a backdrop and leaves their fading to `withTransition`, which passes in
 * the state of the transition and the functions that change it. The component only compares what
 * its parent wants with that state and asks for a change when they differ.
 */
import './LoaderCall.css';

import { resolveGetBemMods } from '@pelora/utils';
import { useEffect } from 'react';

import { createBlock } from '../../className';
import { type TransitionProps, withTransition } from '../../helpers/withTransition';
import { BackdropLoader } from '../BackdropLoader/BackdropLoader';

const wrapper = createBlock('wrapper');
const block = createBlock('loader-call');
const getModifiers = resolveGetBemMods<TransitionProps>({ settings: ['active', 'animating'] });

function AnimatedLoaderCall({
  active,
  animating,
  parentActive = active,
  activate,
  deactivate,
  transitionRef,
}: TransitionProps) {
  // An undefined `parentActive` has taken the value of `active` by default, so the two are equal
  // and nothing is called.
  useEffect(() => {
    if (parentActive === active) return;
    if (parentActive) activate();
    else deactivate();
  }, [parentActive, active, activate, deactivate]);

  // The backdrop also stays active while `animating`, so it isn't switched off before the waves
  // have faded. `transitionRef` sits on the waves, the element whose opacity changes.
  return (
    <div className={wrapper.element('wrapper-loader-call')}>
      <BackdropLoader active={active || animating} />
      <div ref={transitionRef} className={block(getModifiers({ active, animating }))}>
        <div className={block.element('wave')} />
        <div className={block.element('wave')} />
        <div className={block.element('wave')} />
        <div className={block.element('wave')} />
      </div>
    </div>
  );
}

/** Waves that go out while a call is being connected. They cover the nearest positioned element. */
export const LoaderCall = withTransition(AnimatedLoaderCall, { transitionPropertyName: 'opacity' });
