/*
 * Draws the guide's button in the header and the panel it opens, from the one guide object that
 * useFleetGuide returns. The outer component decides whether there is anything to show and hands
 * the open later steps to GuidePanel, which holds the open state, the chosen card and the focus.
 * Choosing a step swaps the list for its card, and finishing or dismissing a step goes through
 * mark, which reports a failed save as a toast. A module variable carries the closed state from
 * one mount of the panel to the next.
 */
import { ChevronUp, ListChecks, X } from "lucide-react";
import { useRef, useState } from "react";
import { useAvailableOrderCount } from "#app/marketplace/orders";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { HeaderExtra } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { toast } from "#ui/toast";
import { FleetNextStepCard } from "./components/fleet-next-step-card";
import {
  GettingStartedCurrentItem,
  GettingStartedItemRow,
  type PlatformOrders,
} from "./components/getting-started-item";
import { NextStepList } from "./components/next-step-list";
import { type FleetGuide, useFleetGuide } from "./data/use-fleet-guide";
import type { NextStepItem } from "./rules/next-steps";

/** Leads a new fleet through its first steps, and later offers what else there is. */
export function FleetGettingStartedPanel() {
  // Goes from false to true at the first opening and is not set back while this component stays
  // mounted, so closing the panel does not change what useFleetGuide is called with.
  const [isOpened, setOpened] = useState(false);
  const guide = useFleetGuide(isOpened);
  // Done and dismissed steps drop out here. Locked ones stay, so a fleet whose remaining steps are
  // all locked still gets the panel.
  const openSteps = guide.nextSteps.filter(({ state }) => state === "todo" || state === "locked");
  if (!guide.isShown || (!guide.isActive && openSteps.length === 0)) return null;
  // The first steps show by themselves; what comes after waits to be asked for.
  return (
    <GuidePanel key={String(guide.isActive)} guide={guide} openSteps={openSteps} onOpened={() => setOpened(true)} />
  );
}

/** Put away on one page, the first steps do not open again on the next. */
let isPutAway = false;

type GuidePanelProps = { guide: FleetGuide; openSteps: readonly NextStepItem[]; onOpened: () => void };

/**
 * The parent keys this by isActive, so a change from first steps to later steps mounts it anew.
 * Without that key the initial value of isOpen would not be worked out again and an open card
 * would outlive the change.
 */
function GuidePanel({ guide, openSteps, onOpened }: GuidePanelProps) {
  const t = useTranslations("fleetSetup.guide");
  const { isActive, items } = guide;
  const [isOpen, setOpen] = useState(isActive && !isPutAway);
  // Holds the item as it was when chosen, not its id, so the open card keeps that copy even if the
  // guide's list is rebuilt meanwhile. Undefined means the list is shown.
  const [card, setCard] = useState<NextStepItem>();
  const entry = useRef<HTMLButtonElement>(null);
  const panel = useRef<HTMLElement>(null);
  const platformOrders = usePlatformOrders(guide);
  const title = t(isActive ? "title" : "nextSteps");
  const doneCount = items.filter(({ state }) => state === "done").length;

  // The catch turns a failed save into a toast, so callers can let the promise go without handling
  // it.
  const mark = (item: NextStepItem, as: "done" | "dismissed") =>
    guide.markStep(item.id, as).catch(() => toast.error(t("saveFailed")));

  // What had the focus makes room for what the next frame shows.
  const focusPanel = () => requestAnimationFrame(() => panel.current?.focus());

  // isOpen is the value of the current render throughout, since setOpen does not change it within
  // this call. Each test below therefore asks what the panel was before the click.
  function toggle(): void {
    setOpen(!isOpen);
    if (!isOpen) onOpened();
    // Closing stores true and opening stores false. The variable belongs to the module, so it
    // lasts across mounts and is lost on a full page load.
    isPutAway = isOpen;
    // On closing, the focus moves to the header button, because the panel that held it is about to
    // leave the page. On opening, the panel is not rendered yet, hence the wait for a frame.
    if (isOpen) entry.current?.focus();
    else focusPanel();
  }

  // Called without an item it clears the card and returns to the list. Both ways replace the
  // element that was clicked, so the focus goes to the panel itself.
  function show(chosen?: NextStepItem): void {
    setCard(chosen);
    focusPanel();
  }

  return (
    <>
      <HeaderExtra ref={entry} label={title} aria-expanded={isOpen} onClick={toggle}>
        <ListChecks aria-hidden="true" className="size-4.5" />
      </HeaderExtra>
      {isOpen && (
        <aside
          ref={panel}
          tabIndex={-1}
          aria-label={title}
          onKeyDown={({ key, defaultPrevented }) => {
            // An Escape that something inside has already handled is left alone. Otherwise it goes
            // back one level at a time: the first press leaves the card, the next closes the
            // panel.
            if (key !== "Escape" || defaultPrevented) return;
            if (card) show();
            else toggle();
          }}
          className={cn(
            "thin-scrollbar fixed end-4 z-20 flex max-h-[calc(100dvh-var(--dashboard-header-height)-2rem)] w-[min(24rem,calc(100vw-2rem))]",
            "flex-col gap-4 overflow-y-auto rounded-2xl bg-white p-4 shadow-float outline-none",
            // The first steps stand beside the map's buttons; what is asked for opens below its button.
            isActive ? "bottom-4 lg:end-16" : "top-[calc(var(--dashboard-header-height)+0.5rem)]",
          )}
        >
          {card ? (
            <FleetNextStepCard
              step={card}
              organizationId={guide.organizationId}
              podDestinationCount={guide.podDestinationCount}
              onBack={() => show()}
              onDone={() => {
                // The list returns at once, without waiting for the save. onOpenAll below marks
                // the step too but leaves the card open.
                show();
                mark(card, "done");
              }}
              onOpenAll={() => mark(card, "done")}
              onNavigate={() => show()}
            />
          ) : (
            <>
              <header className="flex items-center gap-1 ps-3">
                <div className="min-w-0 flex-1">
                  <h2 className="font-semibold text-lg">{title}</h2>
                  {isActive && (
                    <p className="text-trovela-grey text-xs">
                      {t("progress", { done: doneCount, total: items.length })}
                    </p>
                  )}
                </div>
                <Button variant="ghost" size="icon" className="size-9" aria-label={t("collapse")} onClick={toggle}>
                  <ChevronUp aria-hidden="true" />
                </Button>
                {isActive && (
                  <Button
                    variant="ghost"
                    size="icon"
                    className="size-9"
                    aria-label={t("dismiss")}
                    title={t("dismiss")}
                    onClick={() => guide.dismiss().catch(() => toast.error(t("saveFailed")))}
                  >
                    <X aria-hidden="true" />
                  </Button>
                )}
              </header>
              {isActive && (
                <ol className="flex flex-col gap-1">
                  {items.map((item) => {
                    const Item = item.isNext ? GettingStartedCurrentItem : GettingStartedItemRow;
                    return <Item key={item.id} item={item} platformOrders={platformOrders} />;
                  })}
                </ol>
              )}
              {openSteps.length > 0 && (
                <div className="flex flex-col gap-3">
                  {isActive && (
                    <h2 className="border-trovela-creme border-t px-3 pt-4 font-semibold text-sm">{t("later")}</h2>
                  )}
                  <NextStepList
                    items={openSteps}
                    onOpenCard={show}
                    onNavigate={(item) => item.doneOnOpen && mark(item, "done")}
                    onDismiss={(item) => mark(item, "dismissed")}
                  />
                </div>
              )}
            </>
          )}
        </aside>
      )}
    </>
  );
}

/** How many orders wait on the marketplace, for fleets that may take them. */
function usePlatformOrders({ isActive, organizationId, items }: FleetGuide): PlatformOrders | undefined {
  // Hooks have to run in each render, so the count is asked for unconditionally and isOffered
  // decides the argument and whether the answer is used. A count of 0 is still returned; undefined
  // stands for not offered or not known yet.
  const { locale } = useDashboardLocation();
  const router = useDashboardRouter();
  const isOffered = isActive && items.some(({ id, state }) => id === "browse_marketplace" && state === "todo");
  const { data: count } = useAvailableOrderCount(isOffered ? organizationId : "");
  if (!isOffered || count === undefined) return undefined;
  return { count, onShow: () => router.push(`/${locale}/fleet/platform`) };
}
