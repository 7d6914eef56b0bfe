import { execFile } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { promisify } from 'node:util';

export interface DesktopEntry {
  name: string;
  /** Program and fixed arguments; the link is added. */
  command: string[];
  icon?: string;
  windowClass: string;
  scheme: string;
}

/** One argument of an entry's command line. Desktops without an opener of their own know no quotes, so most have none. */
function quote(argument: string): string {
  if (/^[\w+,./:=@-]+$/.test(argument)) return argument;
  return `"${argument.replace(/["`$\\]/g, String.raw`\$&`).replace(/%/g, '%%')}"`;
}

/** The file by which a Linux desktop knows the client: its name and icon, and the links it opens. */
export function describeDesktopEntry({ name, command, icon, windowClass, scheme }: DesktopEntry): string {
  // Text values know escapes of their own, on top of the command's quotes.
  const text = (value: string) => value.replace(/\\/g, String.raw`\\`).replace(/\n/g, String.raw`\n`);
  const lines = [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${text(name)}`,
    `Exec=${text(command.map(quote).join(' '))} %u`,
    ...(icon ? [`Icon=${text(icon)}`] : []),
    `StartupWMClass=${text(windowClass)}`,
    'Categories=Network;',
    `MimeType=x-scheme-handler/${scheme};`,
  ];
  return `${lines.join('\n')}\n`;
}

function findEntry({ name }: DesktopEntry, dataFolder: string) {
  const path = join(dataFolder, 'applications', `${name.toLowerCase().replace(/[^a-z\d]+/g, '-')}.desktop`);
  try {
    return { path, content: readFileSync(path, 'utf8') };
  } catch {
    return { path };
  }
}

/**
 * Makes the client the user's program for links of the scheme. Only a new entry takes them: whoever chooses another
 * program later keeps it.
 */
export async function registerLinkScheme(entry: DesktopEntry, dataFolder: string): Promise<void> {
  const { path, content } = findEntry(entry, dataFolder);
  const wanted = describeDesktopEntry(entry);
  if (content === wanted) return;
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, wanted);
  if (content !== undefined) return;
  await promisify(execFile)('xdg-mime', ['default', basename(path), `x-scheme-handler/${entry.scheme}`], {
    env: { ...process.env, XDG_DATA_HOME: dataFolder },
  });
}

/** Gives the entry of a client that ends to the `next` one, unless another client has taken it meanwhile. */
export function passLinksOn(ending: DesktopEntry, next: DesktopEntry, dataFolder: string): void {
  const { path, content } = findEntry(ending, dataFolder);
  const wanted = describeDesktopEntry(next);
  if (content !== wanted && content === describeDesktopEntry(ending)) writeFileSync(path, wanted);
}
