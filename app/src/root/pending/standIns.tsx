/*
 * Supplies the shared empty steps, slots and panels, each shaped like the factory whose place it
 * takes.
 */
import type { MessageDescriptor } from '@pelora/translations';
import type { ComponentType } from 'react';

import type { RoomKind } from '../../in-call';
import { createAsideContentObserver } from '../../shared';
import type { Needs } from '../parts';

export const Nothing = () => null;

/**
 * A steady reference, so React sees the same component type wherever it is used.
 */
export const emptyStep = (_parts: object): void => {};

export const emptySlot = (_parts: object) => Nothing;

export const emptyRoomSlot = (_parts: object, _kind: RoomKind) => Nothing;

/**
 * The title is fixed first and the parts come later; closing leads home even though the content is
 * empty.
 */
export const emptyPanel =
  (title: MessageDescriptor) =>
  ({ navigation }: Needs<'navigation'>): ComponentType =>
    createAsideContentObserver({ title, Content: Nothing, onClickClose: navigation.toHome });
