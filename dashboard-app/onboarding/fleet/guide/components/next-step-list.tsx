/*
 * Lists the open next steps of a fleet under the headings of their groups, at first just a few of
 * them. A step opens a card inside the guide if it has one and otherwise links to its page; beside
 * it sits a button to dismiss it. The list reports these choices through callbacks and removes
 * nothing itself: a dismissed step disappears once the caller passes items without it.
 */
import { ChevronRight, Lock, X } from "lucide-react";
import { useState } from "react";
import { DashboardLink, useDashboardLocation } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import { NEXT_STEP_GROUPS, type NextStepItem } from "../rules/next-steps";

/** How many steps show before somebody asks for all of them. */
const SHOWN_STEPS = 3;

type NextStepListProps = {
  /** Those that are still open. */
  items: readonly NextStepItem[];
  /**
   * Called for steps that have a card; the others navigate by link and call onNavigate.
   */
  onOpenCard: (item: NextStepItem) => void;
  onNavigate: (item: NextStepItem) => void;
  onDismiss: (item: NextStepItem) => void;
};

/** What a fleet can do next, by subject. */
export function NextStepList({ items, onOpenCard, onNavigate, onDismiss }: NextStepListProps) {
  const t = useTranslations("fleetSetup.guide");
  const tSteps = useTranslations("fleetGettingStarted.next.steps");
  const { locale } = useDashboardLocation();
  // There is no way back to the short list while this component stays mounted.
  const [showsAll, setShowsAll] = useState(false);
  // Sorts by the order of the groups and keeps the given order within each. Cutting before this
  // would show the wrong steps, since items may come mixed.
  const inOrder = NEXT_STEP_GROUPS.flatMap((group) => items.filter((item) => item.group === group));
  // The limit counts across groups, not per group: with two steps in the first group and four in
  // the second, two and one are shown.
  const shown = showsAll ? inOrder : inOrder.slice(0, SHOWN_STEPS);
  const row =
    "flex min-w-0 flex-1 cursor-pointer items-center gap-2 rounded-lg px-3 py-2 text-start text-sm outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-ring";

  return (
    <div className="flex flex-col gap-3">
      {NEXT_STEP_GROUPS.map((group) => {
        const own = shown.filter((item) => item.group === group);
        // A group whose steps are done, dismissed or beyond the limit gets no heading.
        if (own.length === 0) return null;
        return (
          <section key={group} aria-label={t(`groups.${group}`)}>
            <h3 className="px-3 pb-1 font-semibold text-caps text-trovela-grey uppercase">{t(`groups.${group}`)}</h3>
            <ul ref={nextFocusRef}>
              {own.map((item) => {
                // Also goes into the label of the dismiss button, which would otherwise sound the
                // same in each row.
                const title = tSteps(`${item.id}.title`);
                // A locked step changes its icon but stays clickable, so its card or page can
                // still be reached.
                const content = (
                  <>
                    <span className="min-w-0 flex-1">{title}</span>
                    {item.state === "locked" ? (
                      <Lock aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
                    ) : (
                      <ChevronRight aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
                    )}
                  </>
                );
                // The dismiss button is a sibling of the row's button or link, not inside it:
                // interactive elements must not be nested, and a click on it would otherwise open
                // the step as well.
                return (
                  <li key={item.id} className="flex items-center">
                    {item.card ? (
                      <button type="button" className={row} onClick={() => onOpenCard(item)}>
                        {content}
                      </button>
                    ) : (
                      <DashboardLink href={`/${locale}${item.href}`} className={row} onClick={() => onNavigate(item)}>
                        {content}
                      </DashboardLink>
                    )}
                    <button
                      type="button"
                      aria-label={`${t("dismissStep")}: ${title}`}
                      title={t("dismissStep")}
                      onClick={() => onDismiss(item)}
                      className={cn(
                        "flex size-8 shrink-0 cursor-pointer items-center justify-center rounded-lg text-trovela-grey outline-none",
                        "hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-ring",
                      )}
                    >
                      <X aria-hidden="true" className="size-4" />
                    </button>
                  </li>
                );
              })}
            </ul>
          </section>
        );
      })}
      {!showsAll && inOrder.length > SHOWN_STEPS && (
        <Button variant="link" size="chat" className="self-start" onClick={() => setShowsAll(true)}>
          {t("showAll", { count: inOrder.length })}
        </Button>
      )}
    </div>
  );
}
