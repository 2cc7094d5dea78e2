/*
 * Answers the consignment service's calls from memory through a router transport, so pages can run
 * on the scenario notes without a server. An order id leads to a listing, and a call that changes
 * a note finds it across the listings and writes to it there, so the next read shows the change.
 * Access grants and the preferred format belong to the transport as a whole, not to a single note
 * or order.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, createRouterTransport } from "@connectrpc/connect";
import {
  type Consignment,
  type ConsignmentAccessGrant,
  ConsignmentAccessGrantSchema,
  ConsignmentDeliveryDeclarationSchema,
  ConsignmentFormat,
  ConsignmentListingSchema,
  ConsignmentNoConsigneeReason,
  ConsignmentPartyRole,
  ConsignmentService,
  ConsignmentStatus,
} from "#sdk/gen/documents/v1/consignments_pb";
import { fixtureNote, incompleteContents, inDays, SCENARIOS } from "./fixture-notes";
import { FIXTURE_WAYPOINTS } from "./fixture-order";

/**
 * The prefix has 8 characters, so 35 zeros follow to make 43.
 */
export const FIXTURE_TOKEN = "fixture-".padEnd(43, "0");

/** This page again, in a state of its own. */
const pageWith = (fragment: string) => `${location.origin}/en/dev/cmr#${fragment}`;

/** Stands in for any file. */
export const placeholderFile = () => `${location.origin}/favicon.ico`;

/**
 * The changes are assigned last and so win over the defaults. Each grant gets a random invite id,
 * by which a revocation can pick out just this one.
 */
const grant = (changes: Partial<ConsignmentAccessGrant>) =>
  Object.assign(
    create(ConsignmentAccessGrantSchema, {
      inviteId: crypto.randomUUID(),
      readOnly: true,
      maskedPhone: "•••• 5678",
      expiresAt: inDays(30),
    }),
    changes,
  );

/** The notes of the scenarios, kept for as long as the page is open. */
export function createFixtureMemberTransport() {
  // Keys count from 1, so the scenario at index 6 is order "7". An offer such as [0, 2] names two
  // positions in FIXTURE_WAYPOINTS; a position beyond the list gives no waypoint id instead of
  // throwing.
  const listings = new Map(
    SCENARIOS.map(({ notes, offers = [], offersPreparation = false }, index) => [
      String(index + 1),
      create(ConsignmentListingSchema, {
        consignments: notes,
        offerPreparation: offersPreparation,
        carriageOffers: offers.map(([from, to]) => ({
          pickupWaypointId: FIXTURE_WAYPOINTS[from]?.waypointId,
          deliveryWaypointId: FIXTURE_WAYPOINTS[to]?.waypointId,
          pickupWaypointIndex: from,
          deliveryWaypointIndex: to,
        })),
      }),
    ]),
  );
  let mode = ConsignmentFormat.UNSPECIFIED;
  // Adding and revoking put a new array here. Since every note is answered with this same list, a
  // grant added from one note shows on the others too.
  let grants = [
    grant({ role: ConsignmentPartyRole.SENDER, partyCopy: true }),
    grant({ role: ConsignmentPartyRole.CONSIGNEE, partyCopy: true }),
    grant({}),
  ];

  // Most calls about a note carry no order id, so all listings are searched and the first match
  // wins. What comes back is the object in the listing itself: writing to it changes what later
  // calls see.
  function find(id: string): Consignment {
    for (const { consignments } of listings.values()) {
      const note = consignments.find((other) => other.id === id);
      if (note) return note;
    }
    throw new ConnectError("no such note", Code.NotFound);
  }
  // Writes into the stored note and answers with it; an unknown id ends in the NotFound of find
  // before anything is written.
  const changed = (id: string, changes: Partial<Consignment>) => ({ consignment: Object.assign(find(id), changes) });

  return createRouterTransport(({ service }) => {
    service(ConsignmentService, {
      listConsignments: ({ orderId }) => listings.get(orderId) ?? {},
      getConsignment({ consignmentId }) {
        const consignment = find(consignmentId);
        // Inspections appear just for the notes of the seventh scenario, so the other orders show
        // the empty case.
        const isInspected = consignment.orderId === "7";
        return {
          consignment,
          revisions: consignment.currentRevision ? [consignment.currentRevision] : [],
          accessGrants: grants,
          inspections: isInspected
            ? [2, 1].map((revisionNumber) => {
                // Months count from zero here, so 9 is October. Revision 2 falls on day 12 and
                // revision 1 on day 11, which puts the latest view first.
                return { revisionNumber, viewedAt: timestampFromMs(Date.UTC(2026, 9, 10 + revisionNumber, 12)) };
              })
            : [],
        };
      },
      prepareConsignment({ orderId, pickupWaypointId, deliveryWaypointId }) {
        const listing = listings.get(orderId);
        const contents = incompleteContents(pickupWaypointId, deliveryWaypointId);
        // An empty pickup id means a note for the whole order. A part gets an id of its own, so
        // that find can tell several parts of an order apart.
        const isPart = pickupWaypointId !== "";
        const consignment = fixtureNote(orderId, ConsignmentStatus.DRAFT, {
          contents,
          withPdf: false,
          ...(isPart && { id: crypto.randomUUID() }),
        });
        // For an unknown order the new note is answered but kept in no listing.
        if (listing) {
          // A part goes in front of the notes already there, while a note for the whole order
          // replaces them all.
          listing.consignments = isPart ? [consignment, ...listing.consignments] : [consignment];
          // An offer stays if either end differs: a note from A to B takes away the offer from A
          // to B and leaves the one from A to C.
          listing.carriageOffers = listing.carriageOffers.filter(
            (offer) => offer.pickupWaypointId !== pickupWaypointId || offer.deliveryWaypointId !== deliveryWaypointId,
          );
        }
        return { consignment };
      },
      saveConsignment({ consignmentId, mode: chosen, contents }) {
        // Contents lie on the current revision and the format on the note, hence two writes.
        // Without a revision or without contents, just the format is saved.
        const { currentRevision } = find(consignmentId);
        if (currentRevision && contents) currentRevision.contents = contents;
        return changed(consignmentId, { mode: chosen });
      },
      issueConsignment: ({ consignmentId }) => changed(consignmentId, { state: ConsignmentStatus.ISSUED }),
      createConsignmentInvite: ({ role }) => ({
        inviteId: "invite",
        url: pageWith("sign"),
        maskedPhone: "•••• 5678",
        smsSent: role === ConsignmentPartyRole.CONSIGNEE,
      }),
      downloadConsignment: () => ({ url: placeholderFile() }),
      createConsignmentReadAccess({ phone }) {
        // Shows the last four characters: a number ending in 34567 becomes "•••• 4567".
        const added = grant({ maskedPhone: `•••• ${phone.slice(-4)}` });
        grants = [...grants, added];
        return { inviteId: added.inviteId, url: pageWith("copy") };
      },
      revokeConsignmentInvite({ inviteId }) {
        // An id that is not in the list changes nothing and is answered in the same way, so
        // revoking twice does no harm.
        grants = grants.filter((other) => other.inviteId !== inviteId);
        return {};
      },
      declareConsignmentDelivered: ({ consignmentId, note }) =>
        changed(consignmentId, {
          state: ConsignmentStatus.DELIVERED_WITHOUT_CONSIGNEE,
          deliveryDeclaration: create(ConsignmentDeliveryDeclarationSchema, {
            reason: ConsignmentNoConsigneeReason.CARRIER_DECLARED,
            declaredAt: timestampFromMs(Date.now()),
            declaredByUserId: "dispatcher",
            note,
          }),
        }),
      getConsignmentPreference: () => ({ mode }),
      setConsignmentPreference(request) {
        // This holds for the transport; the format that saveConsignment sets on a note does not
        // touch it.
        mode = request.mode;
        return { mode };
      },
      createConsignmentWalletAccess: () => ({
        token: FIXTURE_TOKEN,
        inspectionUrl: pageWith("inspect"),
        expiresAt: inDays(7),
      }),
    });
  });
}
