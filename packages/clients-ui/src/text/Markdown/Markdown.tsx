import './Markdown.css';

import ReactMarkdown, { type Components } from 'react-markdown';

import { createBlock } from '../../className';
import { Link } from '../Link/Link';

const block = createBlock('markdown');
const components: Components = { a: ({ href, children }) => <Link href={href}>{children}</Link> };

/** Formatted text, such as release notes. HTML in it is shown as it stands. */
export function Markdown({ markdown }: { markdown?: string }) {
  return (
    <div className={block()}>
      <ReactMarkdown components={components}>{markdown}</ReactMarkdown>
    </div>
  );
}
