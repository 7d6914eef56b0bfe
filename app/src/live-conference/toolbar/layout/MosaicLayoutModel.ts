/*
 * Tracks the layout with two independent machines, one for the lecturer mode and one for the
 * mosaic. A change starts with a pending event and ends with either the event that confirms it or
 * one that takes it back. As events that a state doesn't take are dropped, the order of calls
 * matters: confirming without a pending step before it has no effect.
 */
import { type Instance, types } from 'mobx-state-tree';
import { createMachine } from 'xstate';

import { createMachineModel } from '../createMachineModel';

/**
 * Both directions pass through PENDING, and from there the outcome must be named, as there is no
 * event that returns to the former mode by itself.
 */
const modeMachine = createMachine({
  id: 'mode-layout',
  initial: 'LECTURER',
  states: {
    LECTURER: { on: { EVENT_SET_PENDING: 'PENDING' } },
    PENDING: { on: { EVENT_SET_LECTURER: 'LECTURER', EVENT_SET_NOT_LECTURER: 'NOT_LECTURER' } },
    NOT_LECTURER: { on: { EVENT_SET_PENDING: 'PENDING' } },
  },
});

/**
 * The full path is needed because the event is taken in a nested state, where a bare name would
 * mean a sibling. While a change is pending this event isn't taken.
 */
const toAuto = { EVENT_SET_AUTO: '#mosaic-layout.AUTO_STATE' };
const beginAutoFocus = { EVENT_SET_PENDING_AUTO_FOCUS: 'PENDING_AUTO_FOCUS' };
const beginAutoEqual = { EVENT_SET_PENDING_AUTO_EQUAL: 'PENDING_AUTO_EQUAL' };
/**
 * The argument names the sibling to fall back to. From AUTO_EQUAL, a failure leads back to
 * AUTO_EQUAL and a success to AUTO_FOCUS_STATE.
 */
const pendingAutoFocus = (rest: string) => ({
  on: { EVENT_UNSET_PENDING: rest, EVENT_SET_AUTO_FOCUS: '#mosaic-layout.AUTO_FOCUS_STATE' },
});
const pendingAutoEqual = (rest: string) => ({
  on: { EVENT_UNSET_PENDING: rest, EVENT_SET_AUTO_EQUAL: '#mosaic-layout.AUTO_EQUAL_STATE' },
});

/** A pending change stays inside the layout that it would leave: that one still shows, and a failure returns to it. */
const mosaicMachine = createMachine({
  id: 'mosaic-layout',
  initial: 'AUTO_EQUAL_STATE',
  states: {
    AUTO_EQUAL_STATE: {
      initial: 'AUTO_EQUAL',
      states: {
        AUTO_EQUAL: { on: { ...beginAutoFocus, ...toAuto } },
        PENDING_AUTO_FOCUS: pendingAutoFocus('AUTO_EQUAL'),
      },
    },
    AUTO_FOCUS_STATE: {
      initial: 'AUTO_FOCUS',
      states: {
        AUTO_FOCUS: { on: { ...beginAutoEqual, ...toAuto } },
        PENDING_AUTO_EQUAL: pendingAutoEqual('AUTO_FOCUS'),
      },
    },
    AUTO_STATE: {
      initial: 'AUTO',
      states: {
        AUTO: { on: { ...beginAutoEqual, ...beginAutoFocus } },
        PENDING_AUTO_EQUAL: pendingAutoEqual('AUTO'),
        PENDING_AUTO_FOCUS: pendingAutoFocus('AUTO'),
      },
    },
  },
});

const ModeModel = createMachineModel('ModeLayout', modeMachine)
  .views((self) => ({
    // False while the mode is pending, unlike the mosaic getters, which stay true for the layout
    // being left.
    get isLecturer(): boolean {
      return self.state.matches('LECTURER');
    },
    get isLoadingLecturer(): boolean {
      return self.state.matches('PENDING');
    },
  }))
  .actions((self) => ({
    setPendingLecturer: () => self.send('EVENT_SET_PENDING'),
    setLecturer: () => self.send('EVENT_SET_LECTURER'),
    unsetLecturer: () => self.send('EVENT_SET_NOT_LECTURER'),
  }));

const MosaicModel = createMachineModel('Mosaic', mosaicMachine)
  .views((self) => ({
    get isAutoFocus(): boolean {
      return self.state.matches('AUTO_FOCUS_STATE');
    },
    get isAutoEqual(): boolean {
      return self.state.matches('AUTO_EQUAL_STATE');
    },
    get isAuto(): boolean {
      return self.state.matches('AUTO_STATE');
    },
    get isLoadingAutoFocus() {
      // The value of a nested state is an object such as { AUTO_EQUAL_STATE: 'PENDING_AUTO_FOCUS'
      // }, so looking at its values finds the pending step under whichever layout it began.
      return Object.values(self.state.value).includes('PENDING_AUTO_FOCUS');
    },
    get isLoadingAutoEqual() {
      return Object.values(self.state.value).includes('PENDING_AUTO_EQUAL');
    },
  }))
  .actions((self) => ({
    setPendingAutoFocus: () => self.send('EVENT_SET_PENDING_AUTO_FOCUS'),
    setPendingAutoEqual: () => self.send('EVENT_SET_PENDING_AUTO_EQUAL'),
    setAutoFocus: () => self.send('EVENT_SET_AUTO_FOCUS'),
    setAutoEqual: () => self.send('EVENT_SET_AUTO_EQUAL'),
    setAuto: () => self.send('EVENT_SET_AUTO'),
    // Serves both pending layouts, since the state itself knows where to return.
    unsetPending: () => self.send('EVENT_UNSET_PENDING'),
  }));

export const MosaicLayoutModel = types.model('MosaicLayout', {
  mode: types.optional(ModeModel, {}),
  mosaic: types.optional(MosaicModel, {}),
});

export type MosaicLayout = Instance<typeof MosaicLayoutModel>;
