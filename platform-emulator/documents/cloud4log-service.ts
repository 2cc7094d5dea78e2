/*
 * Emulates an exchange for delivery notes: a lookup makes up a match from sender and number,
 * linking stores it with an order, and a linked note can be refreshed, removed or downloaded as a
 * PDF. The notes of an order lie in the value store as one JSON list, so each change reads the
 * whole list and writes it back. No job does the archiving; its state follows from the time since
 * importedAt, and a download is refused until that time has passed.
 */
import { createHash, randomUUID } from "node:crypto";
import { create, fromJson, type JsonValue, toJson } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  type Cloud4LogDeliveryNote,
  Cloud4LogDeliveryNoteSchema,
  type Cloud4LogLookup,
  type Cloud4LogService,
} from "#sdk/gen/documents/v1/cloud4log_pb";
import { DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import type { Backend } from "../backend";
import { findOrder } from "../orders/order-changes";
import { callerIn, callerWith } from "../rpc/caller-context";
import { invalid, notFound } from "../rpc/refusal";
import { handOut } from "./hand-out";
import { writeListPaper } from "./list-paper";

/**
 * Milliseconds after importedAt during which a note counts as being archived.
 */
const ARCHIVE_MS = 4000;
/** Only these fleets have an account at the exchange. */
const SITES: Record<string, string> = { "org-rheinland": "RHEINLAND-KOELN" };

type Note = Cloud4LogDeliveryNote;
type OrderRequest = { organizationId: string; orderId: string };

/** An exchange for delivery notes in which every sender with a whole number has each note whose number begins with LS. */
export function cloud4logMethods(backend: Backend): ServiceImpl<typeof Cloud4LogService> {
  const { store, clock } = backend;
  const keyOf = (orderId: string) => `cloud4log/${orderId}`;

  function notesOf(orderId: string): Note[] {
    const held = (store.values.get(keyOf(orderId)) as JsonValue[] | undefined) ?? [];
    return held.map((note) => {
      const read = fromJson(Cloud4LogDeliveryNoteSchema, note);
      // A note without importedAt counts from 1970 and is therefore final at once.
      const age = clock.now().getTime() - (read.importedAt ? timestampDate(read.importedAt).getTime() : 0);
      // Worked out at each read, whatever state was stored with the note. Imported at 12:00:00, it
      // is RENDERING at 12:00:03 and FINAL from 12:00:04 on.
      read.archiveState = age < ARCHIVE_MS ? DocumentRenderStatus.RENDERING : DocumentRenderStatus.FINAL;
      return read;
    });
  }
  // Replaces the order's whole list, so callers must pass the notes that stay as well as the new
  // or changed one.
  const keep = (orderId: string, notes: Note[]) =>
    store.values.set(
      keyOf(orderId),
      notes.map((note) => toJson(Cloud4LogDeliveryNoteSchema, note)),
    );

  function siteOf(context: HandlerContext, organizationId: string): string {
    // The site is looked up under the organization that callerWith returns, not under the id in
    // the request.
    const site = SITES[callerWith(context, "fleetControl", organizationId).organizationId];
    if (!site) throw new ConnectError("Cloud4Log is not configured", Code.FailedPrecondition);
    return site;
  }

  function orderOf(context: HandlerContext, { organizationId, orderId }: OrderRequest) {
    return findOrder(backend, callerIn(context, organizationId), orderId);
  }

  // Gives the note together with the list that holds it. Refreshing changes the note in place and
  // writes that same list, and removing compares by object identity, so both need the two from one
  // read.
  function noteOf(context: HandlerContext, request: OrderRequest & { noteId: string }): [Note, Note[]] {
    const notes = notesOf(orderOf(context, request).id);
    const note = notes.find(({ id }) => id === request.noteId);
    if (!note) throw notFound("delivery note");
    return [note, notes];
  }

  function search(lookup: Cloud4LogLookup | undefined) {
    if (!lookup || !/^\d{13}$/.test(lookup.consignorGln) || !lookup.number) throw invalid("name sender and number");
    const { consignorGln, number, orderNumber } = lookup;
    if (!number.toUpperCase().startsWith("LS")) return [];
    // The key depends on sender and number alone, so linking can find a match again although no
    // lookup is stored. Upper and lower case count here: ls1 and LS1 both pass the check above but
    // get different keys.
    const key = createHash("sha256").update(`${consignorGln}/${number}`).digest("hex").slice(0, 12);
    return [{ key, number, orderNumber }];
  }

  return {
    getCloud4LogConnection: ({ organizationId }, context) => {
      const siteKey = SITES[callerWith(context, "fleetControl", organizationId).organizationId];
      return siteKey ? { configured: true, environment: "production", siteKey } : { configured: false };
    },

    verifyCloud4LogConnection: ({ organizationId }, context) => {
      siteOf(context, organizationId);
      return { siteGln: "4012345000009", checkedAt: timestampFromDate(clock.now()) };
    },

    listCloud4LogDeliveryNotes: (request, context) => ({ notes: notesOf(orderOf(context, request).id) }),

    lookupCloud4LogDeliveryNotes: (request, context) => {
      siteOf(context, request.organizationId);
      orderOf(context, request);
      return { matches: search(request.lookup) };
    },

    linkCloud4LogDeliveryNote: (request, context) => {
      siteOf(context, request.organizationId);
      const order = orderOf(context, request);
      // The search runs again on the lookup sent along, so a key that belongs to another sender or
      // number finds no match.
      const match = search(request.lookup).find(({ key }) => key === request.deliveryNoteKey);
      const { pickupWaypointId, deliveryWaypointId } = request;
      if (!match || !pickupWaypointId || !deliveryWaypointId) throw invalid("name the note and both stops");
      const notes = notesOf(order.id);
      // Only this order's notes are compared; the same note may also be linked to another order.
      if (notes.some(({ deliveryNoteKey }) => deliveryNoteKey === match.key)) {
        throw new ConnectError("the note is linked already", Code.Aborted);
      }
      const note = create(Cloud4LogDeliveryNoteSchema, {
        id: randomUUID(),
        number: match.number,
        orderNumber: match.orderNumber,
        consignorGln: request.lookup?.consignorGln,
        pickupWaypointId,
        deliveryWaypointId,
        environment: "production",
        revisionId: randomUUID(),
        importedAt: timestampFromDate(clock.now()),
        deliveryNoteKey: match.key,
      });
      keep(order.id, [...notes, note]);
      return { note };
    },

    refreshCloud4LogDeliveryNote: (request, context) => {
      siteOf(context, request.organizationId);
      const [note, notes] = noteOf(context, request);
      // The new revisionId makes downloads that name the earlier one fail, and the new importedAt
      // starts the archiving time again.
      note.revisionId = randomUUID();
      note.importedAt = timestampFromDate(clock.now());
      keep(request.orderId, notes);
      return { note };
    },

    removeCloud4LogDeliveryNote: (request, context) => {
      // Removing needs the permission but no account at the exchange, unlike linking and
      // refreshing.
      callerWith(context, "fleetControl", request.organizationId);
      const [note, notes] = noteOf(context, request);
      keep(
        request.orderId,
        notes.filter((other) => other !== note),
      );
      return {};
    },

    downloadCloud4LogDeliveryNote: async (request, context) => {
      const [note] = noteOf(context, request);
      // The caller names the revision he has seen. After a refresh he must read the list again
      // before he can download.
      if (note.revisionId !== request.revisionId) throw new ConnectError("there is a newer PDF", Code.Aborted);
      if (note.archiveState !== DocumentRenderStatus.FINAL) {
        throw new ConnectError("the PDF is being archived", Code.FailedPrecondition);
      }
      const paper = await writeListPaper(`Lieferschein ${note.number}`, [
        ["Absender (GLN)", note.consignorGln],
        ["Auftragsnummer", note.orderNumber || "–"],
      ]);
      const file = { fileName: `${note.number}.pdf`, contentType: "application/pdf" };
      return { url: handOut(backend, file, paper).url };
    },
  };
}
