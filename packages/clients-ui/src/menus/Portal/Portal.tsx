import { addToBodyElement, createDocumentElement } from '@pelora/utils';
import { memo, type ReactNode, useInsertionEffect, useState } from 'react';
import { createPortal } from 'react-dom';

const HOST_ID = 'portals-root';

/** One place for all that must not be clipped by the elements around it. Made when the library loads. */
function findHost(): Element {
  const existing = document.body.querySelector(`#${HOST_ID}`);
  if (existing) return existing;
  const host = createDocumentElement('div', { id: HOST_ID });
  addToBodyElement(host);
  return host;
}

// A store that is tested in Node.js may load the library through its neighbours.
if (typeof document !== 'undefined') findHost();

/** Draws its children at the end of the page, outside of all that could clip or cover them. */
export const Portal = memo(function Portal({ children }: { children?: ReactNode }) {
  const [container] = useState(() => createDocumentElement());
  // Before the children's own layout effects: these measure them, and take the focus.
  useInsertionEffect(() => {
    findHost().append(container);
    return () => container.remove();
  }, [container]);
  return createPortal(children, container);
});
