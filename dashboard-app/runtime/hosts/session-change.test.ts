/*
 * Looks for data of the old organization that survives a switch, by trying many random orders of
 * loading, saving and switching. Each run builds its own host, platform, query cache and draft,
 * and gathers at the end whatever still names the old organization. Random pauses in the test and
 * in the fake host shift the order of events. A second test leaves the clean-up out, to prove that
 * the search can find something.
 */
import { QueryClient } from "@tanstack/react-query";
import { expect, it } from "vitest";
import { registerSessionDraftStore } from "../session-state/session-clean-up";
import { createFakeHost, fakeSession } from "../testing/fake-host";
import { createDesktopPlatform } from "./desktop-platform";

const RUNS = 1_000;
const DRAFT_KEY = "order-draft-storage";
/**
 * The seed stands in the test's name, so a failed run can be repeated by setting VITE_SEED to it.
 */
const seed = Number(import.meta.env.VITE_SEED ?? Math.floor(Math.random() * 2 ** 31));

/** The same numbers for the same seed. */
function createRandom(state: number): () => number {
  return () => {
    // `| 0` keeps the state within 32 bits. The last line makes the mixed bits unsigned and
    // divides by 2 ** 32, which gives a number from 0 up to but not including 1.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** Loads, saves and switches the organization in a random order, and returns what still shows of the old one. */
async function findLeftovers(random: () => number, { cleansUp }: { cleansUp: boolean }) {
  const pause = async () => {
    // Gives way for 0 to 11 microtask turns. No timer is involved, so a thousand runs stay quick.
    for (let turns = Math.floor(random() * 12); turns > 0; turns -= 1) await null;
  };
  const host = createFakeHost({
    pause,
    session: fakeSession("user-1", "old"),
    answer: async (_, session) => Response.json({ organization: session?.identity.organizationId }),
  });
  const platform = createDesktopPlatform({ bridge: host.bridge, embeddedStripe: false, reloadPage: () => {} });
  const cache = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const memory = { draft: "" };
  const unregister = registerSessionDraftStore({
    clear: () => {
      // With cleansUp off, the draft in memory stays, and so does the query cache below.
      if (cleansUp) memory.draft = "";
    },
  });
  platform.auth.onSessionRetiring(() => {
    if (cleansUp) cache.clear();
  });

  let organization = "old";
  const load = (id: number) =>
    cache.fetchQuery({
      queryKey: ["order", id],
      queryFn: async () => {
        const response = await platform.network.request({
          destination: "api",
          method: "GET",
          path: `/api/orders/${id}`,
        });
        return response.json();
      },
    });
  const write = () => {
    // The draft is the organization's name itself, so a leftover shows whose it was, both in
    // memory and in the host's storage.
    memory.draft = organization;
    return platform.storage.set(DRAFT_KEY, memory.draft);
  };
  let switched: Promise<void> | undefined;
  // Eight steps, about 60 percent of them loads, each with its own id, so that no load is answered
  // from the cache of another.
  const steps = Array.from({ length: 8 }, (_, id) => () => (random() < 0.6 ? load(id) : write()));
  // Goes in at an index from 0 to 7, so at least one load or write always follows the switch.
  steps.splice(Math.floor(random() * steps.length), 0, () => {
    switched = platform.auth.switchOrganization("new").then(() => {
      // Changed only after the platform's call has returned; from then on write() makes drafts of
      // the new organization.
      organization = "new";
    });
    return switched;
  });
  const work: Promise<unknown>[] = [];
  for (const step of steps) {
    // Whoever has asked for the other organization waits for it before typing on.
    await switched;
    work.push(step());
    await pause();
  }
  // A load that the switch cut short may reject. That is expected, and only what is left at the
  // end counts.
  await Promise.allSettled(work);
  unregister();

  // A query without data gives an empty text, which matches neither name.
  const records = cache
    .getQueryCache()
    .getAll()
    .map(({ state }) => JSON.stringify(state.data) ?? "");
  // Gathers the three places where a leftover could show: the query cache, the draft in memory and
  // the draft that the host stores.
  const shown = [...records, memory.draft, host.stored.get(DRAFT_KEY) ?? ""];
  return { old: shown.filter((text) => text.includes("old")), fresh: records.filter((text) => text.includes("new")) };
}

it(`shows nothing of the old organization after a switch, in ${RUNS} orders of events (VITE_SEED=${seed})`, async () => {
  const random = createRandom(seed);
  let freshRecords = 0;
  for (let run = 0; run < RUNS; run += 1) {
    const { old, fresh } = await findLeftovers(random, { cleansUp: true });
    expect(old, `run ${run}`).toEqual([]);
    freshRecords += fresh.length;
  }
  // More than one new record per run on average. Without this, runs in which nothing loaded at all
  // would pass as well.
  expect(freshRecords).toBeGreaterThan(RUNS);
}, 60_000);

it("would notice a missing clean-up", async () => {
  const random = createRandom(seed);
  const runs = await Promise.all(Array.from({ length: 20 }, () => findLeftovers(random, { cleansUp: false })));
  // At least one of the 20 runs must still hold an answer loaded before the switch; otherwise the
  // empty lists of the test above would prove nothing.
  expect(runs.flatMap(({ old }) => old)).toContain('{"organization":"old"}');
});
