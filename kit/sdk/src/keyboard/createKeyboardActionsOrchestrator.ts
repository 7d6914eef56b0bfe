import { ActionOrchestrator, findWinner, type KeyHandler, type KeyHandlerOptions } from './ActionOrchestrator';
import {
  getCandidates,
  getModifiers,
  KEY_ACTIONS,
  resolveKeyAction,
  swallowKeyEvent,
  type KeyAction,
  type Modifiers,
} from './keyActions';

type SetHandler = (handler: KeyHandler, options?: KeyHandlerOptions) => () => void;
type UnsetHandler = (handler: KeyHandler, options?: KeyHandlerOptions) => void;

/**
 * The page's one way to the keyboard. Screens register a handler for an action and remove it when they close; of all
 * that may take an event, only the newest handler of the highest priority runs. So the topmost layer wins, and no layer
 * has to know the others.
 */
export type KeyboardActionsOrchestrator = {
  [Action in KeyAction as `set${Capitalize<Action>}NextAction`]: SetHandler;
} & {
  [Action in KeyAction as `unset${Capitalize<Action>}NextAction`]: UnsetHandler;
} & {
  [Action in 'Escape' | 'Enter' as `set${Action}NextPriorityAction`]: (handler: KeyHandler) => () => void;
} & {
  [Action in 'Escape' | 'Enter' as `unset${Action}NextPriorityAction`]: (handler: KeyHandler) => void;
} & {
  /** The highest priority among all handlers that may take the action. */
  getMaxPriority(action: KeyAction): number | undefined;
  /** The lowest priority among the handlers of the action itself. */
  getMinPriority(action: KeyAction): number | undefined;
  dispose(): void;
};

type Options = {
  document: Pick<Document, 'addEventListener' | 'removeEventListener'>;
  /** While it says no, events pass untouched and no handler can be added. Those that are there stay. */
  isActive: () => boolean;
};

/** In ms. For so long the browser takes a key's next press for a repeat if it hasn't heard of the release. */
const REPEAT_TIME = 2000;

export function createManagedActionOrchestratorsFromDocumentEvents({
  document: page,
  isActive,
}: Options): KeyboardActionsOrchestrator {
  const orchestrators = Object.fromEntries(KEY_ACTIONS.map((action) => [action, new ActionOrchestrator()])) as Record<
    KeyAction,
    ActionOrchestrator
  >;
  const findCandidates = (action: KeyAction) => getCandidates(action).map((candidate) => orchestrators[candidate]);
  /** By the code of each key that went down in this window and is still held. */
  const pressedWith = new Map<string, Modifiers>();
  /** By the code of each key that was held as the window lost the focus: until when a repeat counts as a press. */
  const repeatCountsUntil = new Map<string, number>();
  let isDisposed = false;

  const rememberPress = (event: KeyboardEvent) => {
    const isPress = !event.repeat || event.timeStamp < (repeatCountsUntil.get(event.code) ?? 0);
    if (isPress) pressedWith.set(event.code, getModifiers(event));
    repeatCountsUntil.delete(event.code);
  };
  // A window without the focus never hears of the release.
  const forgetPresses = ({ timeStamp }: FocusEvent) => {
    for (const code of pressedWith.keys()) repeatCountsUntil.set(code, timeStamp + REPEAT_TIME);
    pressedWith.clear();
  };
  const handleKey = (event: KeyboardEvent) => {
    const modifiers = pressedWith.get(event.code);
    if (event.type === 'keyup') pressedWith.delete(event.code);
    // Another program's dialog that closes as a key goes down leaves its repeats and its release to this window.
    if (!modifiers || !isActive()) return;
    const action = resolveKeyAction(event, modifiers);
    const winner = findWinner(findCandidates(action));
    swallowKeyEvent(event, action, winner !== undefined);
    winner?.handler(event);
  };
  // First of all, since a field may keep a press to itself, or the window's own menu.
  window.addEventListener('keydown', rememberPress, true);
  page.addEventListener('keydown', handleKey);
  page.addEventListener('keyup', handleKey);
  window.addEventListener('blur', forgetPresses);

  const whileUsable =
    <Parameters extends unknown[]>(register: (...parameters: Parameters) => () => void) =>
    (...parameters: Parameters) => {
      if (isDisposed || !isActive()) throw new Error('Keyboard actions orchestrator is disposed or inactive');
      return register(...parameters);
    };
  const operations = KEY_ACTIONS.flatMap((action) => {
    const orchestrator = orchestrators[action];
    const name = action.charAt(0).toUpperCase() + action.slice(1);
    return [
      [`set${name}NextAction`, whileUsable(orchestrator.setNextAction.bind(orchestrator))],
      [`unset${name}NextAction`, orchestrator.unsetNextAction.bind(orchestrator)],
      [`set${name}NextPriorityAction`, whileUsable(orchestrator.setNextPriorityAction.bind(orchestrator))],
      [`unset${name}NextPriorityAction`, orchestrator.unsetNextPriorityAction.bind(orchestrator)],
    ];
  });
  return {
    ...(Object.fromEntries(operations) as KeyboardActionsOrchestrator),
    getMaxPriority: (action) => findWinner(findCandidates(action))?.priority,
    getMinPriority: (action) => orchestrators[action].getMinPriority(),
    dispose: () => {
      isDisposed = true;
      window.removeEventListener('keydown', rememberPress, true);
      page.removeEventListener('keydown', handleKey);
      page.removeEventListener('keyup', handleKey);
      window.removeEventListener('blur', forgetPresses);
      for (const orchestrator of Object.values(orchestrators)) orchestrator.clear();
    },
  };
}

/** On the page's own document, and always active. */
export function createActionOrchestratorsFromDocumentEvents(): KeyboardActionsOrchestrator {
  return createManagedActionOrchestratorsFromDocumentEvents({ document, isActive: () => true });
}
