import { type IAnyStateTreeNode, isAlive } from 'mobx-state-tree';

/** For a command that may come after the model's end: rows report that they have left, and requests settle, later. */
export const whileAlive =
  <Given extends unknown[]>(model: IAnyStateTreeNode, command: (...given: Given) => void) =>
  (...given: Given): void => {
    if (isAlive(model)) command(...given);
  };
