import type { AbortableRequest } from '@pelora/async';
import type { MessageDescriptor } from '@pelora/translations';

export type Placement = 'top' | 'bottom' | 'left' | 'right';
export type ClickNavigation = { testId: string; stepId: string };

/** While the content isn't on the screen, the anchor is clicked to reveal it. */
export type StepOpening = {
  anchorId: string | readonly string[];
  contentId: string | readonly string[];
  contentContainerId?: string;
  waitForElements?: boolean;
};

export type StepPreparation = {
  openings?: readonly StepOpening[];
  /** Observable. */
  waitUntil?: () => boolean;
  /** Takes the place of the openings. */
  run?: (signal: AbortSignal) => Promise<void>;
};

export type StepDefinition = {
  /** Of the step's main element. It becomes the step's id. */
  testId: string;
  /** Among which the highlighted element is looked for. By default the main element. */
  targetIds?: readonly string[];
  blockTargetInteraction?: boolean;
  /** The user's click on one of these elements leads to that step. */
  clickNavigation?: readonly ClickNavigation[];
  prepare?: StepPreparation;
};

export type CatalogStep = Omit<StepDefinition, 'testId' | 'targetIds'> & {
  id: string;
  targetIds: readonly string[];
  /** Both are observable, and read whenever the tooltip is drawn. */
  readonly title: MessageDescriptor;
  readonly content: MessageDescriptor;
  placement?: Placement;
};

export type TourState = {
  queueStepIds: readonly string[];
  catalogSteps: readonly CatalogStep[];
  pauseTourTestIds: readonly string[];
  currentStepId?: string;
};

export interface TourCoreApi {
  onFullTourRequested(callback: () => void): () => void;
  /** The listener is told which steps can't be shown now. */
  subscribeExcludedSteps(listener: (ids: readonly string[]) => void): () => void;
  hideAllNotifications?(): void;
  showTourUnavailable?(): void;
  showFailedToLoadData(error: unknown): void;
  /** Told at the start and whenever it changes. Once it is over, the tour comes only if the user asks for it. */
  reportIsOver(isOver: boolean): void;
}

export interface TourServerApi {
  getData(): AbortableRequest<{ state: TourState }>;
  hasAbortedError(error: unknown): boolean;
}
