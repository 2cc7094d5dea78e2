/*
 * Draws the start screen of an empty chat: a greeting, a grid of starter cards and the recent
 * threads. `starterCards` turns the work counts into an ordered list of keys, and each key then
 * picks an icon from `ICONS` and the translations under `home.cards`. A click on a card passes its
 * translated prompt to `onStart`, and a click on a thread passes its id to `onOpenThread`. The
 * component keeps no state of its own, so the caller decides what is loading and what a click
 * leads to.
 */
import { ChevronRight, FilePlus2, type LucideIcon, Siren, Store, UserRoundX } from "lucide-react";
import { useNow } from "#app/runtime";
import type { AgentThreadSummary } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { cn, Skeleton, Spinner } from "#ui/foundation";
import type { AgentWorkCounts } from "../surfaces/use-agent-work-counts";
import { useAgentThreadAge } from "../threads/use-agent-thread-age";

/** The work that waits, as far as the place that shows the agent knows it. */
const ICONS = { unassigned: UserRoundX, urgent: Siren, available: Store, create: FilePlus2 } as const satisfies Record<
  string,
  LucideIcon
>;

/**
 * Derived from `ICONS`, so a new card needs an icon there first, then its title, action and prompt
 * translations, and a line in `starterCards`.
 */
type CardKey = keyof typeof ICONS;

/** What can be begun with: work that waits first. Quiet cards make room, all but the marketplace, where new work is. */
export function starterCards(counts: AgentWorkCounts, canCreateOrder: boolean): { key: CardKey; count: number }[] {
  // Missing `unassigned` and `urgent` counts become 0 and hide their cards. `available` gets no
  // default, because undefined (no card) and 0 (a card with other wording) mean different things
  // below.
  const { unassigned = 0, urgent = 0, available } = counts;
  // The order of these lines is the order on screen. With urgent 2, unassigned 0, available 0 and
  // the right to create orders, the result is urgent with 2, available with 0 and create with 0.
  // The create card has no count, and its 0 only fills the shared shape.
  return [
    ...(urgent > 0 ? [{ key: "urgent" as const, count: urgent }] : []),
    ...(unassigned > 0 ? [{ key: "unassigned" as const, count: unassigned }] : []),
    ...(available === undefined ? [] : [{ key: "available" as const, count: available }]),
    ...(canCreateOrder ? [{ key: "create" as const, count: 0 }] : []),
  ];
}

type AgentHomeProps = {
  variant: "panel" | "page";
  /**
   * Undefined or empty gives the general title instead of the greeting by name.
   */
  firstName?: string | undefined;
  canCreateOrder: boolean;
  counts: AgentWorkCounts;
  /**
   * While true, two placeholder tiles stand in for the cards and `counts` is not looked at.
   */
  countsLoading: boolean;
  /**
   * Drawn in the order given and at full length, so the caller sorts and cuts it. An empty list
   * drops the whole section with its heading.
   */
  recentThreads: readonly AgentThreadSummary[];
  /**
   * Any id here disables all the thread buttons, so a second thread cannot be chosen meanwhile.
   * The spinner replaces the age only in the row with this id.
   */
  loadingThreadId: string | null;
  onOpenThread: (threadId: string) => void;
  onStart: (prompt: string) => void;
};

/** A new chat: what could be asked, and where one left off. */
export function AgentHome(props: AgentHomeProps) {
  const { variant, firstName, canCreateOrder, counts, countsLoading, recentThreads, loadingThreadId } = props;
  const t = useTranslations("fleetDispatch.aiAgent");
  const ageOf = useAgentThreadAge(useNow());
  return (
    <div className={cn("flex flex-col gap-6", variant === "page" && "pt-[12vh]")}>
      <h2 className="text-balance font-semibold text-lg leading-snug">
        {firstName ? t("home.greeting", { name: firstName }) : t("emptyTitle")}
      </h2>
      <div className={cn("grid gap-2", variant === "page" && "sm:grid-cols-2")}>
        {countsLoading
          ? [1, 2].map((tile) => <Skeleton key={tile} className="h-16 rounded-xl" />)
          : starterCards(counts, canCreateOrder).map(({ key, count }) => {
              const Icon = ICONS[key];
              // Only the marketplace card can come with a count of 0 and still need an action of
              // its own: 0 reads `home.cards.available.actionNone`, while 3 reads
              // `home.cards.available.action`.
              const action = key === "available" && count === 0 ? "available.actionNone" : (`${key}.action` as const);
              return (
                <button
                  key={key}
                  type="button"
                  onClick={() => props.onStart(t(`home.cards.${key}.prompt`))}
                  className={cn(
                    "flex items-center gap-3 rounded-xl border border-trovela-creme-dark bg-white p-3 text-start outline-none",
                    "transition-colors hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue",
                  )}
                >
                  <Icon aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
                  <span className="min-w-0">
                    <span className="block font-medium text-sm">{t(`home.cards.${key}.title`, { count })}</span>
                    <span className="block text-sm text-trovela-grey">{t(`home.cards.${action}`, { count })}</span>
                  </span>
                  <ChevronRight aria-hidden="true" className="ms-auto size-4 shrink-0 text-trovela-grey-muted" />
                </button>
              );
            })}
      </div>
      {recentThreads.length > 0 && (
        <section className="flex flex-col gap-1">
          <h3 className="font-medium text-sm text-trovela-grey">{t("home.recent")}</h3>
          <ul>
            {recentThreads.map(({ id, title, updatedAt }) => (
              <li key={id}>
                <button
                  type="button"
                  aria-label={t("recent.openThread", { title })}
                  disabled={loadingThreadId !== null}
                  onClick={() => props.onOpenThread(id)}
                  className={cn(
                    "-mx-2 flex w-[calc(100%+1rem)] items-center gap-3 rounded-md px-2 py-2 text-sm outline-none",
                    "hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-60",
                  )}
                >
                  <span className="min-w-0 flex-1 truncate text-start">{title}</span>
                  {loadingThreadId === id ? (
                    <Spinner className="size-4" />
                  ) : (
                    <span className="shrink-0 text-trovela-grey text-xs">{ageOf(updatedAt)}</span>
                  )}
                </button>
              </li>
            ))}
          </ul>
        </section>
      )}
    </div>
  );
}
