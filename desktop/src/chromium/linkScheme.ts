import { execFile } from 'node:child_process';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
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

/**
 * Makes the client the user's program for links of the scheme, once for each version of the entry: whoever chooses
 * another program later keeps it.
 */
export async function registerLinkScheme(entry: DesktopEntry, dataFolder: string): Promise<void> {
  const folder = join(dataFolder, 'applications');
  const file = `${entry.name.toLowerCase().replace(/[^a-z\d]+/g, '-')}.desktop`;
  const path = join(folder, file);
  const content = describeDesktopEntry(entry);
  if ((await readFile(path, 'utf8').catch(() => undefined)) === content) return;
  await mkdir(folder, { recursive: true });
  await writeFile(path, content);
  await promisify(execFile)('xdg-mime', ['default', file, `x-scheme-handler/${entry.scheme}`], {
    env: { ...process.env, XDG_DATA_HOME: dataFolder },
  });
}
