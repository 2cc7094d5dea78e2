/*
 * Combines two queries in each state that matters and checks what a screen would show: the data, a
 * wait or a failure. Real query observers supply the states, a small component passes them through
 * `useOrNone` and `readTogether`, and `tell` hands the outcome back to the test. The last test
 * leaves the component out and follows a retry from its start to the data.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryObserver } from "@tanstack/react-query";
import { renderToStaticMarkup } from "react-dom/server";
import { expect, it, onTestFinished, vi } from "vitest";
import { LoadFailure } from "#ui/tables";
import { NotRead } from "./not-read";
import { readTogether } from "./read-together";
import { useOrNone } from "./use-or-none";

const answers = {
  some: async () => ["Anton"],
  none: async () => [],
  // Never settles, so a query with this answer stays without data or error.
  running: () => new Promise<never>(() => {}),
  failed: () => Promise.reject(new Error("x")),
  refused: () => Promise.reject(new ConnectError("", Code.PermissionDenied)),
};

/**
 * Each call makes its own client, so two queries under the same key don't share an answer. The
 * subscription starts the reading and ends with the test.
 */
function queryOf(queryFn: () => Promise<string[]>) {
  const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const observer = new QueryObserver(client, { queryKey: ["x"], queryFn });
  onTestFinished(observer.subscribe(() => {}));
  return observer;
}

type ScreenProps = {
  drivers: ReturnType<typeof queryOf>;
  vehicles: ReturnType<typeof queryOf> | undefined;
  tell: (shown: unknown) => void;
};

/** Not everybody has drivers. */
function Screen({ drivers, vehicles, tell }: ScreenProps) {
  const found = useOrNone(drivers.getCurrentResult(), "nobody");
  const reading = readTogether({ drivers: found, vehicles: vehicles?.getCurrentResult() ?? false });
  // `NotRead` is called as a function, not rendered as an element. What comes back is then the
  // `LoadFailure` element itself or the waiting text, and the test can compare it.
  tell(reading.data ?? NotRead({ of: reading, failed: "failed", waiting: "waiting" }));
  return null;
}

it.each([
  ["some", "none", { drivers: ["Anton"], vehicles: [] }],
  ["some", "running", "waiting"],
  ["some", "failed", "failed"],
  ["running", "failed", "failed"],
  ["some", "refused", "failed"],
  ["refused", "some", { drivers: "nobody", vehicles: ["Anton"] }],
  ["failed", "some", "failed"],
  ["some", "not needed", { drivers: ["Anton"], vehicles: undefined }],
] as const)("with drivers %s and vehicles %s, shows %j", async (driverAnswer, vehicleAnswer, expected) => {
  const drivers = queryOf(answers[driverAnswer]);
  const vehicles = vehicleAnswer === "not needed" ? undefined : queryOf(answers[vehicleAnswer]);
  let shown: unknown;
  const tell = (now: unknown) => {
    shown = now;
  };
  // Static markup doesn't update by itself, so each round renders anew from the observers' current
  // results until the expected state is there.
  await vi.waitFor(() => {
    renderToStaticMarkup(<Screen drivers={drivers} vehicles={vehicles} tell={tell} />);
    expect(shown).toEqual(expected === "failed" ? expect.objectContaining({ type: LoadFailure }) : expected);
  });
});

it("reads only what is missing, and says so until it is there", async () => {
  const readDrivers = vi.fn(answers.some);
  const drivers = queryOf(readDrivers);
  // Fails on the first reading and answers from the second on.
  const vehicles = queryOf(vi.fn(answers.some).mockImplementationOnce(answers.failed));
  const now = () => readTogether({ drivers: drivers.getCurrentResult(), vehicles: vehicles.getCurrentResult() });
  await expect.poll(() => now().hasFailed).toBe(true);
  const retry = now().refetch();
  // Looks before the retry has ended. TanStack Query puts a query without data back to pending
  // when it is read again, and the failure must still show.
  expect(now().hasFailed).toBe(true);
  await retry;
  expect(now().data).toEqual({ drivers: ["Anton"], vehicles: ["Anton"] });
  // The retry leaves out the drivers, who had been read already.
  expect(readDrivers).toHaveBeenCalledOnce();
});
