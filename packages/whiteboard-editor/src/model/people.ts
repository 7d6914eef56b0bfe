/*
 * Turns the map of collaborators into a list of `Person` in the map's order. A field of a wrong
 * form falls back to a default on its own, so one bad field doesn't cost the person the others.
 */
import { removeDirectionMarks } from '@pelora/utils';

import type { Collaborators, UserState } from '../port';
import type { Point } from '../scene/elements';
import { isCoordinate, isRecord } from '../scene/forms';

export type Person = {
  socketId: string;
  /** Unknown until the first message. */
  name: string | undefined;
  state: UserState;
  isCurrentUser: boolean;
  /**
   * Undefined unless both coordinates are numbers within the range of `isCoordinate`.
   */
  pointer: Point | undefined;
  isPressing: boolean;
  selectedElementIds: string[];
};

/** Collaborators' fields come from the network, and may be anything. */
export const readPeople = (collaborators: Collaborators): Person[] =>
  Array.from(
    collaborators,
    ([socketId, { username, userState, isCurrentUser, pointer, button, selectedElementIds }]) => ({
      socketId,
      name: readName(username),
      state: userState === 'idle' || userState === 'away' ? userState : 'active',
      isCurrentUser: isCurrentUser === true,
      pointer:
        isRecord(pointer) && isCoordinate(pointer.x) && isCoordinate(pointer.y) ? [pointer.x, pointer.y] : undefined,
      isPressing: button === 'down',
      selectedElementIds: Array.isArray(selectedElementIds)
        ? selectedElementIds.filter((id) => typeof id === 'string')
        : [],
    }),
  );

/**
 * Blankness is tested after the marks are removed, but the name itself isn't trimmed: " Ann "
 * keeps its spaces, and a name of spaces alone gives undefined.
 */
function readName(username: unknown): string | undefined {
  const name = typeof username === 'string' ? removeDirectionMarks(username) : '';
  return name.trim() === '' ? undefined : name;
}
