import type { Changes, SceneElement } from '../scene/elements';

/** A filled square of 100 at the origin, unless `fields` say otherwise. */
export const createRectangle = (id: string, fields: Changes = {}): SceneElement => ({
  id,
  type: 'rectangle',
  version: 1,
  isDeleted: false,
  updated: 1,
  layer: 1,
  x: 0,
  y: 0,
  width: 100,
  height: 100,
  color: 'ink',
  fill: 'tint',
  strokeWidth: 3,
  ...fields,
});
