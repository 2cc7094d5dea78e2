/*
 * Holds the sections that make up the body of a person's details: his company, his position, the
 * orders he works on, and what he has ordered as a customer. Each one wraps its content in the
 * same titled section, which ties the heading to the region for screen readers. The sections fetch
 * nothing themselves; they turn the values they are given into text, colours and buttons, and
 * report clicks through callbacks. Position and customer orders share one hook that words how long
 * ago something happened.
 */
import { ChevronRight, PackageCheck } from "lucide-react";
import { type ReactNode, useId } from "react";
import { locationFreshness } from "#app/fleet/driver-presence";
import type { FleetDriver } from "#app/fleet/drivers";
import { orderStatusKeyOfEnum } from "#app/orders";
import { OrgAvatar, orderRouteStops, RouteVisualization } from "#app/orders/route";
import { formatMoney, platformNow } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";
import { SECTION_HEADING_CLASS } from "#ui/tables";
import type { CustomerOrderSummary } from "../rules/person-detail";
import { relativeTimeSince } from "../rules/relative-time";

/**
 * Returns a function, so that a component can call the hook once at its top and word a time later,
 * even behind a condition. The clock is read at each call; no timer runs here, so the text moves
 * on with the next render.
 */
function useRelativeTime(): (time: string) => string {
  const t = useTranslations("personDetail.relativeTime");
  return (time) => {
    const { key, count } = relativeTimeSince(time, platformNow());
    // The text for "just now" has no number in it, so the count is passed to the other keys alone.
    return key === "justNow" ? t(key) : t(key, { count });
  };
}

function PersonSection({ title, children }: { title: string; children: ReactNode }) {
  // A generated id keeps the headings apart when several sections stand on one page.
  const id = useId();
  return (
    <section aria-labelledby={id} className="flex flex-col gap-3 border-trovela-creme border-b px-6 py-5 text-sm">
      <h3 id={id} className={SECTION_HEADING_CLASS}>
        {title}
      </h3>
      {children}
    </section>
  );
}

/**
 * With onOpen the card becomes a button with an arrow, without it plain text. The openLabel is
 * used by the button alone, where it replaces the company's name as what screen readers read out.
 */
export type PersonFleet = {
  title: string;
  name: string;
  logoUrl?: string | null;
  onOpen?: () => void;
  openLabel?: string;
};

/** The company that a person drives for. */
export function PersonFleetCard({ title, name, logoUrl, onOpen, openLabel }: PersonFleet) {
  // Shared by the button and the plain variant, so both show the same logo and name.
  const company = (
    <>
      <OrgAvatar name={name} logoUrl={logoUrl ?? undefined} />
      <span className="min-w-0 flex-1 truncate text-start font-medium">{name}</span>
    </>
  );
  return (
    <PersonSection title={title}>
      {onOpen ? (
        <button
          type="button"
          aria-label={openLabel}
          onClick={onOpen}
          className="flex items-center gap-3 rounded-lg outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
        >
          {company}
          <ChevronRight aria-hidden="true" className="size-4 text-trovela-grey" />
        </button>
      ) : (
        <div className="flex items-center gap-3">{company}</div>
      )}
    </PersonSection>
  );
}

type PersonLocationProps = Pick<FleetDriver, "lastSeenAt" | "location">;

/** Whether a driver's position is known, and since when nothing was heard of him. */
export function PersonLocation({ lastSeenAt, location }: PersonLocationProps) {
  const t = useTranslations("personDetail.sections.location");
  const ago = useRelativeTime();
  // Without a position the driver counts as expired, however recently he was heard of. If location
  // is null and lastSeenAt is two minutes old, the dot is grey and the text says "empty", yet the
  // line below still tells the two minutes.
  const freshness = location ? locationFreshness(lastSeenAt, platformNow()) : "expired";
  // Maps the freshness to a translation key and a colour; "expired" reads its text from the key
  // "empty". The cast keeps the keys as literals, since TypeScript would widen them to string,
  // which is too loose for a typed key.
  const { key, dot } = {
    live: { key: "live", dot: "bg-green-progress" },
    stale: { key: "stale", dot: "bg-amber-progress" },
    expired: { key: "empty", dot: "bg-trovela-grey-muted" },
  }[freshness] as { key: "live" | "stale" | "empty"; dot: string };
  return (
    <PersonSection title={t("title")}>
      <div>
        <p className="flex items-center gap-2 font-medium">
          <span aria-hidden="true" className={cn("size-2 shrink-0 rounded-full", dot)} />
          {t(key)}
        </p>
        <p className="ps-4 text-trovela-grey">
          {lastSeenAt ? t("lastSeen", { time: ago(lastSeenAt) }) : t("lastSeenUnknown")}
        </p>
      </div>
    </PersonSection>
  );
}

type PersonOrdersProps = {
  orders: readonly Order[];
  vehicleName: (vehicleTypeId: string) => string;
  onOpen: (orderId: string) => void;
};

/**
 * The tones are kept as literals so that they fit the variants of the badge.
 */
const ORDER_TONES = { pending: "warning", accepted: "info", inProgress: "info" } as const;

/** What a driver works on. */
export function PersonOrders({ orders, vehicleName, onOpen }: PersonOrdersProps) {
  const t = useTranslations("personDetail.sections.orders");
  return (
    <PersonSection title={t("title")}>
      {orders.length === 0 && (
        <p className="flex items-center gap-2 text-trovela-grey">
          <PackageCheck aria-hidden="true" className="size-4" />
          {t("empty")}
        </p>
      )}
      {orders.map((order) => {
        // The badge knows three words. Pending and accepted keep their own, and whatever else the
        // status is, an unrecognized one included, reads as in progress. The list does not filter,
        // so which orders count as current work is decided by whoever passes them in.
        const known = orderStatusKeyOfEnum(order.status);
        const status = known === "pending" || known === "accepted" ? known : "inProgress";
        return (
          <button
            key={order.id}
            type="button"
            onClick={() => onOpen(order.id)}
            className="flex flex-col gap-3 rounded-xl border border-trovela-creme p-3 text-start outline-none transition-colors hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue"
          >
            <span className="flex items-center justify-between gap-2">
              <Badge variant={ORDER_TONES[status]}>{t(`status.${status}`)}</Badge>
              <span className="truncate text-trovela-grey text-xs">{vehicleName(order.vehicleTypeId)}</span>
            </span>
            <RouteVisualization stops={orderRouteStops(order)} />
          </button>
        );
      })}
    </PersonSection>
  );
}

/** What a customer has ordered from the fleet so far. */
export function PersonCustomerOrders({ orders }: { orders: CustomerOrderSummary }) {
  const t = useTranslations("personDetail.sections.customerOrders");
  const locale = useLocale();
  const ago = useRelativeTime();
  const { totalCount, completedCount, completedRevenueCents: amountCents, currency, lastOrderAt } = orders;
  // This return has to stay below the hooks above, because React needs them called in the same
  // order on each render. It also spares a customer without orders a row of zeros.
  if (totalCount === 0) {
    return (
      <PersonSection title={t("title")}>
        <p className="text-trovela-grey">{t("empty")}</p>
      </PersonSection>
    );
  }
  // Worded for the reader's locale before the markup: 1234 orders read as 1,234 in English and
  // 1.234 in German. The keys double as translation keys in the grid below.
  const tiles = {
    total: totalCount.toLocaleString(locale),
    completed: completedCount.toLocaleString(locale),
    revenue: formatMoney(amountCents, currency, locale),
  };
  // The markup names the term before its value, as a description list requires, and
  // flex-col-reverse puts the value on top for the eye.
  return (
    <PersonSection title={t("title")}>
      <dl className="grid grid-cols-3 gap-2">
        {(["total", "completed", "revenue"] as const).map((key) => (
          <div key={key} className="flex flex-col-reverse rounded-lg bg-trovela-surface p-3">
            <dt className="text-trovela-grey text-xs">{t(key)}</dt>
            <dd className="font-semibold text-base tabular-nums">{tiles[key]}</dd>
          </div>
        ))}
      </dl>
      {lastOrderAt && <p className="text-trovela-grey">{t("lastOrder", { time: ago(lastOrderAt) })}</p>}
    </PersonSection>
  );
}
