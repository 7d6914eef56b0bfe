import type { Command, CommandSection } from './contracts';

/** Rank 0: the query is the label. Rank 1: it is another of the command's texts. */
export type RankedCommand = { command: Command; matches: boolean; rank: 0 | 1 | 2 };

const normalize = (text: string, locale: string) =>
  text.normalize('NFKC').replaceAll('\u00AD', '').toLocaleLowerCase(locale).trim().replaceAll(/\s+/g, ' ');

/** The commands in whose texts every word of the query occurs, the best first. */
export function rankCommands(commands: readonly Command[], query: string, locale: string): RankedCommand[] {
  const wanted = normalize(query, locale);
  const words = wanted.split(' ');
  const rank = (command: Command): RankedCommand => {
    const { label, aliases = [], settingLabels = [] } = command;
    const terms = [label, ...aliases, ...settingLabels].map((text) => normalize(text, locale));
    const matches = words.every((word) => terms.some((term) => term.includes(word)));
    if (wanted === '' || !terms.includes(wanted)) return { command, matches, rank: 2 };
    return { command, matches, rank: terms[0] === wanted ? 0 : 1 };
  };
  return commands
    .filter(({ available }) => available)
    .map(rank)
    .filter(({ matches }) => matches)
    .toSorted((one, other) => one.rank - other.rank);
}

function joinNeighbours(sections: readonly CommandSection[]): CommandSection[] {
  const joined: { group?: string; commands: Command[] }[] = [];
  for (const { group, commands } of sections) {
    const last = joined.at(-1);
    if (last && last.group === group) last.commands.push(...commands);
    else joined.push({ group, commands: [...commands] });
  }
  return joined;
}

/** Gathers each rank's commands by group. A command that is alone in its section gets no heading. */
export function groupRankedCommands(results: readonly RankedCommand[]): readonly CommandSection[] {
  const buckets = new Map<unknown, Command[]>();
  for (const { rank, command } of results) {
    const key = command.group === undefined ? command : `${rank}:${command.group}`;
    buckets.set(key, [...(buckets.get(key) ?? []), command]);
  }
  const sections = joinNeighbours([...buckets.values()].map((commands) => ({ group: commands[0]?.group, commands })));
  const headed = sections.map(({ group, commands }) => ({ group: commands.length > 1 ? group : undefined, commands }));
  return Object.freeze(joinNeighbours(headed).map((section) => Object.freeze(section)));
}
