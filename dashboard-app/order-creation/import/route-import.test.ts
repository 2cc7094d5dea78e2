/*
 * Checks how files get into the order form: the CSV parser, the test of file types and the PDF
 * intake. The intake runs against a made-up platform whose answers come from a list and whose
 * clock moves only when the code waits, so a minute of polling takes no real time. Its map of open
 * uploads outlives a single test, which makes file contents and the order of cases matter.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { ConversationIntakeStatus } from "#sdk/gen/communications/v1/chat_service_pb";
import { submitPdfOrderIntake } from "./pdf-order-intake";
import { parseStopsCsv } from "./stops-csv";
import { isAcceptedFile } from "./use-file-drop-target";

it("reads a route from a list, whatever its columns look like", () => {
  // The byte order mark, blanks and capitals in the header must not hide a column. In row B
  // "north" is no number, so it joins the address, while row C keeps its coordinates without an
  // address. The middle id is the given time plus the row's index, 100 + 1.
  const list = "\uFEFFName, Address ,LATITUDE,longitude\nA,Ring 1,50.9,6.9\nB,Ring 2,north,\nC,,51,7";
  expect(parseStopsCsv(list, 100)).toMatchObject([
    { id: "pickup", type: "pickup", address: "Ring 1", latitude: 50.9, longitude: 6.9 },
    { id: "stop-101", type: "stop", address: "Ring 2, north" },
    { id: "dropoff", type: "dropoff", address: "", latitude: 51 },
  ]);
  expect(parseStopsCsv(list)[1]).not.toHaveProperty("longitude");
});

it("keeps the town that a comma has cut off", () => {
  const template = "address,latitude,longitude\n";
  // In the second row 12043 would pass as a longitude, but "Hof 2" is no latitude, so both return
  // to the address. Berlin stands in a fourth column, beyond the three headers, and follows them.
  expect(parseStopsCsv(`${template}Hauptstraße 12, 50996 Köln\nRing 1, Hof 2, 12043, Berlin`)).toMatchObject([
    { address: "Hauptstraße 12, 50996 Köln" },
    { address: "Ring 1, Hof 2, 12043, Berlin" },
  ]);
  expect(parseStopsCsv(`${template}Ring 1,"50,9","6,9"\nRing 2`)[0]).toMatchObject({ latitude: 50.9, longitude: 6.9 });
});

// The first list needs two rows, because the row count is checked before the address column. The
// last has 21 rows, one more than MAX_IMPORTED_STOPS.
it.each([
  ["street\nRing 1\nRing 2", "missing-address-column"],
  ["address\nRing 1", "too-few-stops"],
  ["\n\n", "empty"],
  [`address\n${"Ring 1\n".repeat(21)}`, "too-many-rows"],
])("refuses %j as %s", (list, code) => expect(() => parseStopsCsv(list)).toThrow(expect.objectContaining({ code })));

const { SCAN_PENDING, ORDER_CREATED, NEEDS_REVIEW, UNSPECIFIED } = ConversationIntakeStatus;

/** A platform that gives these answers one after the other, and a clock that moves with each wait. */
function intake(outcomes: ConversationIntakeStatus[], ids: { orderId?: string; conversationId?: string } = {}) {
  let time = 0;
  return {
    preparePdfOrderIntakeUpload: async () => ({ uploadId: "u", uploadUrl: "https://a", headers: {} }),
    // Once the list is used up the check stays pending, so an empty list leads to the deadline.
    processPdfOrderIntake: async () => ({ outcome: outcomes.shift() ?? SCAN_PENDING, ...ids }),
    upload: async () => ({ ok: true, status: 200 }),
    now: () => time,
    wait: async (milliseconds: number) => {
      time += milliseconds;
    },
  } as unknown as NonNullable<Parameters<typeof submitPdfOrderIntake>[2]>;
}

const pdf = new File(["%PDF"], "Auftrag.PDF");

it("waits for the check of a PDF, then tells what became of it", async () => {
  const created = intake([SCAN_PENDING, SCAN_PENDING, ORDER_CREATED], { orderId: "o" });
  await expect(submitPdfOrderIntake("org", pdf, created)).resolves.toEqual({ kind: "created", orderId: "o" });
  const unclear = intake([NEEDS_REVIEW], { conversationId: "c" });
  await expect(submitPdfOrderIntake("org", pdf, unclear)).resolves.toMatchObject({ conversationId: "c" });
});

// The timeout case leaves its upload id in the map. The failed upload has to come before it, since
// with an id on record no upload would take place.
it.each([
  ["Select a PDF file.", intake([]), new File([""], "a.png", { type: "image/png" })],
  ["PDF upload failed.", { ...intake([]), upload: async () => ({ ok: false, status: 403 }) }, pdf],
  ["PDF security check is taking too long.", intake([]), pdf],
  ["Created order identity is missing.", intake([ORDER_CREATED]), pdf],
  ["PDF intake returned no result.", intake([UNSPECIFIED]), pdf],
])("fails with %j", async (message, services, file) => {
  await expect(submitPdfOrderIntake("org", file, services)).rejects.toThrow(message);
});

it("knows files by type or ending", () => {
  const accepts = (name: string, type = "") => isAcceptedFile({ name, type }, ".csv,text/csv");
  expect([accepts("a.CSV"), accepts("list", "text/csv"), accepts("a.pdf", "application/pdf")]).toEqual([
    true,
    true,
    false,
  ]);
});

it("makes one order of a file whose answer got lost, also when it is chosen again", async () => {
  // Other bytes than in the shared PDF give another hash, so this test starts without a remembered
  // upload.
  const file = new File(["%PDF lost"], "lost.pdf");
  const lost = new ConnectError("", Code.Unavailable);
  const asked: (string | undefined)[] = [];
  const platform = (uploadId: string, answers: (ConversationIntakeStatus | ConnectError)[]) => ({
    ...intake([]),
    preparePdfOrderIntakeUpload: async () => ({ uploadId, uploadUrl: "https://a", headers: {} }),
    processPdfOrderIntake: async ({ uploadId }: { uploadId?: string }) => {
      asked.push(uploadId);
      const outcome = answers.shift() ?? lost;
      if (outcome instanceof ConnectError) throw outcome;
      return { outcome, orderId: "o" };
    },
  });
  const submit = (...step: Parameters<typeof platform>) =>
    submitPdfOrderIntake("org", file, platform(...step) as unknown as ReturnType<typeof intake>);
  await expect(submit("first", [])).rejects.toBe(lost);
  await expect(submit("second", [lost, ORDER_CREATED])).resolves.toEqual({ kind: "created", orderId: "o" });
  // The second call is offered the id "second" but never prepares an upload, because the first one
  // ended unanswered and its id was kept.
  expect(new Set(asked)).toEqual(new Set(["first"]));
});
