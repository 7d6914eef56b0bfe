/**
 * Splits release notes line by line into the reader's text and the feature tour's entries. Apart
 * from the section's heading, each line goes to exactly one side.
 */
const HEADING = /^[\t ]*##[\t ]+Тур по новым возможностям$/iu;
/**
 * One or two hashes end the section; a `###` line inside it counts as an entry.
 */
const NEXT_HEADING = /^[\t ]*##?[\t ]/;
const ENTRY = /^-[\t ]+`([^\s`]+)`$/;

/** Release notes name the steps of the page's feature tour in a section of their own, which no reader sees. */
function splitFeatureTourSections(text: string): { notes: string[]; entries: string[] } {
  const notes: string[] = [];
  const entries: string[] = [];
  let isInSection = false;
  // Lines keep their own line breaks, so joining them restores the text unchanged.
  for (const line of text.split(/(?<=\n)/)) {
    const isHeading = HEADING.test(line.trimEnd());
    if (isHeading || NEXT_HEADING.test(line)) isInSection = isHeading;
    if (!isInSection) notes.push(line);
    else if (!isHeading) entries.push(line.trim());
  }
  return { notes, entries };
}

export function stripFeatureTourSection(text: string): string {
  return splitFeatureTourSections(text).notes.join('');
}

export function readFeatureTourTestIds(text: string): string[] {
  return splitFeatureTourSections(text).entries.flatMap((entry) => {
    if (!entry) return [];
    const id = ENTRY.exec(entry)?.[1];
    if (id === undefined) throw new Error(`Invalid feature-tour entry: ${entry}`);
    return id;
  });
}
