/*
 * Declares the contracts between the facade and the modules that a page may bring along: what each
 * module shows, what it needs from outside and how it is ended. Data comes in through source
 * objects, mostly as functions to be asked again, and goes out through read-only state. Changes go
 * through methods or executable actions. The factories at the end tie the modules together, since
 * the facade gets makers and not finished modules.
 */
import type { AbortableRequest } from '@pelora/async';
import type { ExecutableAction } from '@pelora/framework';
import type { NotificationsStore } from '@pelora/notifications';

import type { ApplicationVariant } from '../../contracts/variants';
import type { PwaState } from '../../preferences/pwaState';
import type { Observer } from './kernelModules';

// The modules that the desktop lacks. A page that has them hands their makers to the facade.

export type PwaPhase = 'active' | 'paused' | 'stopped';

/**
 * Has the same shape as `SuspensionHandle` of the lifecycle, so TypeScript accepts one for the
 * other; a change to either shape can end that.
 */
export interface PwaPauseHandle {
  readonly prepared: Promise<void>;
  retryPreparation(): Promise<void>;
  resume(): Promise<void>;
}

export interface PwaModule {
  store: {
    state: { readonly value: PwaState; readonly phase: PwaPhase; readonly error: unknown };
    executableActions: Record<'skipUpdate' | 'stop', ExecutableAction>;
    /**
     * Returns at once; whether the pause has been reached is told by `prepared` of the handle.
     */
    pause(): PwaPauseHandle;
  };
  /**
   * This module ends with `dispose`, the others here with `destroy`.
   */
  dispose(): void;
}

export type EffectiveConnectionType = '' | 'slow-2g' | '2g' | '3g' | '4g';

export interface NetworkSource {
  events: EventTarget;
  isOnline(): boolean;
  /**
   * Optional, so an implementation has to manage with `events` and `isOnline` alone.
   */
  connection?: EventTarget & { effectiveType: EffectiveConnectionType };
}

export interface NetInfoModule {
  state: Readonly<
    { effectiveType: EffectiveConnectionType; status: 'OFFLINE' | 'CONNECTING' | 'ONLINE' } & Record<
      'is2g' | 'is3g' | 'is4g' | 'isOffline' | 'isConnecting' | 'isOnline',
      boolean
    >
  >;
  /**
   * Unlike the `Observer` members elsewhere, this takes its callbacks one by one and returns a
   * synchronous stop function.
   */
  observe(source: NetworkSource, onError: (error: unknown) => void, onReady: () => void): () => void;
  /**
   * The type has no `false`: a ping that doesn't succeed can't be reported as a result, only by
   * rejection.
   */
  pingServer(request: () => unknown): Promise<true>;
  cancelPings(): void;
  setType(type: EffectiveConnectionType): void;
  setOnline(): void;
  setOffline(): void;
  setConnecting(): void;
  destroy(): void;
}

/**
 * Functions and not values, so that an observer gets the present answer whenever it asks.
 */
type CallFloatActionsSources = Record<'hasCallActive' | 'hasPurgatoryActive' | 'hasRequestedShare', () => boolean>;

export interface CallFloatActionsModule {
  state: { readonly disabled: boolean; readonly active: boolean };
  executableActions: { setActive: ExecutableAction<boolean> };
  observeAvailability: Observer<CallFloatActionsSources>;
  destroy(): void;
}

export interface PurgatorySources {
  hasPurgatoryRoom(): boolean;
  /** The number that was called: the waiting room has a name of its own. */
  getConference(): string | undefined;
  requestTone(character: string): AbortableRequest<unknown>;
  hasCallActive(): boolean;
}

export interface PurgatoryAutoConnectionModule {
  state: { readonly isAvailableAutoConnectionPurgatory: boolean };
  observe: Observer<PurgatorySources>;
  destroy(): void;
}

export interface SettingsStepView
  extends
    Readonly<Record<'active' | 'completed' | 'disabled' | 'isPossibleSkip', boolean>>,
    Record<'activate' | 'deactivate' | 'enable' | 'disable' | 'complete' | 'incomplete', () => void> {
  readonly id: string;
  /**
   * May be undefined, so a step can't be placed by its index without a check.
   */
  readonly index: number | undefined;
  setIsPossibleSkip(value: boolean): void;
}

export interface SettingsStepsState
  extends
    Readonly<Record<'nextStep' | 'prevStep' | 'nextIncompletedStep' | 'activeStep', SettingsStepView | undefined>>,
    Readonly<Record<'isNextIncompletedStep' | 'isAllStepsCompleted' | 'isStepsWithIndex', boolean>>,
    Readonly<Record<'steps' | 'orderedSteps', readonly SettingsStepView[]>> {
  /**
   * A number even while `activeStep` is undefined, so check `activeStep` before relying on it.
   */
  readonly indexActiveStep: number;
  getStepById(id: string): SettingsStepView | undefined;
  hasLastStep(step: SettingsStepView): boolean;
  hasActiveStepSettingsDevices(): boolean;
  goToNextStep(): boolean;
  goToPrevStep(): boolean;
  setActiveStep(id: string): void;
}

export interface SettingsStepsSources extends Record<
  | 'hasDeviceTrack'
  | 'hasConnected'
  | 'hasCallInProgress'
  | 'hasIncomingAvailable'
  | 'hasPurgatoryRoom'
  | 'hasCallActive',
  () => boolean
> {
  variant: ApplicationVariant;
  /** These two on the web only. */
  hasFakeMic?(): boolean;
  hasFailedAvatar?(): boolean;
}

export interface SettingsStepsModule {
  state: SettingsStepsState;
  /**
   * Makes an observer on request, which fits `createSingleConnection`: that asks for one at each
   * new connection.
   */
  createObserver(): Observer<{ sources: SettingsStepsSources; checkpoint?: () => void }>;
  destroy(): void;
}

export interface VariantFactories {
  /** Only for a page that can be installed. */
  createPwaModule?(notifications: NotificationsStore): PwaModule;
  createSettingsSteps(variant: 'web' | 'screencast'): SettingsStepsModule;
  createNetInfo(): NetInfoModule;
  createCallFloatActions(): CallFloatActionsModule;
  createPurgatoryAutoConnection(settings: { conference?: string; pin?: string }): PurgatoryAutoConnectionModule;
}
