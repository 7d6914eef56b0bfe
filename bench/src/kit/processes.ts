import { readdirSync, readFileSync } from 'node:fs';

/** What a process and all below it have used so far. Reads /proc, so it works on Linux alone. */
export interface Usage {
  at: number;
  /** Seconds of processor time by process. */
  cpu: Map<number, number>;
  /** Proportional memory in MB: what several processes share is counted once. */
  memory: number;
}

export function readUsage(pid: number): Usage {
  const tree = readTree(pid);
  return {
    at: performance.now(),
    cpu: new Map(tree.map((process) => [process.pid, process.ticks / 100])),
    memory: tree.reduce((sum, process) => sum + readMemory(process.pid), 0),
  };
}

/** Processor load between two readings, in per cent of one core. */
export function loadBetween(from: Usage, to: Usage): number {
  const used = [...to.cpu].reduce((sum, [pid, seconds]) => sum + seconds - (from.cpu.get(pid) ?? 0), 0);
  return (used / (to.at - from.at)) * 100_000;
}

function readTree(root: number) {
  const all = readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .flatMap((name) => {
      try {
        const stat = readFileSync(`/proc/${name}/stat`, 'utf8');
        // The program's name stands in brackets and may hold blanks.
        const fields = stat.slice(stat.lastIndexOf(')') + 2).split(' ');
        return [{ pid: Number(name), parent: Number(fields[1]), ticks: Number(fields[11]) + Number(fields[12]) }];
      } catch {
        return []; // ended meanwhile
      }
    });
  const found = all.filter(({ pid }) => pid === root);
  for (const { pid } of found) found.push(...all.filter(({ parent }) => parent === pid));
  return found;
}

function readMemory(pid: number): number {
  try {
    return Number(/^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8'))?.[1] ?? 0) / 1024;
  } catch {
    return 0;
  }
}
