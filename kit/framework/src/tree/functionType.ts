import { types } from 'mobx-state-tree';

type Held = (...parameters: never[]) => unknown;
type Wrapper = (...parameters: never[]) => void;

/**
 * A property that holds a function. What the model hands out calls it with all arguments and returns nothing. A
 * function has no data form: its snapshot is a function that tells the source text.
 */
export function createFunctionType() {
  const wrapped = new WeakMap<Wrapper, Held>();
  return types.custom<Held, Wrapper>({
    name: 'functionType',
    fromSnapshot: (held) => {
      const wrapper: Wrapper = (...parameters) => void held(...parameters);
      wrapped.set(wrapper, held);
      return wrapper;
    },
    toSnapshot: (wrapper) => () => String(wrapped.get(wrapper)),
    isTargetType: (value) => wrapped.has(value),
    getValidationMessage: (value: unknown) =>
      typeof value === 'function' ? '' : `'${String(value)}' doesn't look like a valid function`,
  });
}
