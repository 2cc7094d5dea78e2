/*
 * Draws the steps of an access application as a list of buttons, in full or folded under a
 * progress bar. The caller owns the pages, the current view and the rules for opening and locking;
 * a press only reports the wanted view through `onSelect`. `toneOf` reduces each page to one tone,
 * which picks the look of its marker. The compact rail wraps the full one and keeps just one state
 * of its own, whether it is unfolded.
 */
import { Check, ChevronDown } from "lucide-react";
import { useState } from "react";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { usePlatformAccessPageTitle } from "../data/use-access-texts";
import type { PlatformAccessLock } from "../data/use-platform-access-rights";
import { type PlatformAccessPage, type PlatformAccessView, platformAccessProgress } from "../rules/access-pages";

type MarkerTone = "done" | "attention" | "current" | "todo" | "optional";

const MARKERS: Record<MarkerTone, string> = {
  done: "border-green-text bg-green-text text-white",
  attention: "border-amber-text bg-amber-text text-white",
  current: "border-trovela-navy",
  todo: "border-trovela-grey-muted",
  optional: "border-trovela-grey-muted border-dashed",
};

export function PlatformAccessStepMarker({ tone, className }: { tone: MarkerTone; className?: string }) {
  return (
    <span
      aria-hidden="true"
      className={cn(
        "flex size-5 shrink-0 items-center justify-center rounded-full border-2 font-bold text-xs leading-none",
        MARKERS[tone],
        className,
      )}
    >
      {tone === "done" && <Check className="size-3" />}
      {tone === "attention" && "!"}
      {tone === "current" && <span className="size-2 rounded-full bg-trovela-navy" />}
    </span>
  );
}

function toneOf({ status, done, required }: PlatformAccessPage, isCurrent: boolean): MarkerTone {
  if (status === "action_required") return "attention";
  if (isCurrent) return "current";
  if (!required && status === "missing") return "optional";
  return done ? "done" : "todo";
}

export function PlatformAccessProgress({ pages }: { pages: readonly PlatformAccessPage[] }) {
  const t = useTranslations("fleetMarketplaceReadiness.panel");
  const { done, total, percent } = platformAccessProgress(pages);
  // Built from spans because the compact rail puts it inside a button, where block elements such
  // as `div` are not valid. The bar is hidden from screen readers, as the text above it gives the
  // same progress.
  return (
    <span className="flex flex-col gap-2 text-sm">
      <span className="text-trovela-grey">{t("progress", { done, total })}</span>
      <span aria-hidden="true" className="h-1.5 overflow-hidden rounded-full bg-trovela-creme-dark">
        <span className="block h-full rounded-full bg-trovela-navy" style={{ width: `${percent}%` }} />
      </span>
    </span>
  );
}

export type PlatformAccessStepRailProps = {
  pages: readonly PlatformAccessPage[];
  view: PlatformAccessView;
  canOpen: (page: PlatformAccessPage) => boolean;
  /**
   * Null means that no lock applies. A lock changes both the note under the title and whether the
   * button can be pressed.
   */
  lockedBy: (page: PlatformAccessPage) => PlatformAccessLock | null;
  onSelect: (view: PlatformAccessView) => void;
};

/**
 * The highlight hangs on `aria-current="step"`, so a button that stops setting the attribute also
 * loses its background.
 */
const ENTRY = [
  "flex w-full items-start gap-3 rounded-lg px-3 py-2 text-start text-sm outline-none",
  "hover:bg-white focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:pointer-events-none disabled:opacity-50",
  "aria-[current=step]:bg-white aria-[current=step]:font-medium",
];

/** The steps of a fleet's application, grouped, with how far each is. */
export function PlatformAccessStepRail({ pages, view, canOpen, lockedBy, onSelect }: PlatformAccessStepRailProps) {
  const t = useTranslations("fleetPlatformAccess");
  const titleOf = usePlatformAccessPageTitle();
  // Both views belong to the last entry, which is marked as current for either, though pressing it
  // always asks for "review".
  const isReview = view === "review" || view === "status";
  // This list fixes the order of the groups, and a group without pages is left out together with
  // its heading. A further section would have to be added here for its pages to appear.
  const sections = (["company", "transport", "finance"] as const).filter((section) =>
    pages.some((page) => page.section === section),
  );
  return (
    <div className="flex flex-col gap-5">
      {sections.map((section) => (
        <section key={section} aria-label={t(`sections.${section}`)} className="flex flex-col gap-1">
          <h2 className="px-3 font-semibold text-caps text-trovela-grey uppercase tracking-wide">
            {t(`sections.${section}`)}
          </h2>
          {pages
            .filter((page) => page.section === section)
            .map((page) => {
              const lock = lockedBy(page);
              const isCurrent = page.id === view;
              // A lock takes precedence over "optional", so a locked optional page names only who
              // may fill it in. Any lock other than "owner" gets the billing text.
              const note = lock
                ? t(lock === "owner" ? "ownerOnly" : "billingOnly")
                : page.required
                  ? null
                  : t("optional");
              // A page that cannot be opened is disabled only when no lock explains why. With a
              // lock the button stays active and still calls `onSelect`, so the caller must handle
              // the choice of a locked page.
              return (
                <button
                  key={page.id}
                  type="button"
                  aria-current={isCurrent ? "step" : undefined}
                  disabled={!canOpen(page) && !lock}
                  onClick={() => onSelect(page.id)}
                  className={cn(ENTRY)}
                >
                  <PlatformAccessStepMarker tone={toneOf(page, isCurrent)} />
                  <span className="min-w-0">
                    {titleOf(page.id)}
                    {note && <span className="block font-normal text-trovela-grey text-xs">{note}</span>}
                  </span>
                </button>
              );
            })}
        </section>
      ))}
      <div className="border-trovela-creme-dark border-t pt-3">
        <button
          type="button"
          aria-current={isReview ? "step" : undefined}
          onClick={() => onSelect("review")}
          className={cn(ENTRY)}
        >
          <PlatformAccessStepMarker tone={isReview ? "current" : "todo"} />
          {t("rail.review")}
        </button>
      </div>
    </div>
  );
}

/** The same folded up, for narrow windows. */
export function PlatformAccessCompactRail({
  className,
  onSelect,
  ...rail
}: PlatformAccessStepRailProps & { className?: string }) {
  const t = useTranslations("fleetPlatformAccess");
  // Starts folded. The steps are rendered only while this is true, whereas the progress stays
  // visible.
  const [isOpen, setOpen] = useState(false);
  return (
    <nav aria-label={t("rail.label")} className={cn("flex flex-col gap-4 rounded-xl bg-white p-4", className)}>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="-m-2 flex items-end gap-4 rounded-md p-2 text-start outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        <span className="flex-1">
          <PlatformAccessProgress pages={rail.pages} />
        </span>
        <span className="flex items-center gap-1 font-medium text-sm">
          {t("allSteps")}
          <ChevronDown aria-hidden="true" className={cn("size-4 transition-transform", isOpen && "rotate-180")} />
        </span>
      </button>
      {isOpen && (
        <PlatformAccessStepRail
          {...rail}
          onSelect={(view) => {
            // Choosing a step folds the list again, so that it does not stay open above the chosen
            // view. The spread of `rail` must come before this handler, or a passed one could
            // replace it.
            setOpen(false);
            onSelect(view);
          }}
        />
      )}
    </nav>
  );
}
