import type { IAnyModelType, Instance, SnapshotIn } from 'mobx-state-tree';

type State = Record<string, unknown>;

export type ModelFactoryOptions<ModelType extends IAnyModelType> = {
  Model: ModelType;
  initialState?: Partial<SnapshotIn<ModelType>>;
  env?: Record<string, unknown>;
  afterCreate?: (instance: Instance<ModelType>) => void;
  /** By default a key of a later state replaces the earlier one whole. */
  mergeInitialStates?: (...states: State[]) => State;
};

export type ModelCreatorOptions<ModelType extends IAnyModelType> = Omit<
  ModelFactoryOptions<ModelType>,
  'Model' | 'mergeInitialStates'
> & {
  /** What an earlier session left; it wins over the other states. */
  savedInitialState?: Partial<SnapshotIn<ModelType>>;
};

/** Makes a creator of model instances whose first state is laid over the factory's, layer by layer. */
export function createModelFactory<ModelType extends IAnyModelType>({
  Model,
  initialState = {},
  env = {},
  afterCreate,
  mergeInitialStates = (...states) => Object.assign({}, ...states) as State,
}: ModelFactoryOptions<ModelType>) {
  return (options: ModelCreatorOptions<ModelType> = {}): Instance<ModelType> => {
    const state = mergeInitialStates(initialState, options.initialState ?? {}, options.savedInitialState ?? {});
    const instance = Model.create(state, { ...env, ...options.env }) as Instance<ModelType>;
    afterCreate?.(instance);
    options.afterCreate?.(instance);
    return instance;
  };
}
