/*
 * Checks how text files are merged into one catalog: later files win, and shared order texts are
 * then copied to the places where the screens look for them. It also covers exact language codes
 * and the refusal of files that hold no object.
 */
import { expect, it } from "vitest";
import { isSupportedLocale } from "./locales";
import { assertLocaleFileObject, type Catalog, mergeLocaleNamespaces } from "./merge-catalog";

it("knows languages by their exact codes", () => {
  expect(["sr-Latn", "sr", "EN", undefined].map(isSupportedLocale)).toEqual([true, false, false, false]);
});

it("lays later files over earlier ones and leaves both as they were", () => {
  const files: Catalog[] = [
    { a: { b: "1", c: "1" }, d: "1", e: { f: "1" } },
    { a: { b: "2" }, d: { g: "2" }, e: "2" },
  ];
  // The result may share subtrees with the files, so a copy taken beforehand is what reveals a
  // change to them.
  const before = structuredClone(files);
  expect(mergeLocaleNamespaces("dashboard", files)).toEqual({ a: { b: "2", c: "1" }, d: { g: "2" }, e: "2" });
  expect(files).toEqual(before);
});

it("copies how an order proceeds over what the screens say themselves", () => {
  const orderLifecycle = {
    dispatcher: { status: { pending: "Open" }, headline: {}, subtitle: {}, tracking: {} },
    driver: { status: {}, headline: {}, subtitle: {}, tracking: {}, driverStatus: "On the way" },
    internalFleet: { status: {}, headline: {}, subtitle: {} },
    activityTimeline: { created: "Created" },
    proofOfDeliveryWaiver: {},
  };
  // Comes last in the list and still loses "Open" against "Old", because the copying starts after
  // all files are merged. "late" stays, as trees are joined.
  const own = { orderSheet: { status: { pending: "Old", late: "Late" }, internal: "Old" } };
  const merged = mergeLocaleNamespaces("dashboard", [{ orderLifecycle }, own]);
  expect(merged.orderSheet).toMatchObject({
    status: { pending: "Open", late: "Late" },
    driverStatus: "On the way",
    internal: { timeline: { created: "Created" } },
  });

  const { tracking, ...driver } = orderLifecycle.driver;
  // An empty tree counts as present; only an absent path throws.
  expect(() => mergeLocaleNamespaces("dashboard", [{ orderLifecycle: { ...orderLifecycle, driver } }])).toThrow(
    'Missing shared lifecycle locale path "orderLifecycle.driver.tracking".',
  );
  // Without orderLifecycle nothing is copied and nothing is missed.
  expect(mergeLocaleNamespaces("dashboard", [own])).toEqual(own);
});

it.each([[null], [["a"]], ["text"]])("refuses a file that holds %j", (value) => {
  expect(() => assertLocaleFileObject(value, "shared")).toThrow(
    'Expected locale file "shared" to export a JSON object.',
  );
});
