import type { ComponentProps } from 'react';

/** All that a `Field` wants of its input element. A renderer of one's own hands it on. */
export type FieldInputAttributes = ComponentProps<'input'> & { id: string };

export function FieldInput(attributes: FieldInputAttributes) {
  return <input {...attributes} />;
}
