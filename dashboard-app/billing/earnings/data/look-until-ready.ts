import { Code, ConnectError } from "@connectrpc/connect";

type LookOptions = { retries: number; intervalMs: number; signal?: AbortSignal | undefined };

/** Fails once somebody has given the export up. */
export function assertExportWanted(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new ConnectError("Export canceled", Code.Canceled);
}

/** Looks again and again for something that the platform is making. Nothing when it is not there after the last look. */
export async function lookUntilReady<Answer>(
  look: (attempt: number) => Promise<Answer | undefined>,
  { retries, intervalMs, signal }: LookOptions,
): Promise<Answer | undefined> {
  for (let attempt = 0; ; attempt++) {
    assertExportWanted(signal);
    const answer = await look(attempt);
    if (answer !== undefined || attempt === retries) return answer;
    await pause(intervalMs, signal);
  }
}

function pause(ms: number, signal: AbortSignal | undefined): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      signal?.removeEventListener("abort", end);
      resolve();
    };
    const timer = setTimeout(end, ms);
    signal?.addEventListener("abort", end);
  });
}
