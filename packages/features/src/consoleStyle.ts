export type ConsoleMethod = 'debug' | 'log' | 'info' | 'warn' | 'error';

/** Gives a name a random colour and returns what writes a line after the time and that name, in console arguments. */
export function createConsoleStyle(name: string): (line: string) => string[] {
  const [red, green, blue] = [randomChannel(), randomChannel(), randomChannel()];
  const nameStyle = toStyle(`rgb(${red}, ${green}, ${blue})`, isDark(red, green, blue) ? 'white' : 'black');
  return (line) => [
    '%c%s%c%s%c%s',
    toStyle('black', 'white'),
    new Date().toLocaleTimeString('en-GB', {
      hour: '2-digit',
      minute: '2-digit',
      second: '2-digit',
      fractionalSecondDigits: 3,
    }),
    nameStyle,
    name,
    toStyle('#00897b', 'white'),
    line,
  ];
}

function toStyle(background: string, color: string): string {
  return `background: ${background}; color: ${color}; border-radius: 2px`;
}

function randomChannel(): number {
  return Math.floor(Math.random() * 255);
}

function isDark(red: number, green: number, blue: number): boolean {
  return (299 * red + 587 * green + 114 * blue) / 1000 < 127.5;
}
