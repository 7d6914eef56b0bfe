import { Component, type ComponentType, createRef, type RefObject, type TransitionEvent } from 'react';

import { clientsUiLogger } from '../logger';

export type TransitionState = {
  active: boolean;
  /** On its way in or out: an element stays in the page while this or `active` is true. */
  animating: boolean;
};

/** What `withTransition` hands to its component. */
export type TransitionProps = TransitionState & {
  mounted: boolean;
  /** What the owner wants. After the first time it is the component that follows it. */
  parentActive: boolean | undefined;
  activate(): void;
  deactivate(): void;
  stopAnimation(): void;
  /** For the element whose transition ends the animation. */
  transitionRef: RefObject<HTMLDivElement | null>;
};

export type TransitionOptions = {
  className?: string;
  /** The CSS property to wait for. Without a transition of it, nothing that hides ever leaves the page. */
  transitionPropertyName: string;
};

export function isDocumentVisible(): boolean {
  return !document.hidden;
}

/**
 * Calls back once `property` is at rest: at once where nothing is drawn, as in a panel that is folded away. Events can't
 * tell this, since a transition that is cancelled before its first frame may send none. Returns the end of the wait.
 */
export function afterTransition(element: Element, property: string, onRest: () => void): () => void {
  let isWaiting = true;
  // One that has just ended can stay listed until the next frame, which would never come if it were awaited again.
  const awaited = new Set<Animation>();
  const check = () => {
    if (!isWaiting) return;
    const running = element
      .getAnimations()
      .find((it) => it instanceof CSSTransition && it.transitionProperty === property && !awaited.has(it));
    if (!running) {
      onRest();
      return;
    }
    awaited.add(running);
    running.finished.then(check, check);
  };
  check();
  return () => {
    isWaiting = false;
  };
}

/** Only a change from rest is animated, and only if it can be seen. One that interrupts another jumps to the end. */
export function changeActive(state: TransitionState, active: boolean): TransitionState {
  return { active, animating: active !== state.active && !state.animating && isDocumentVisible() };
}

/**
 * Lets a component appear and leave by a CSS transition: it says when, through `activate` and `deactivate`, and draws
 * `active` and `animating` as modifiers.
 */
export function withTransition<Props extends object>(
  Animated: ComponentType<Props & TransitionProps>,
  { className, transitionPropertyName }: TransitionOptions,
) {
  return class WithTransition extends Component<Props & { active?: boolean }, TransitionState & { mounted: boolean }> {
    static readonly displayName = `WithTransition(${Animated.displayName ?? Animated.name})`;

    override state = { active: false, animating: false, mounted: false };
    readonly #box = createRef<HTMLDivElement>();
    readonly #transitionRef = createRef<HTMLDivElement>();
    #stopWaiting: (() => void) | undefined;

    override componentDidMount() {
      // oxlint-disable-next-line react/no-did-mount-set-state -- what appears has to be there first, hidden
      this.setState({ mounted: true });
      if (this.props.active) this.#change(true);
    }

    override componentDidUpdate(_props: unknown, previous: TransitionState) {
      if (this.state.animating === previous.animating) return;
      this.#stopWaiting?.();
      const element = this.#transitionRef.current;
      if (element && this.state.animating)
        this.#stopWaiting = afterTransition(element, transitionPropertyName, this.#stopAnimation);
    }

    #change(active: boolean) {
      this.setState(changeActive(this.state, active));
      // Makes the browser lay out what is there now: a transition needs something to start from.
      const { offsetWidth, offsetHeight } = this.#box.current ?? {};
      clientsUiLogger('repaint', offsetWidth, offsetHeight);
    }

    /** These two are also for an owner that holds a reference. */
    readonly activate = () => this.#change(true);
    readonly deactivate = () => this.#change(false);

    readonly #stopAnimation = () =>
      this.setState(({ active, animating }, { active: parentActive = active }) =>
        // Where the owner wants something else, its change is still to come.
        animating && parentActive === active ? { animating: false } : null,
      );

    readonly #onTransitionEnd = ({ target, propertyName }: TransitionEvent) => {
      if (target === this.#transitionRef.current && propertyName === transitionPropertyName) this.#stopAnimation();
    };

    override render() {
      return (
        <div ref={this.#box} className={className} onTransitionEnd={this.#onTransitionEnd}>
          <Animated
            {...this.props}
            {...this.state}
            parentActive={this.props.active}
            activate={this.activate}
            deactivate={this.deactivate}
            stopAnimation={this.#stopAnimation}
            transitionRef={this.#transitionRef}
          />
        </div>
      );
    }
  };
}
