import type { ReactNode } from 'react';

/**
 * Whether there is anything to draw, for a component that puts an element around it. Owners write `condition && content`,
 * so absent content may also be false or an empty text.
 */
export const hasContent = (content: ReactNode) => content != null && typeof content !== 'boolean' && content !== '';
