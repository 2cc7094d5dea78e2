/*
 * Renders the items of the getting-started guide, either as the current step with its description
 * and a button, or as a compact row. Both forms share the same mark and text, so the state of an
 * item looks alike in each. The marketplace item is special: when platform orders are handed in,
 * it shows their count or calls back instead of following its link.
 */
import { Check, ChevronRight, Clock, Lock } from "lucide-react";
import { DashboardLink, useDashboardLocation } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn } from "#ui/foundation";
import type { GettingStartedItem } from "../rules/getting-started-items";

/** The marketplace as the guide offers it. */
export type PlatformOrders = { count: number; onShow: () => void };

type ItemProps = { item: GettingStartedItem };
/**
 * Without platformOrders the marketplace item behaves like any other and follows its href.
 * onNavigate runs on the links alone, not on the marketplace button, which calls onShow.
 */
type ActionProps = ItemProps & { platformOrders?: PlatformOrders | undefined; onNavigate?: () => void };

/**
 * Being done is not enough: an item that is not checkable gets neither tick nor strike-through.
 */
const isTicked = ({ state, checkable }: GettingStartedItem) => state === "done" && checkable;

/** How an item stands: done, locked, waiting for somebody, or open. */
export function GettingStartedItemMark({ item }: ItemProps) {
  const icon = "size-5 shrink-0 rounded-full";
  if (isTicked(item)) {
    return (
      <span aria-hidden="true" className={cn(icon, "flex items-center justify-center bg-trovela-navy text-white")}>
        <Check className="size-3.5" />
      </span>
    );
  }
  // The order decides: a locked item shows the lock even if its hint is "in_review". What reaches
  // the end gets an empty ring, also a done item that is not checkable.
  if (item.state === "locked") return <Lock aria-hidden="true" className="size-5 shrink-0 p-0.5 text-trovela-grey" />;
  if (item.hint === "in_review") return <Clock aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />;
  return <span aria-hidden="true" className={cn(icon, "border-2 border-trovela-creme-dark")} />;
}

/**
 * The marks are hidden from screen readers, so a ticked item says "done" here in text that only
 * they get. The hint about missing vehicle types is the one that takes values, and falls back to
 * an empty list of names.
 */
export function GettingStartedItemText({ item, showDescription = false }: ItemProps & { showDescription?: boolean }) {
  const t = useTranslations("fleetGettingStarted");
  const tOwn = useTranslations("fleetSetup.guide");
  const { id, hint, hintValues } = item;
  return (
    <span className="flex min-w-0 flex-1 flex-col gap-0.5 text-start text-sm">
      <span className={cn("font-medium", isTicked(item) && "text-trovela-grey line-through")}>
        {t(`items.${id}.title`)}
        {isTicked(item) && <span className="sr-only"> ({tOwn("done")})</span>}
      </span>
      {hint && (
        <span className="text-trovela-grey text-xs">
          {hint === "missing_vehicle_types" ? t(`hints.${hint}`, hintValues ?? { types: "" }) : t(`hints.${hint}`)}
        </span>
      )}
      {showDescription && <span className="text-trovela-grey">{t(`items.${id}.description`)}</span>}
    </span>
  );
}

/** What is to be done next, with the way there. */
export function GettingStartedCurrentItem({ item, platformOrders, onNavigate }: ActionProps) {
  const t = useTranslations("fleetGettingStarted.items");
  const { locale } = useDashboardLocation();
  // Stays undefined for other items, so the two marketplace branches below cannot catch them.
  const offersOrders = item.id === "browse_marketplace" ? platformOrders : undefined;

  function action() {
    // Zero orders must be told apart from no platformOrders: zero gives a sentence without a
    // button, while undefined goes on to the link.
    if (offersOrders?.count === 0) return <p className="text-sm text-trovela-grey">{t("browse_marketplace.none")}</p>;
    if (offersOrders) {
      return (
        <Button size="chat" onClick={offersOrders.onShow}>
          {t("browse_marketplace.ctaCount", { count: offersOrders.count })}
        </Button>
      );
    }
    // An item without a target still shows its title and description, just no button.
    if (!item.href) return null;
    return (
      <DashboardLink
        href={`/${locale}${item.href}`}
        onClick={onNavigate}
        className={cn(buttonVariants({ size: "chat" }), "w-fit")}
      >
        {t(`${item.id}.cta`)}
      </DashboardLink>
    );
  }

  return (
    <li aria-current="step" className="flex gap-3 rounded-xl bg-trovela-surface p-3">
      <GettingStartedItemMark item={item} />
      <div className="flex min-w-0 flex-1 flex-col items-start gap-3">
        <GettingStartedItemText item={item} showDescription />
        {action()}
      </div>
    </li>
  );
}

/** Another item. The whole row leads there. */
export function GettingStartedItemRow({ item, platformOrders, onNavigate }: ActionProps) {
  const { locale } = useDashboardLocation();
  const row = "flex w-full items-center gap-3 rounded-xl px-3 py-2";
  const active =
    "group cursor-pointer outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-ring";
  // The arrow appears on hover, and just in rows that lead somewhere. Its group-hover class
  // depends on the "group" class in the active styles.
  const content = (isLink: boolean) => (
    <>
      <GettingStartedItemMark item={item} />
      <GettingStartedItemText item={item} />
      {isLink && (
        <ChevronRight
          aria-hidden="true"
          className="size-4 shrink-0 text-trovela-grey opacity-0 group-hover:opacity-100"
        />
      )}
    </>
  );
  if (item.id === "browse_marketplace" && platformOrders) {
    // With no orders to show, the row stays plain text, so nobody clicks into an empty list.
    if (platformOrders.count === 0) return <li className={row}>{content(false)}</li>;
    return (
      <li>
        <button type="button" onClick={platformOrders.onShow} className={cn(row, active)}>
          {content(true)}
        </button>
      </li>
    );
  }
  if (!item.href) return <li className={row}>{content(false)}</li>;
  return (
    <li>
      <DashboardLink href={`/${locale}${item.href}`} onClick={onNavigate} className={cn(row, active)}>
        {content(true)}
      </DashboardLink>
    </li>
  );
}
