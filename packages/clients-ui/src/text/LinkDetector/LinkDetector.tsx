import Linkify from 'linkify-react';
import type { IntermediateRepresentation, Opts } from 'linkifyjs';
import { useMemo } from 'react';

import { Link } from '../Link/Link';

export type LinkDetectorProps = { children?: string; options?: Opts };

const renderLink = ({ attributes, content }: IntermediateRepresentation) => (
  <Link type="linkText" href={String(attributes['href'])}>
    {content}
  </Link>
);

/** Text that someone has typed, with its addresses as links. `nl2br` among the options keeps its lines. */
export function LinkDetector({ children, options }: LinkDetectorProps) {
  const allOptions = useMemo(() => ({ ...options, render: renderLink }), [options]);
  return <Linkify options={allOptions}>{children}</Linkify>;
}
