import { satisfies, validRange } from "semver";
import { z } from "zod";

const POLICY_TIMEOUT_MS = 10_000;
const MAX_POLICY_BYTES = 16_384;

const policyForm = z.object({
  /** The versions that may go on working, as a range such as ">=1.4.0". */
  supportedVersions: z
    .string()
    .max(256)
    .refine((range) => validRange(range) !== null),
});

export type UpdatePolicy = z.infer<typeof policyForm>;

export function isSupportedVersion(version: string, policy: UpdatePolicy): boolean {
  return satisfies(version, policy.supportedVersions, { includePrerelease: true });
}

/** Reads which versions are still supported, from beside the update feed; null when nothing is laid down. */
export async function fetchUpdatePolicy(fetchPolicy: typeof fetch, feedUrl: URL): Promise<UpdatePolicy | null> {
  const timeout = new AbortController();
  const timer = setTimeout(() => timeout.abort(), POLICY_TIMEOUT_MS);
  try {
    const request: RequestInit & { cache: "no-store" } = {
      cache: "no-store",
      credentials: "omit",
      redirect: "error",
      signal: timeout.signal,
    };
    const response = await fetchPolicy(new URL("policy.json", feedUrl).href, request);
    if (response.status === 403 || response.status === 404) return null;
    if (response.status !== 200) throw new Error("Desktop update policy is unavailable");
    return policyForm.parse(JSON.parse(await readPolicyText(response)));
  } finally {
    clearTimeout(timer);
  }
}

async function readPolicyText(response: Response): Promise<string> {
  const tooLarge = () => new Error("Desktop update policy is too large");
  if (Number(response.headers.get("content-length")) > MAX_POLICY_BYTES) {
    await response.body?.cancel();
    throw tooLarge();
  }
  const pieces: Uint8Array[] = [];
  let length = 0;
  for await (const piece of response.body ?? []) {
    length += piece.byteLength;
    // Leaving the loop cancels the rest of the body.
    if (length > MAX_POLICY_BYTES) throw tooLarge();
    pieces.push(piece);
  }
  return Buffer.concat(pieces).toString("utf8");
}
