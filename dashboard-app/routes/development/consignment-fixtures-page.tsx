/*
 * Shows the consignment screens against in-memory transports, so that each state can be looked at
 * without a back end. The address fragment decides: a name from the link list opens one public
 * page, and anything else opens an index of sections. Clients are made once per mounted component
 * and kept in state, because the transports behind them hold the records that later calls read.
 * Saving or refreshing in a section therefore goes through the same kind of client calls as
 * elsewhere, and the section then re-reads the result.
 */
import { create } from "@bufbuild/protobuf";
import { createClient, createRouterTransport } from "@connectrpc/connect";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { type ComponentProps, type ReactNode, useState } from "react";
import { ReviewGoodsAllocations } from "#app/order-creation/review";
import { GoodsAllocationsEditor } from "#app/order-detail/editing";
import { ClaimedTransportCard } from "#app/order-detail/external-transport";
import { ConsignmentPanel, ConsignmentPreferenceCard } from "#app/transport-documents/consignment";
import {
  ConsignmentInspectionPage,
  ConsignmentSigningPage,
  ConsignmentVerificationPage,
  createConsignmentClient,
  createConsignmentLinkClient,
  useAddressFragment,
} from "#app/transport-documents/consignment/public";
import { ItemSizePreset, OrientationPolicy, StackingPolicy } from "#sdk/gen/common/v1/types_pb";
import { ExternalAssigneeSchema, type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { SCENARIOS, type Scenario } from "./fixture-notes";
import { FIXTURE_ADDRESSES, fixtureDirectOrder, fixtureOrder, withAllocations } from "./fixture-order";
import { createFixtureLinkTransport } from "./link-service";
import { createFixtureMemberTransport, FIXTURE_TOKEN, placeholderFile } from "./member-service";

/**
 * The first entry of each pair is the whole fragment, without the `#`. `FixtureLink` tests its
 * beginning, while the link transport compares full names such as `inspect-expired`, so a renamed
 * entry has to change there too.
 */
const LINKS = [
  ["sign", "Signing page (code 807391)"],
  ["copy", "Party copy (read-only)"],
  ["inspect", "Inspection"],
  ["inspect-expired", "Inspection, expired"],
  ["verify", "Verify, current"],
  ["verify-superseded", "Verify, superseded"],
  ["verify-cancelled", "Verify, cancelled"],
] as const;

/**
 * Twelve characters of text filled up with zeros to a length of 32. The fixture's verification
 * handler takes no input, so the key has no influence on what is shown.
 */
const FIXTURE_KEY = "fixture-key-".padEnd(32, "0");

/** Consignment notes in every state, without a back end. */
export function ConsignmentFixturesPage() {
  // The hook supplies the fragment that picks the page; an empty or unknown one falls through to
  // the index.
  const fragment = useAddressFragment();
  const isLink = LINKS.some(([name]) => name === fragment);
  // The key remounts the page when the fragment changes. Without it, going from `verify` to
  // `verify-cancelled` would keep the client in state, and with it the transport built for the
  // earlier fragment.
  return isLink ? <FixtureLink key={fragment} fragment={fragment} /> : <FixtureIndex />;
}

function FixtureLink({ fragment }: { fragment: string }) {
  // The initializer function runs once per mount. A transport made on each render would forget the
  // signature that the signing page has just sent.
  const [client] = useState(() => createConsignmentLinkClient(createFixtureLinkTransport(fragment)));
  // Prefixes cover the variants, as in `verify-superseded`; which variant it is matters only to
  // the transport.
  if (fragment.startsWith("verify"))
    return <ConsignmentVerificationPage verificationKey={FIXTURE_KEY} client={client} />;
  if (fragment.startsWith("inspect")) return <ConsignmentInspectionPage token={FIXTURE_TOKEN} client={client} />;
  // Both `sign` and `copy` end here. The transport's answers, not the page's props, make the copy
  // read-only.
  return <ConsignmentSigningPage token={FIXTURE_TOKEN} client={client} />;
}

/**
 * Order ids are one-based positions in `SCENARIOS`: the third scenario, at index 2, is shown as
 * order "3", which is the id its note was built with.
 */
function FixtureIndex() {
  // The preference card and the scenario sections share this client, and so one member transport.
  const [client] = useState(() => createConsignmentClient(createFixtureMemberTransport()));
  return (
    <main className="mx-auto flex max-w-4xl flex-col gap-8 bg-white p-6">
      <h1 className="font-semibold text-2xl">Consignment notes (dev only)</h1>
      <nav className="flex flex-wrap gap-x-4 gap-y-2 text-sm">
        {LINKS.map(([fragment, label]) => (
          <a key={fragment} href={`#${fragment}`} className="underline">
            {label}
          </a>
        ))}
      </nav>
      <FixtureSection title="Workspace preference (fleet settings, proof of delivery tab)">
        <ConsignmentPreferenceCard client={client} organizationId="fleet" userId="manager" canEdit />
      </FixtureSection>
      {SCENARIOS.map((scenario, index) => (
        <ScenarioSection key={scenario.title} scenario={scenario} orderId={String(index + 1)} client={client} />
      ))}
      <GoodsSection title="Goods per stop, not split yet" order={fixtureOrder("goods-1")} />
      <GoodsSection title="Goods per stop, split" order={fixtureOrder("goods-2", { isSplit: true })} />
      <GoodsSection
        title="Goods per stop, driver at the loading stop"
        order={fixtureOrder("goods-3", { isSplit: true })}
        reached={["stop-pickup", "stop-load"]}
      />
      <ReviewSection />
      <FixtureSection title="Subcontract claimed by its driver" side="Zuweisung">
        <ClaimedTransportCard
          assignee={create(ExternalAssigneeSchema, {
            name: "Emre Yildiz",
            company: "Emre Yildiz Transporte",
            vehiclePlate: "K-EY 204",
            trailerPlate: "K-EY 88",
            agreedPrice: { amountCents: 48_000n, currency: "EUR" },
          })}
        />
      </FixtureSection>
    </main>
  );
}

type FixtureSectionProps = { title: string; side?: string; children: ReactNode };

/**
 * Without a side label an empty span fills the first grid column; otherwise the children would
 * move into that narrow `auto` column.
 */
const FixtureSection = ({ title, side, children }: FixtureSectionProps) => (
  <section className="flex flex-col gap-3">
    <h2 className="font-semibold">{title}</h2>
    <div className="grid gap-4 rounded-xl border p-4 sm:grid-cols-[auto_minmax(0,1fr)]">
      {side ? <p className="font-semibold text-caps text-trovela-grey uppercase">{side}</p> : <span />}
      <div className="min-w-0">{children}</div>
    </div>
  </section>
);

/**
 * Needs an entry for each viewer a scenario can name, since `ROLES[viewer]` is looked up without a
 * fallback.
 */
const ROLES = { booker: "member", manager: "fleet_manager", dispatcher: "fleet_dispatcher" } as const;
/**
 * Kept as a function so that `useState` calls it once per section. The key is the artifact id in
 * the addendum of the scenario with a reservation.
 */
const EVIDENCE_URLS = () => new Map([["artifact-1", placeholderFile()]]);

type ScenarioSectionProps = { scenario: Scenario; orderId: string; client: ReturnType<typeof createConsignmentClient> };

/**
 * Loads the notes of one order and hands them to the panel. Until the first answer arrives, the
 * section shows its title and an empty frame. A booker looks from the organization `shipper`, the
 * other viewers from `fleet`.
 */
function ScenarioSection({ scenario: { title, viewer, hasRoute }, orderId, client }: ScenarioSectionProps) {
  const queryClient = useQueryClient();
  // Used for the query and for its invalidation alike. The order id keeps the scenarios apart in
  // the cache, so a refresh reloads one section.
  const queryKey = ["dev-cmr", orderId];
  const { data } = useQuery({ queryKey, queryFn: () => client.listConsignments({ orderId }) });
  const [artifactUrls] = useState(EVIDENCE_URLS);
  return (
    <FixtureSection title={title}>
      {data && (
        <ConsignmentPanel
          order={hasRoute ? fixtureOrder(orderId) : fixtureDirectOrder(orderId)}
          organizationId={viewer === "booker" ? "shipper" : "fleet"}
          userId={viewer}
          roles={ROLES[viewer]}
          userName="Renate Fuchs"
          client={client}
          // The service changes its records in place.
          listing={{ ...data }}
          refresh={() => queryClient.invalidateQueries({ queryKey })}
          artifactUrls={artifactUrls}
        />
      )}
    </FixtureSection>
  );
}

type GoodsSectionProps = { title: string; order: Order; reached?: readonly string[] };

/**
 * Keeps two references to the order: `store.order` is what the service has saved, and the state is
 * what the editor is given. They meet again in `onSaved`.
 */
function GoodsSection({ title, order: given, reached = [] }: GoodsSectionProps) {
  const [order, setOrder] = useState(given);
  // A mutable holder that the service handler closes over. Each save builds on the one before, so
  // the entity tag runs from 1 to 2 to 3.
  const [store] = useState(() => ({ order: given }));
  const [client] = useState(() =>
    createClient(
      OrderService,
      createRouterTransport(({ service }) => {
        service(OrderService, {
          updateOrderGoodsAllocations({ allocations }) {
            // Stored before the response is returned, so `onSaved` already finds the new order
            // here.
            store.order = withAllocations(store.order, allocations);
            return { order: store.order };
          },
        });
      }),
    ),
  );
  return (
    <FixtureSection title={title} side="Güter pro Stopp">
      <GoodsAllocationsEditor
        order={order}
        editable
        reachedWaypointIds={new Set(reached)}
        client={client}
        onSaved={() => setOrder(store.order)}
      />
    </FixtureSection>
  );
}

type ReviewDraft = ComponentProps<typeof ReviewGoodsAllocations>["draft"];

/**
 * Quantities are given in whole units and also kept in thousandths: 24 becomes "24" and 24000n.
 * `BigInt` throws on a fraction, so the product with 1000 has to be an integer. The description
 * doubles as item id and must therefore be unique within a draft.
 */
const line = (description: string, quantity: number, unit: string, unitCode: string) => ({
  itemId: description,
  description,
  quantity: String(quantity),
  unit,
  unitCode,
  quantityMilli: BigInt(quantity * 1000),
  marksOrBarcode: "",
  grossWeightKg: "",
  sizePreset: ItemSizePreset.UNSPECIFIED,
  stackingPolicy: StackingPolicy.UNSPECIFIED,
  orientationPolicy: OrientationPolicy.UNSPECIFIED,
  fragile: false,
});

/**
 * The four stops follow the order of `FIXTURE_ADDRESSES`. Only the middle two get an activity,
 * index 1 loading and index 2 unloading; for the others the spread of `false` adds nothing.
 */
const REVIEW_DRAFT = {
  stops: (["pickup", "stop", "stop", "dropoff"] as const).map((type, index) => ({
    id: `stop-${index}`,
    type,
    address: FIXTURE_ADDRESSES[index] ?? "",
    ...(type === "stop" && { activity: index === 1 ? ("load" as const) : ("unload" as const) }),
  })),
  shipmentDetails: {
    referenceNumber: "",
    cargoDescription: "",
    packageCount: "",
    grossWeightKg: "",
    volumeM3: "",
    handlingInstructions: "",
    lines: [line("Office chairs, boxed", 24, "piece", "C62"), line("Desk frames", 2, "pallet", "XPX")],
  },
} satisfies ReviewDraft;

/**
 * Each change is laid over the constant draft instead of the previous state. When
 * `goodsAllocations` is undefined, the key is left out and the draft is back to how it began.
 */
function ReviewSection() {
  const [draft, setDraft] = useState<ReviewDraft>(REVIEW_DRAFT);
  return (
    <FixtureSection title="New internal order, review step">
      <ReviewGoodsAllocations
        draft={draft}
        onChange={({ goodsAllocations }) =>
          setDraft({ ...REVIEW_DRAFT, ...(goodsAllocations && { goodsAllocations }) })
        }
        showsIssues={false}
        disabled={false}
      />
    </FixtureSection>
  );
}
