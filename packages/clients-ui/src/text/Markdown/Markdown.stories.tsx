/*
 * Shows release notes with headings, a list, a link, code and a quote.
 */
import { Markdown } from './Markdown';

/**
 * The backticks around the key are escaped, or they would end the template string.
 */
const NOTES = `# What is new

The client **starts faster** and finds its camera again after a pause.

## Calls

- Join by a [link](https://example.org) or a room number
- Press \`Alt+M\` to mute yourself

> Older servers need an update first.
`;

export const ReleaseNotes = () => (
  <div style={{ maxWidth: 480 }}>
    <Markdown markdown={NOTES} />
  </div>
);
