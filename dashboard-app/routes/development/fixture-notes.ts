/*
 * Builds consignment messages and arranges them into the scenarios that the fixture page lists.
 * Contents and signatures go into a note, and notes go into a scenario together with the viewer
 * who looks at them. The builders return new objects on each call, whereas the scenarios are built
 * once, when the module loads, and then shared by whoever imports them. Order ids tie a note to
 * its scenario's place in the list.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import {
  type Consignment,
  type ConsignmentAcceptanceSchema,
  type ConsignmentContents,
  ConsignmentContentsSchema,
  ConsignmentDocumentKind,
  ConsignmentFormat,
  ConsignmentPartyRole,
  type ConsignmentRevisionSchema,
  ConsignmentSchema,
  ConsignmentSignatureDecision,
  ConsignmentSignatureMethod,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";

const DAY_MS = 86_400_000;
/**
 * Base for the revision and signature times. Being fixed, it gives the same times on each load,
 * unlike `inDays`, which counts from now.
 */
const SIGNED_AT = Date.parse("2026-10-10T08:15:00Z");
const KOELN = "Lindenallee 12, 50667 Köln";
const AMSTERDAM = "Kade 21, 1011 AB Amsterdam";

/** Ends far enough from now for whoever looks. */
export const inDays = (days: number) => timestampFromMs(Date.now() + days * DAY_MS);

/**
 * Returns a complete set of contents, with `changes` laid over it. Quantities are in thousandths
 * and weights in grams: 24_000n is 24 chairs, and 312_000n is 312 kg.
 */
export function fixtureContents(changes: MessageInitShape<typeof ConsignmentContentsSchema> = {}): ConsignmentContents {
  const contents = create(ConsignmentContentsSchema, {
    profile: ConsignmentDocumentKind.INTERNATIONAL_CMR,
    locale: "en",
    issuePlace: "Cologne",
    issueDate: "2026-10-10",
    takeoverDate: "2026-10-10",
    sender: { legalName: "Lindner Office GmbH", address: KOELN, countryCode: "DE" },
    carrier: { legalName: "Example Transport GmbH", address: "Hafenstraße 4, 47119 Duisburg", countryCode: "DE" },
    consignee: { legalName: "Kantoor aan de Kade B.V.", address: AMSTERDAM, countryCode: "NL" },
    takeover: { address: KOELN, countryCode: "DE" },
    delivery: { address: AMSTERDAM, countryCode: "NL" },
    pickupWaypointId: "pickup",
    deliveryWaypointId: "dropoff",
    goods: [
      {
        lineId: "line-1",
        description: "Office chairs, boxed",
        quantityMilli: 24_000n,
        unitCode: "C62",
        packingMethod: "Cartons",
        packageCount: 24,
        grossWeightGrams: 312_000n,
      },
      {
        lineId: "line-2",
        description: "Desk frames",
        quantityMilli: 2000n,
        unitCode: "XPX",
        packingMethod: "Euro pallets",
        packageCount: 2,
        grossWeightGrams: 480_000n,
      },
    ],
    transportCharges: "As agreed",
    chargesPayer: "Sender",
    ordinaryFreightConfirmed: true,
  });
  // Replaces whole top-level fields with the values as given. A change of `{ consignee: { address:
  // "" } }` would thus lose the legal name and country, which is why `incompleteContents` edits
  // the nested address afterwards.
  return Object.assign(contents, changes);
}

/** A draft that still needs its author. */
export function incompleteContents(pickupWaypointId = "", deliveryWaypointId = ""): ConsignmentContents {
  const contents = fixtureContents({ chargesPayer: "", ordinaryFreightConfirmed: false });
  // Changed in place, which is possible because `fixtureContents` has just made this object for
  // this call.
  if (contents.consignee) contents.consignee.address = "";
  // Without a pickup id the defaults `pickup` and `dropoff` stay. With one, both ids are replaced,
  // so the delivery id should be passed along; left out, it becomes empty.
  if (pickupWaypointId) Object.assign(contents, { pickupWaypointId, deliveryWaypointId });
  return contents;
}

type Acceptance = Exclude<MessageInitShape<typeof ConsignmentAcceptanceSchema>, { $unknown?: unknown }>;

/**
 * Keyed by the number of the party role; `signed` falls back to an empty name for a role that is
 * not listed.
 */
const NAMES = { 1: "Anke Ahlers", 2: "Jonas Krüger", 3: "Sanne de Vries" } as Record<number, string>;

/**
 * An accepted and sealed signature unless `changes` says otherwise; they are spread last and so
 * win over the defaults. Times are staggered by role number, one hour each: role 1 signs at 09:15
 * UTC and role 3 at 11:15.
 */
export const signed = (role: ConsignmentPartyRole, changes: Partial<Acceptance> = {}) => ({
  role,
  decision: ConsignmentSignatureDecision.ACCEPT,
  method: ConsignmentSignatureMethod.CARRIER_DEVICE,
  signerName: NAMES[role] ?? "",
  acceptedAt: timestampFromMs(SIGNED_AT + role * 3_600_000),
  evidenceSealed: true,
  ...changes,
});

type FixtureNote = {
  id?: string;
  mode?: ConsignmentFormat;
  revisionNumber?: number;
  contents?: ConsignmentContents;
  acceptances?: ReturnType<typeof signed>[];
  addenda?: Exclude<MessageInitShape<typeof ConsignmentRevisionSchema>["addenda"], undefined>;
  /**
   * Decides the archive state of the revision: final by default, unspecified when false.
   */
  withPdf?: boolean;
};

/**
 * Derives both identifiers from the order id: "7" gives an id that starts with `07000000` and the
 * number `CMR-2026-0007`. The id keeps its UUID shape for order ids of up to two digits. A second
 * note for the same order needs an `id` of its own, or the two would coincide.
 */
export function fixtureNote(orderId: string, state: ConsignmentStatus, note: FixtureNote = {}): Consignment {
  const { contents = fixtureContents(), acceptances = [], addenda = [], withPdf = true } = note;
  return create(ConsignmentSchema, {
    id: note.id ?? `${orderId.padStart(2, "0")}000000-0000-4000-8000-000000000000`,
    organizationId: "fleet",
    orderId,
    documentNumber: `CMR-2026-${orderId.padStart(4, "0")}`,
    mode: note.mode ?? ConsignmentFormat.ELECTRONIC,
    state,
    version: 4n,
    currentRevision: {
      id: `${orderId}-revision`,
      number: note.revisionNumber ?? 1,
      createdAt: timestampFromMs(SIGNED_AT),
      contents,
      sha256: "fixture",
      procedureVersion: "trovela-cmr-1",
      archiveState: withPdf ? DocumentRenderStatus.FINAL : DocumentRenderStatus.UNSPECIFIED,
      acceptances,
      addenda,
    },
  });
}

const { DRAFT, AWAITING_SENDER, ISSUED, DELIVERED } = ConsignmentStatus;
const { SENDER, CARRIER, CONSIGNEE } = ConsignmentPartyRole;

export type Scenario = {
  title: string;
  viewer: "dispatcher" | "manager" | "booker";
  /**
   * The order id inside each note has to equal the scenario's one-based position. Putting a
   * scenario in the middle means renumbering the notes that come after it.
   */
  notes: Consignment[];
  offers?: readonly (readonly [from: number, to: number])[];
  offersPreparation?: boolean;
  /** Has stops between pickup and drop-off. */
  hasRoute?: boolean;
};

/**
 * `photo-1` is the `clientRef` of the photo in the in-transit scenario's addendum, which leads on
 * to `artifact-1`, the key under which the page keeps a placeholder file.
 */
const reservation = { lineId: "line-1", reason: "Two cartons are dented", photoRefs: ["photo-1"] };

/** Orders whose notes stand in every way; their ids are their positions. */
export const SCENARIOS: readonly Scenario[] = [
  { title: "No note yet", viewer: "manager", notes: [], offersPreparation: true },
  {
    title: "Two carriages without notes",
    viewer: "dispatcher",
    notes: [],
    offersPreparation: true,
    offers: [
      [0, 2],
      [1, 3],
    ],
    hasRoute: true,
  },
  {
    title: "Draft that lacks something",
    viewer: "dispatcher",
    notes: [fixtureNote("3", DRAFT, { contents: incompleteContents(), withPdf: false })],
  },
  { title: "The sender has to sign", viewer: "dispatcher", notes: [fixtureNote("4", AWAITING_SENDER)] },
  { title: "The same, seen by the sender", viewer: "booker", notes: [fixtureNote("5", AWAITING_SENDER)] },
  {
    title: "On paper",
    viewer: "dispatcher",
    notes: [fixtureNote("6", ISSUED, { mode: ConsignmentFormat.PAPER })],
  },
  {
    title: "In transit, inspected twice, with a reservation",
    viewer: "dispatcher",
    notes: [
      fixtureNote("7", ISSUED, {
        revisionNumber: 2,
        acceptances: [signed(SENDER), signed(CARRIER, { reservations: [reservation] as never })],
        addenda: [
          {
            photos: [{ artifactId: "artifact-1", clientRef: "photo-1", capturedAt: timestampFromMs(SIGNED_AT) }],
            sealed: true,
            createdAt: timestampFromMs(SIGNED_AT),
          },
        ] as never,
      }),
    ],
  },
  {
    title: "Refused by the consignee",
    viewer: "dispatcher",
    notes: [
      fixtureNote("8", ISSUED, {
        acceptances: [
          signed(SENDER),
          signed(CARRIER),
          signed(CONSIGNEE, { decision: ConsignmentSignatureDecision.REFUSE, reservations: [reservation] as never }),
        ],
      }),
    ],
  },
  {
    title: "Delivered",
    viewer: "dispatcher",
    notes: [fixtureNote("9", DELIVERED, { acceptances: [signed(SENDER), signed(CARRIER), signed(CONSIGNEE)] })],
  },
];
