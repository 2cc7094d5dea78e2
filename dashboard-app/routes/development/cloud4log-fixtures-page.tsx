/*
 * Shows the Cloud4Log connection card and order panel against a service that lives in memory, so
 * both can be tried without a server. The checkbox chooses whether that service reports itself as
 * configured, and switching it starts both panels afresh. The handlers of one client share a
 * single list of notes: what is linked turns up in the next listing, and what is removed is gone
 * from it.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, createClient, createRouterTransport } from "@connectrpc/connect";
import { useState } from "react";
import { Cloud4LogConnectionCard, Cloud4LogOrderPanel } from "#app/transport-documents/cloud4log";
import {
  type Cloud4LogDeliveryNote,
  Cloud4LogDeliveryNoteSchema,
  Cloud4LogService,
} from "#sdk/gen/documents/v1/cloud4log_pb";
import { DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import { OrderSchema, WaypointKind } from "#sdk/gen/orders/v1/order_pb";

const GLN = "4000000000006";

/**
 * The stop's waypoint id `amsterdam` is the one that the first note names as its delivery
 * waypoint, so the two have to change together.
 */
const ORDER = create(OrderSchema, {
  id: "local-cloud4log-order",
  pickup: { address: "Lindenallee 12, 50667 Köln" },
  stops: [{ address: "Kade 21, 1011 AB Amsterdam" }],
  dropoff: { address: "Haven 5, 3011 AA Rotterdam" },
  stopActivities: [{ waypoint: { kind: WaypointKind.STOP, index: 1, waypointId: "amsterdam" } }],
});

/**
 * The changes are laid over the finished message and win over the defaults. A field passed as
 * undefined would also overwrite its default.
 */
const note = (changes: Partial<Cloud4LogDeliveryNote>) =>
  Object.assign(
    create(Cloud4LogDeliveryNoteSchema, {
      consignorGln: GLN,
      environment: "apitest",
      revisionId: "fixture-revision",
      archiveState: DocumentRenderStatus.FINAL,
      importedAt: timestampFromMs(Date.now()),
    }),
    changes,
  );

/**
 * Each call has its own `notes`, so two clients never see each other's links and removals.
 */
function createFixtureClient(configured: boolean) {
  let notes = [
    note({
      id: "fixture-0",
      number: "DN-123",
      orderNumber: "ORDER-123",
      pickupWaypointId: "pickup",
      deliveryWaypointId: "amsterdam",
      deliveryNoteKey: "21",
    }),
  ];
  const transport = createRouterTransport(({ service }) => {
    service(Cloud4LogService, {
      getCloud4LogConnection: () => ({ configured, environment: "apitest", siteKey: "12" }),
      verifyCloud4LogConnection: () => ({ siteGln: GLN, checkedAt: timestampFromMs(Date.now()) }),
      listCloud4LogDeliveryNotes: () => ({ notes }),
      // Answers any lookup with the same two keys and echoes the numbers asked for. Key 21 already
      // belongs to `fixture-0`, so at the start one match is linked and the other, 22, is new.
      lookupCloud4LogDeliveryNotes: ({ lookup }) => ({
        matches: ["21", "22"].map((key) => ({ key, number: lookup?.number, orderNumber: lookup?.orderNumber })),
      }),
      linkCloud4LogDeliveryNote({ lookup, deliveryNoteKey, pickupWaypointId, deliveryWaypointId }) {
        // The defaults step in only for undefined, as when the request has no `lookup`; an empty
        // string is kept as it is.
        const { consignorGln = GLN, number = "", orderNumber = "" } = lookup ?? {};
        const added = note({
          ...{ id: `fixture-${notes.length}`, consignorGln, number, orderNumber },
          ...{ deliveryNoteKey, pickupWaypointId, deliveryWaypointId },
        });
        notes = [...notes, added];
        return { note: added };
      },
      removeCloud4LogDeliveryNote({ noteId }) {
        // An unknown id leaves the list as it was and still succeeds, whereas a refresh of one
        // fails with `NotFound`.
        notes = notes.filter(({ id }) => id !== noteId);
        return {};
      },
      refreshCloud4LogDeliveryNote({ noteId }) {
        const found = notes.find(({ id }) => id === noteId);
        if (!found) throw new ConnectError("no such note", Code.NotFound);
        return { note: found };
      },
      // Names under `.invalid` never resolve, so the address can't lead to a real file; the page
      // shows which note was asked for instead.
      downloadCloud4LogDeliveryNote: () => ({ url: "https://files.invalid/delivery-note.pdf" }),
    });
  });
  return createClient(Cloud4LogService, transport);
}

/** The delivery-note exchange, with and without access to it. */
export function Cloud4LogFixturesPage() {
  const [isConfigured, setConfigured] = useState(false);
  return (
    <main className="mx-auto flex max-w-4xl flex-col gap-6 p-6">
      <h1 className="font-semibold text-2xl">Cloud4Log · local fixture</h1>
      <label className="flex items-center gap-2 text-sm">
        <input type="checkbox" checked={isConfigured} onChange={({ target }) => setConfigured(target.checked)} />
        Simulate configured API access
      </label>
      <Panels key={String(isConfigured)} isConfigured={isConfigured} />
    </main>
  );
}

function Panels({ isConfigured }: { isConfigured: boolean }) {
  // The initializer runs once per mount, so linked notes outlast a redraw. The parent's key
  // changes with the checkbox, which mounts this anew with a new client and `fixture-0` alone.
  const [client] = useState(() => createFixtureClient(isConfigured));
  const [requested, setRequested] = useState("");
  // The organization is `fixture-true` or `fixture-false`, so the two states never share one.
  const member = { organizationId: `fixture-${isConfigured}`, userId: "dispatcher" };
  return (
    <>
      <Cloud4LogConnectionCard client={client} {...member} />
      <div className="rounded-xl bg-white">
        <Cloud4LogOrderPanel
          client={client}
          order={ORDER}
          organizationType="fleet"
          roles="owner"
          onDownload={async (_url, noteId) => {
            // The callback gets only the note's id, so the number is looked up in the current
            // list: `fixture-0` is shown as `DN-123`. A note no longer listed is shown by its id.
            const { notes } = await client.listCloud4LogDeliveryNotes({ orderId: ORDER.id });
            setRequested(notes.find(({ id }) => id === noteId)?.number ?? noteId);
          }}
          {...member}
        />
      </div>
      {requested && <p role="status">{`Fixture PDF requested: ${requested}`}</p>}
    </>
  );
}
