/*
 * Builds the list of steps for a variant and keeps it in line with devices, connection and calls.
 * Each rule pairs a boolean read from the sources or the model with a change to the steps. An
 * observer watches its rules and remembers their last values, so reconnecting it applies only what
 * has changed. Some rules read what others write, for example the disabled flag of the active
 * step. Outside, the steps appear as frozen views that carry their own commands.
 */
import { runCleanups } from '@pelora/async';
import { watchReaction } from '@pelora/framework';
import { destroy, isAlive, type Instance } from 'mobx-state-tree';

import type {
  SettingsStepsModule,
  SettingsStepsSources,
  SettingsStepsState,
  SettingsStepView,
} from '../../application/facade/variantModules';
import { createReadOnlyView } from '../../stores/createReadOnlyView';
import { SettingsStepsModel, type SettingsStep } from './SettingsStepsModel';

type Steps = Instance<typeof SettingsStepsModel>;

/** `apply` runs when the value changes, with `isImmediate` also for the first one ever seen. */
type Rule = { key: string; read: () => boolean; apply: (value: boolean) => void; isImmediate?: boolean };

/**
 * The web steps are sorted by index, the screencast steps keep this order. The two that start
 * completed have no rule that completes them, so they do not hold up isAllStepsCompleted.
 */
const STEPS = {
  web: [
    { id: 'SettingsDevices', index: 1 },
    { id: 'ConnectionSettings', index: 2 },
  ],
  screencast: [
    { id: 'SettingsDevices' },
    { id: 'DeviceSettings', completed: true },
    { id: 'ConnectionSettings' },
    { id: 'CallStatistics', completed: true },
  ],
};

/**
 * Copies property descriptors instead of spreading, so getters of the read-only view stay getters.
 * A spread would store the values of this moment.
 */
function createSettingsStepView(step: SettingsStep): SettingsStepView {
  const { activate, deactivate, enable, disable, complete, incomplete, setIsPossibleSkip } = step;
  const commands = { activate, deactivate, enable, disable, complete, incomplete, setIsPossibleSkip };
  return Object.freeze(
    Object.defineProperties(commands, Object.getOwnPropertyDescriptors(createReadOnlyView(step))),
  ) as SettingsStepView;
}

function createState(model: Steps): SettingsStepsState {
  // Each step gets one view for the life of the state. Callers can therefore compare views by
  // identity, as hasLastStep does.
  const views = new Map(model.steps.map((step) => [step, createSettingsStepView(step)]));
  const viewOf = (step: SettingsStep | undefined) => step && views.get(step);
  const getOrdered = () => model.orderedSteps.flatMap((step) => views.get(step) ?? []);
  return Object.freeze<SettingsStepsState>({
    get steps() {
      return getOrdered();
    },
    get orderedSteps() {
      return getOrdered();
    },
    get nextStep() {
      return viewOf(model.nextStep);
    },
    get prevStep() {
      return viewOf(model.prevStep);
    },
    get nextIncompletedStep() {
      return viewOf(model.nextIncompletedStep);
    },
    get activeStep() {
      return viewOf(model.activeStep);
    },
    get indexActiveStep() {
      return model.indexActiveStep;
    },
    get isNextIncompletedStep() {
      return model.nextIncompletedStep !== undefined;
    },
    get isAllStepsCompleted() {
      return model.nextIncompletedStep === undefined;
    },
    get isStepsWithIndex() {
      return model.isStepsWithIndex;
    },
    getStepById: (id) => viewOf(model.getStepById(id)),
    // Expects a view handed out by this state; a step of the model itself would not match.
    hasLastStep: (step) => getOrdered().at(-1) === step,
    hasActiveStepSettingsDevices: () => model.getStepById('SettingsDevices')?.active ?? false,
    goToNextStep: model.goToNextStep,
    goToPrevStep: model.goToPrevStep,
    setActiveStep: model.setActiveStep,
  });
}

function requireStep(model: Steps, id: string): SettingsStep {
  const step = model.getStepById(id);
  if (!step) throw new Error(`Missing settings step ${id}`);
  return step;
}

function listStatusRules(model: Steps, sources: SettingsStepsSources): Rule[] {
  const isWeb = sources.variant === 'web';
  const devices = requireStep(model, 'SettingsDevices');
  const connection = requireStep(model, 'ConnectionSettings');
  const completing = (step: SettingsStep) => (isDone: boolean) => (isDone ? step.complete() : step.incomplete());
  const disabling = (step: SettingsStep) => (isDisabled: boolean) => (isDisabled ? step.disable() : step.enable());
  // Only ever takes the active step away. When the condition ends, nothing is activated again.
  const leaveIf = (isOver: boolean) => isOver && model.activeStep?.deactivate();
  const isBusy = () => sources.hasCallInProgress() || sources.hasIncomingAvailable();

  // A function, so that the lookups happen for a screencast alone: the web list has neither of
  // these steps, and requireStep would throw.
  const screencastDetails = (): Rule[] => [
    {
      key: 'device details disabled',
      // Reads the model, not the sources, so the details follow whatever disables or enables the
      // devices step.
      read: () => devices.disabled,
      apply: disabling(requireStep(model, 'DeviceSettings')),
    },
    {
      key: 'statistics disabled',
      isImmediate: true,
      // Statistics are open only in an active call with no incoming one and no waiting room.
      read: () => sources.hasIncomingAvailable() || sources.hasPurgatoryRoom() || !sources.hasCallActive(),
      apply: disabling(requireStep(model, 'CallStatistics')),
    },
  ];
  // The rules are set up in this order. 'active disabled' comes after those that disable steps, so
  // its first reading already includes what they applied.
  return [
    { key: 'device ready', read: () => sources.hasDeviceTrack(), apply: completing(devices) },
    {
      key: 'connection ready',
      read: () => sources.hasConnected() || sources.hasCallInProgress(),
      apply: completing(connection),
    },
    {
      key: 'connection disabled',
      isImmediate: true,
      // On the web only a call in progress or an incoming one disables the connection. A
      // screencast without a device track has it disabled too, until the devices step is
      // completed.
      read: () => isBusy() || (!isWeb && !devices.completed),
      apply: disabling(connection),
    },
    { key: 'device disabled', read: isBusy, apply: disabling(devices) },
    ...(isWeb ? [] : screencastDetails()),
    { key: 'active disabled', isImmediate: true, read: () => model.activeStep?.disabled ?? false, apply: leaveIf },
    isWeb
      ? {
          key: 'web call',
          read: () => sources.hasCallInProgress(),
          // During a call no step is active; when it ends, the connection step is. Without
          // isImmediate, a page that starts outside a call is not moved.
          apply: (isInCall) => (isInCall ? leaveIf(true) : model.setActiveStep(connection.id)),
        }
      : { key: 'screencast connected', read: () => sources.hasConnected(), apply: leaveIf },
  ];
}

/** Leads on to the connection once, and back to the devices whenever they need attention. */
function createNavigation(model: Steps): (sources: SettingsStepsSources) => Rule[] {
  // Lives as long as the observer, not one connection to its sources, so reconnecting does not
  // lead the user on again.
  let hasNavigated = false;
  // Going back to the devices counts as well: after that, good devices no longer move the user to
  // the connection by themselves.
  const goTo = (id: string) => {
    hasNavigated = true;
    model.setActiveStep(id);
  };
  return (sources) => {
    const areDevicesGood = () => requireStep(model, 'SettingsDevices').completed && !sources.hasFakeMic?.();
    return [
      {
        key: 'devices good',
        isImmediate: true,
        read: areDevicesGood,
        apply: (areGood) => areGood && !hasNavigated && goTo('ConnectionSettings'),
      },
      {
        key: 'devices need attention',
        isImmediate: true,
        // A missing track alone asks for no attention. A track with a fake microphone does: the
        // step is completed, yet the devices are not good.
        read: () => (sources.hasDeviceTrack() || (sources.hasFailedAvatar?.() ?? false)) && !areDevicesGood(),
        apply: (needsAttention) => needsAttention && goTo('SettingsDevices'),
      },
    ];
  };
}

/** The steps from the devices to the connection that come before a call, and which of them is due. */
export function createSettingsSteps(variant: 'web' | 'screencast'): SettingsStepsModule {
  const model = SettingsStepsModel.create({ steps: STEPS[variant] });
  return {
    state: createState(model),

    createObserver() {
      const listNavigationRules = createNavigation(model);
      // Shared by all calls of the returned observer. If a track was there before a reconnect and
      // still is, 'device ready' changes nothing.
      const previous = new Map<string, boolean>();
      let isFirstCall = true;
      return ({ sources, checkpoint }, onError) => {
        const ends: (() => void)[] = [];
        try {
          if (sources.variant !== variant) throw new Error('Step sources belong to another application variant');
          const rules = [
            ...listStatusRules(model, sources),
            ...(variant === 'web' ? listNavigationRules(sources) : []),
          ];
          for (const { key, read, apply, isImmediate = false } of rules) {
            const follow = (value: boolean) => {
              // A first value of true under 'web call' is only noted, under 'devices good' it is
              // applied. Later values count only if they differ from the noted one.
              const isDue = previous.has(key) ? previous.get(key) !== value : isImmediate;
              previous.set(key, value);
              if (isDue) apply(value);
            };
            // Firing at once records a first value for each rule, including those that do not
            // apply it.
            ends.push(watchReaction(read, follow, { fireImmediately: true, onError }));
            if (isFirstCall) checkpoint?.();
          }
        } catch (error) {
          // Reactions set up before the error stay in `ends`, and the function returned below
          // still ends them.
          onError(error);
        }
        isFirstCall = false;
        // Splicing empties the list, so a second call finds nothing left to end.
        return () => runCleanups(ends.splice(0), 'Settings step observer cleanup failed');
      };
    },

    destroy() {
      if (isAlive(model)) destroy(model);
    },
  };
}
