/*
 * Checks which answer a reading keeps when reads succeed, fail, overlap or repeat. The reads are
 * stand-alone mocks, so each test decides what comes back and in which order.
 */
import { expect, it, vi } from "vitest";
import { type AuthAnswer, createAuthReading } from "./auth-reading";

type Answer = AuthAnswer<{ id: string } | null>;
const refuse = (status: number): Answer => ({ data: null, error: { status, statusText: "No" } });

it.each([
  { name: "keeps what it knows when the service is down", answer: refuse(503), data: { id: "1" } },
  { name: "forgets it when the session has ended", answer: refuse(401), data: null },
  { name: "forgets an organization that has removed the user", answer: refuse(403), data: null },
  { name: "takes the new answer", answer: { data: { id: "2" }, error: null } satisfies Answer, data: { id: "2" } },
])("$name", async ({ answer, data }) => {
  // The first read succeeds with id 1, so each case shows what a second answer does to data that
  // is already known.
  const read = vi.fn<() => Promise<Answer>>().mockResolvedValueOnce({ data: { id: "1" }, error: null });
  const reading = createAuthReading(read);
  await reading.refetch();
  read.mockResolvedValueOnce(answer);
  await reading.refetch();
  expect(reading.get()).toMatchObject({ data, error: answer.error, isPending: false });
});

it("says nothing new while it reads again what it knows", async () => {
  const reading = createAuthReading(async () => ({ data: { id: "1" }, error: null }));
  await reading.refetch();
  const known = reading.get();
  const again = reading.refetch();
  // `toBe` compares identity: with data known, `isPending` stays false, and an equal state keeps
  // the old object, so React has nothing to draw.
  expect(reading.get()).toBe(known);
  await again;
  expect(reading.get()).toBe(known);
});

it("asks again by itself while it knows nothing", async () => {
  vi.useFakeTimers();
  const read = vi.fn<() => Promise<Answer>>().mockResolvedValue({ data: { id: "1" }, error: null });
  // The mock gives its one-time answers first: a 503, then a rejection without a status, which
  // counts as passing too, then the lasting success.
  read.mockResolvedValueOnce(refuse(503)).mockRejectedValueOnce(new Error("offline"));
  const reading = createAuthReading(read);
  await reading.refetch();
  // The retries wait 1000 ms and then 2000 ms, so the third read comes after 3 seconds, well
  // within the minute.
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(reading.get()).toMatchObject({ data: { id: "1" }, error: null });
  expect(read).toHaveBeenCalledTimes(3);
});

it("goes by the latest request, whichever answer comes first", async () => {
  const answers: ((answer: Answer) => void)[] = [];
  const reading = createAuthReading(() => new Promise<Answer>((resolve) => answers.push(resolve)));
  const requests = [reading.refetch(), reading.refetch()];
  answers[1]?.({ data: { id: "new" }, error: null });
  // The first request now finds the round at 2 while its own is 1, and its answer is dropped.
  answers[0]?.({ data: { id: "old" }, error: null });
  await Promise.all(requests);
  expect(reading.get().data).toEqual({ id: "new" });
});
