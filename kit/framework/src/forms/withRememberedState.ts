import {
  getSnapshot,
  getType,
  isArrayType,
  isMapType,
  isStateTreeNode,
  type IAnyType,
  type IModelType,
  type ModelProperties,
} from 'mobx-state-tree';

import { resolveSetter } from '../tree/setters';
import { pickChanges } from './pickChanges';

type FieldsMembers = {
  /** The form's values: a plain record of field name to value. */
  readonly currentState: object;
  setCurrentState(state: never): void;
};
type StateOf<Members extends FieldsMembers> = Members['currentState'];
type DependentDataOf<Members> = Members extends { setDependentData(data: infer Data): void } ? Data : undefined;

/** What `withRememberedState` may find in a fields model beside the members that it needs. */
type OptionalMembers = {
  /** Takes what comes along with the form's state: the options of a choice, for instance. */
  setDependentData?(data: unknown): void;
  /** For each field the names of those that a change of it affects. */
  readonly depends?: Record<string, readonly string[]>;
};

/**
 * Adds to a form's fields the memory of the values last loaded or saved: it tells what has changed since and leads back.
 */
export function withRememberedState<Properties extends ModelProperties, Members extends FieldsMembers, Input, Output>(
  fieldsType: IModelType<Properties, Members, Input, Output>,
) {
  type State = StateOf<Members>;
  return fieldsType
    .volatile(() => ({ _rememberedState: undefined as State | undefined, isFilledRecently: false }))
    .views((self) => ({
      get rememberedState(): State | undefined {
        return self._rememberedState;
      },
      get isFilledAndRemembered(): boolean {
        return self.isFilledRecently && self._rememberedState !== undefined;
      },
      /** The current values that differ from the remembered ones. */
      get changedState(): Partial<State> {
        const remembered = self._rememberedState;
        if (!remembered) return {};
        return pickChanges(copyLists(self.currentState), remembered);
      },
      getRememberedValue<Name extends keyof State>(name: Name): State[Name] | undefined {
        return self._rememberedState?.[name];
      },
    }))
    .views((self) => ({
      get affectedFields(): ReadonlySet<string> {
        const { depends = {} } = self as OptionalMembers;
        return new Set(Object.keys(self.changedState).flatMap((name) => depends[name] ?? []));
      },
      hasEqualState(): boolean {
        return Object.keys(self.changedState).length === 0;
      },
    }))
    .actions((self) => {
      const rememberState = () => {
        self._rememberedState = copyLists(self.currentState);
      };
      return {
        rememberState,
        setRememberedState: resolveSetter(self)('_rememberedState'),
        fill(state: State, dependentData?: DependentDataOf<Members>) {
          if (dependentData !== undefined) (self as OptionalMembers).setDependentData?.(dependentData);
          self.setCurrentState(state as never);
          self.isFilledRecently = true;
          // As read back: a field may have stored its value in another form.
          rememberState();
        },
        resetToRememberState() {
          if (!self._rememberedState) return;
          self.setCurrentState(self._rememberedState as never);
          self.isFilledRecently = false;
        },
      };
    });
}

/** A model's list stays the same object while its contents change, so it can't be remembered as it is. */
function copyLists<State extends object>(state: State): State {
  const copied = Object.entries(state).map(([name, value]: [string, unknown]) => [
    name,
    isStateTreeNode(value) && isListType(getType(value)) ? getSnapshot(value) : value,
  ]);
  return Object.fromEntries(copied) as State;
}

function isListType(type: IAnyType): boolean {
  return isArrayType(type) || isMapType(type);
}
