import { initialSnapshot, takeEvent } from '@pelora/framework';
import { types } from 'mobx-state-tree';
import type { AnyMachineSnapshot, AnyStateMachine, EventFromLogic } from 'xstate';

/** A model whose `state` is where a machine stands. An event that the state doesn't take is dropped. */
export function createMachineModel<Machine extends AnyStateMachine>(name: string, machine: Machine) {
  return types
    .model(name)
    .volatile(() => ({ state: initialSnapshot(machine) as AnyMachineSnapshot }))
    .actions((self) => ({
      send(type: EventFromLogic<Machine>['type']) {
        self.state = takeEvent(machine, self.state, { type });
      },
    }));
}
