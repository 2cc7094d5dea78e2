/*
 * Pins down the rules for notes: their stage, missing fields, the wording of places, goods and
 * failures, the form of link keys, and how uploads, merged edits and wallet answers are handled.
 * Most cases are tables whose rows change a few fields of a shared fixture. Messages are built
 * with create, so fields left out hold their protobuf defaults. The upload and wallet clients get
 * local functions in place of network calls.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { describe, expect, it } from "vitest";
import { laidOver } from "#app/runtime/records";
import { consignmentRouteKind, findMissingConsignmentFields } from "#sdk/consignments";
import {
  ConsignmentAttachmentKind,
  ConsignmentContentsSchema,
  ConsignmentDocumentKind,
  ConsignmentFormat,
  ConsignmentGoodsLineSchema,
  ConsignmentPartyRole,
  ConsignmentSchema,
  ConsignmentSignatureDecision,
  ConsignmentSignatureLocationSchema,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import type { ConsignmentClient } from "../data/consignment-clients";
import { uploadNoteDocument } from "../data/upload-note-document";
import { createConsignmentWalletClient } from "../data/wallet-client";
import { classifyConsignmentError, classifyLinkPageFailure, linkPageFailureKey } from "./failures";
import { summarizeGoodsLine } from "./goods-line";
import { isConsignmentLinkToken, isConsignmentVerificationKey, isDeliveryDocumentKey } from "./link-tokens";
import { noteContents, noteValues, PARTIES_AND_PLACES } from "./note-form";
import { describeSignatureLocation } from "./signature-location";
import { consignmentStage } from "./stage";

const { PAPER, ELECTRONIC } = ConsignmentFormat;
const { SENDER, CARRIER, CONSIGNEE } = ConsignmentPartyRole;
const { ACCEPT, REFUSE } = ConsignmentSignatureDecision;
const { ISSUED, AWAITING_SENDER, CANCELLED } = ConsignmentStatus;
const { ACCOMPANYING_DOCUMENT } = ConsignmentAttachmentKind;

// A refusal by the consignee outweighs the paper format, but a cancelled state outweighs the same
// refusal. The electronic rows climb with the acceptances: none gives sender, the sender's gives
// pickup, and the carrier's on top gives transit.
it.each([
  ["refused", ISSUED, PAPER, [[CONSIGNEE, REFUSE]]],
  ["paper", AWAITING_SENDER, PAPER, []],
  ["sender", AWAITING_SENDER, ELECTRONIC, []],
  ["pickup", ISSUED, ELECTRONIC, [[SENDER, ACCEPT]]],
  [
    "transit",
    ISSUED,
    ELECTRONIC,
    [
      [SENDER, ACCEPT],
      [CARRIER, ACCEPT],
    ],
  ],
  ["cancelled", CANCELLED, ELECTRONIC, [[CONSIGNEE, REFUSE]]],
] as const)("a note is %s", (stage, state, mode, signatures) => {
  expect(
    consignmentStage(
      state,
      mode,
      signatures.map(([role, decision]) => ({ role, decision })),
    ),
  ).toBe(stage);
});

const party = { legalName: "Lindner GmbH", address: "Lindenallee 12, Köln", countryCode: "DE" };
/**
 * quantityMilli counts thousandths, so 2000n means 2 units. The test of goods summaries relies on
 * this matching a packageCount of 2.
 */
const line = { lineId: "a", description: "Desks", quantityMilli: 2000n, unitCode: "XPX", packingMethod: "Pallets" };
/**
 * Lacks nothing, so every path reported in the table below comes from that row's own change.
 */
const complete = {
  sender: party,
  carrier: party,
  consignee: party,
  takeover: party,
  delivery: { ...party, countryCode: "NL" },
  issuePlace: "Köln",
  issueDate: "2026-10-10",
  takeoverDate: "2026-10-10",
  transportCharges: "As agreed",
  chargesPayer: "Sender",
  goods: [{ ...line, packageCount: 2 }],
  ordinaryFreightConfirmed: true,
} satisfies MessageInitShape<typeof ConsignmentContentsSchema>;

// Changes replace top-level fields whole. The row with zero quantity therefore spreads line again,
// and because line has no packageCount, that is missing as well. The expected paths are compared
// in order.
it.each<[string, object, string[]]>([
  ["a whole note", {}, []],
  ["a note of nobody", { sender: undefined }, ["sender.legalName", "sender.address", "sender.countryCode"]],
  [
    "a route within France",
    { takeover: { ...party, countryCode: "FR" }, delivery: { ...party, countryCode: "FR" } },
    ["route"],
  ],
  ["a country that does not exist", { delivery: { ...party, countryCode: "XX" } }, ["delivery.countryCode"]],
  ["goods without numbers", { goods: [{ ...line, quantityMilli: 0n }] }, ["goods.0.quantity", "goods.0.packageCount"]],
  ["no goods, not confirmed", { goods: [], ordinaryFreightConfirmed: false }, ["goods", "ordinaryFreight"]],
])("%s lacks what it lacks", (_, changes, missing) => {
  expect(findMissingConsignmentFields(create(ConsignmentContentsSchema, { ...complete, ...changes }))).toEqual(missing);
});

// One end in DE is enough for a CMR note here, even towards the US, while US to CA has no kind.
it.each([
  ["DE", "DE", "GERMAN_FREIGHT_NOTE"],
  ["DE", "NL", "INTERNATIONAL_CMR"],
  ["DE", "US", "INTERNATIONAL_CMR"],
  ["US", "CA", "UNSPECIFIED"],
] as const)("from %s to %s: %s", (from, to, kind) => {
  expect(consignmentRouteKind(from, to)).toBe(ConsignmentDocumentKind[kind]);
});

const point = { latitude: 50.93753, longitude: 6.96028 };
// At 300 m the stop is still named; at 301 m the coordinates take over, rounded to four decimals,
// so 6.96028 reads "6.9603". An accuracy of 12.4 becomes 12, and one of 0.5 is left out. Latitude
// 91 is out of range and gives no place at all.
it.each([
  [{ distanceToStopM: 300 }, { kind: "stop", stop: "delivery", distanceM: 300 }],
  [
    { distanceToStopM: 301, ...point, accuracyM: 0.5 },
    { kind: "coordinates", latitude: "50.9375", longitude: "6.9603" },
  ],
  [
    { ...point, accuracyM: 12.4 },
    { kind: "coordinates", latitude: "50.9375", longitude: "6.9603", accuracyM: 12 },
  ],
  [{ latitude: 91, longitude: 7 }, undefined],
])("a signature at %j", (location, place) => {
  expect(describeSignatureLocation(create(ConsignmentSignatureLocationSchema, location), CONSIGNEE)).toEqual(place);
});

it("names packages once when they are what is counted", () => {
  const translate = (code: string) => ({ XPX: "Paletten", KGM: "kg", XPK: "Packstück", C62: "Stk." })[code] ?? code;
  const details = (changes: object) =>
    summarizeGoodsLine(create(ConsignmentGoodsLineSchema, { ...line, ...changes }), "de", translate).details;
  // 2000n of XPX equals the 2 packages, so the quantity is left out. The weight of 480,500 g is
  // formatted as thousandths and reads "480,5 kg" in German.
  expect(details({ packageCount: 2, grossWeightGrams: 480_500n })).toEqual(["2 × Pallets", "480,5 kg"]);
  // C62 doesn't start with X, so its quantity stays beside the package count. The empty packing
  // method falls back to the translation of XPK.
  expect(details({ packageCount: 1, unitCode: "C62", packingMethod: "" })).toEqual(["1 × Packstück", "2 Stk."]);
});

/**
 * A reason travels as an ErrorInfo detail and is looked up before the code; without one, only the
 * code decides.
 */
const failure = (code: Code, reason = "") =>
  new ConnectError("no", code, undefined, reason ? [{ desc: ErrorInfoSchema, value: { reason } }] : []);

// The same error reads differently by place: Unauthenticated means expired when inspecting but
// unknown when verifying. INSPECTION_REVOKED wins over Code.Internal on the inspect page, whereas
// the member's text falls back to unavailable. A plain Error is unknown to members, yet
// unavailable on both pages.
it.each([
  [failure(Code.Aborted), "changed", "inspect.failure.unavailable", "verify.failure.unavailable"],
  [
    failure(Code.Unauthenticated, "REAUTHENTICATION_REQUIRED"),
    "reauthenticate",
    "inspect.failure.expired",
    "verify.failure.unknown",
  ],
  [failure(Code.Internal, "INSPECTION_REVOKED"), "unavailable", "inspect.failure.revoked", "verify.failure.unknown"],
  [failure(Code.ResourceExhausted), "rateLimited", "rateLimited", "rateLimited"],
  [new Error("Document upload failed"), "unknown", "inspect.failure.unavailable", "verify.failure.unavailable"],
])("%s is told as %s", (error, member, inspect, verify) => {
  expect(classifyConsignmentError(error)).toBe(member);
  expect(linkPageFailureKey("inspect", classifyLinkPageFailure(error))).toBe(inspect);
  expect(linkPageFailureKey("verify", classifyLinkPageFailure(error))).toBe(verify);
});

it("knows links by their form", () => {
  // The sizes lie on both sides of each limit: exactly 43 characters for a link token, 16 to 128
  // for a verification key.
  expect([42, 43, 44].map((size) => isConsignmentLinkToken("a".repeat(size)))).toEqual([false, true, false]);
  expect([15, 16, 128, 129].map((size) => isConsignmentVerificationKey("a".repeat(size)))).toEqual([
    false,
    true,
    true,
    false,
  ]);
  // Has 22 characters, with each permitted kind among them. The last candidate below keeps the
  // right length and fails only for its plus sign.
  const half = "aB3_-".padEnd(22, "x");
  expect(
    [`${half}.${half}`, `${half}.${half.slice(1)}`, `${half}.+${half.slice(1)}`].map(isDeliveryDocumentKey),
  ).toEqual([true, false, false]);
});

it("goes on with a paper where adding it to the note has failed", async () => {
  let failures = 1;
  const ids: string[] = [];
  const attachment = { file: { id: "paper", fileName: "list.pdf" } };
  // push returns the new length, which is never 0 here, so && records the id and then hands on the
  // answer. saveConsignment throws on its first call only.
  const client = {
    prepareConsignmentAttachment: async ({ requestId }: { requestId: string }) => ids.push(requestId) && {},
    completeConsignmentAttachment: async ({ requestId }: { requestId: string }) =>
      ids.push(requestId) && { attachment },
    async saveConsignment() {
      if (failures-- > 0) throw new Error("cut off");
    },
  } as unknown as ConsignmentClient;
  const note = create(ConsignmentSchema, { id: "note", currentRevision: { id: "revision", contents: {} } });
  const document = { file: new File(["%PDF"], "list.pdf"), kind: ACCOMPANYING_DOCUMENT, amendmentReason: "" };
  const upload = () => uploadNoteDocument(client, note, document, "a", async () => {});
  await expect(upload()).rejects.toThrow("cut off");
  await upload();
  // The second try repeats both steps under the same ids, which are built from the "a" passed to
  // the upload.
  expect(ids).toEqual(["a-prepare", "a-complete", "a-prepare", "a-complete"]);
});

it("keeps what two people change of the same note, but no address half", () => {
  // The ids descend on purpose for the order of keys: noteValues names the lines "7/0" and "3/1",
  // which keep their insertion order, whereas bare "7" and "3" would be sorted as integers.
  const goods = [
    { lineId: "7", description: "Steel" },
    { lineId: "3", description: "Wood" },
  ];
  const sender = { legalName: "Ahlers", address: "Lindenallee 12", countryCode: "DE" };
  const note = create(ConsignmentSchema, { currentRevision: { contents: { goods, sender, issuePlace: "Bonn" } } });
  const found = noteValues(note);
  const typed = structuredClone(found);
  const now = structuredClone(found);
  Object.assign(Object.values(typed.goods)[0] ?? {}, { description: "Steel rods" });
  Object.assign(typed.sender ?? {}, { legalName: "Böttcher" });
  Object.assign(Object.values(now.goods)[1] ?? {}, { description: "Oak" });
  Object.assign(now.sender ?? {}, { address: "Am Markt 3" });
  now.issuePlace = "Kiel";
  // found is the common base of both edits. Goods lines merge one by one, and issuePlace comes
  // from now because typed left it alone. The sender is listed in PARTIES_AND_PLACES and is taken
  // whole from typed, so "Am Markt 3" is dropped.
  const contents = noteContents(laidOver(found, typed, now, PARTIES_AND_PLACES));
  expect(contents).toMatchObject({
    goods: [{ description: "Steel rods" }, { description: "Oak" }],
    sender: { legalName: "Böttcher", address: "Lindenallee 12" },
    issuePlace: "Kiel",
  });
});

describe("wallet passes", () => {
  const token = "t".repeat(43);
  // Gives the same answer to whatever is requested. A Response body can be read only once, so each
  // case builds its own.
  const clientOf = (answer: Response) =>
    createConsignmentWalletClient("https://api.trovela.example/", async () => answer);
  const pass = (size: number, type = "application/vnd.apple.pkpass") =>
    new Response(new Uint8Array(size), { headers: { "content-type": type } });

  it("takes only passes", async () => {
    expect((await clientOf(pass(9)).apple(token)).byteLength).toBe(9);
    // An empty pass, one a single byte over 1 MiB, and one of the wrong content type.
    for (const answer of [pass(0), pass(1_048_577), pass(9, "application/octet-stream")]) {
      await expect(clientOf(answer).apple(token)).rejects.toThrow("Invalid Apple Wallet pass");
    }
    // The token still has 43 characters, so the plus sign alone causes the refusal, with an error
    // of its own.
    await expect(clientOf(pass(9)).apple(`${token.slice(1)}+`)).rejects.toThrow("Invalid consignment Wallet access");
  });

  it("leads to nowhere but the wallet", async () => {
    const answer = (url: string) => clientOf(Response.json({ url, jwt: "a.b" })).google(token);
    expect((await answer("https://pay.google.com/gp/v/save/a.b")).jwt).toBe("a.b");
    // Path and token match the accepted address above; only the host differs.
    await expect(answer("https://pay.example/gp/v/save/a.b")).rejects.toThrow("Invalid Google Wallet destination");
  });
});
