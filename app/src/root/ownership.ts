import type { ApplicationPage, Reservation } from '@pelora/sdk';
import { destroy, isAlive, isRoot, type IAnyStateTreeNode } from 'mobx-state-tree';

type ConstructionRoot = Pick<ApplicationPage['root'], 'reserveConstruction'>;

/** What `build` hands to its reservation is cleaned up at the application's end, the newest construction first. */
export function construct<Value>(root: ConstructionRoot, build: (reservation: Reservation) => Value): Value {
  const reservation = root.reserveConstruction();
  try {
    const value = build(reservation);
    reservation.settle({ kind: 'success' });
    return value;
  } catch (error) {
    reservation.settle({ kind: 'failure', error });
    throw error;
  }
}

/** `bind` ties the new object to something outside it, the storage say, and returns the end of that. */
export function constructOwned<Owned extends { destroy(): unknown }>(
  root: ConstructionRoot,
  create: () => Owned,
  bind?: (owned: Owned) => () => unknown,
): Owned {
  return construct(root, (reservation) => {
    const owned = create();
    reservation.own(owned, () => owned.destroy());
    const unbind = bind?.(owned);
    if (unbind) reservation.own(unbind, () => unbind());
    return owned;
  });
}

export function constructOwnedModel<Model extends IAnyStateTreeNode>(
  root: ConstructionRoot,
  create: () => Model,
): Model {
  return construct(root, (reservation) => {
    const model = create();
    return reservation.own(model, () => {
      // A newer model has taken it in, and taken it along.
      if (!isAlive(model)) return;
      if (!isRoot(model)) throw new Error('Owned Model moved under a live parent');
      destroy(model);
    });
  });
}
