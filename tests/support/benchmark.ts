const RUNS = 5;

/** Measures a piece of work five times and prints the median beside its limit. The work answers with its time. */
export async function benchmark(name: string, limitMs: number, work: () => Promise<number>): Promise<void> {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) times.push(await work());
  const median = times.sort((one, other) => one - other)[Math.floor(RUNS / 2)] ?? 0;
  report(name, median, limitMs, "ms");
}

/** Prints a figure beside its limit. */
export function report(name: string, figure: number, limit: number, unit: string): void {
  console.log(`${name}: ${Math.round(figure)} ${unit} (limit ${limit} ${unit})`);
}
