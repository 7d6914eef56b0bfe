import { reaction } from 'mobx';
import { applyPatch, getSnapshot, tryReference, types, type IAnyComplexType } from 'mobx-state-tree';

import { createErrorFieldModel, withEmptyDefault, type Given } from './createFieldModel';

/**
 * A reference that may be empty and empties itself when its target goes. One whose target a snapshot doesn't hold yet
 * stays: the target may still be loaded.
 */
export function createSafeReferenceType<TargetType extends IAnyComplexType>(targetType: TargetType) {
  return types.maybe(
    types.reference(targetType, {
      onInvalidated(event) {
        if (event.cause !== 'invalidSnapshotReference') event.removeRef();
      },
    }),
  );
}
type SafeReferenceType<TargetType extends IAnyComplexType> = ReturnType<typeof createSafeReferenceType<TargetType>>;

/** A field whose value is another node of the tree, chosen from a list for instance. */
export function createReferenceFieldModel<TargetType extends IAnyComplexType>(
  targetType: TargetType,
  {
    initialValue,
    prepareSetValue = (value) => value,
  }: {
    initialValue: Given<SafeReferenceType<TargetType>>;
    /** Unlike in other fields, giving nothing empties the field. */
    prepareSetValue?: (value: Given<SafeReferenceType<TargetType>>) => Given<SafeReferenceType<TargetType>>;
  },
) {
  const model = createErrorFieldModel(
    createSafeReferenceType(targetType),
    { initialValue, prepare: prepareSetValue },
    (read) => tryReference(read),
  ).actions((self) => {
    let stopWatching = () => {};
    // When a new snapshot of the tree lacks the target but still names it here, the reference alone would keep the name.
    const watchTarget = () => {
      stopWatching();
      stopWatching = reaction(
        () => ({ identifier: getSnapshot<{ value: unknown }>(self).value, target: tryReference(() => self.value) }),
        (next, previous) => {
          if (next.identifier === previous?.identifier && previous.target && !next.target)
            applyPatch(self, { op: 'replace', path: '/value', value: undefined });
        },
      );
    };
    return { afterCreate: watchTarget, afterAttach: watchTarget, beforeDestroy: () => stopWatching() };
  });
  return withEmptyDefault(model);
}
