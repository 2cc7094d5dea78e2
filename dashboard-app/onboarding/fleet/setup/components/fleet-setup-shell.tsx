/*
 * Lays out the page around the setup: a header, a progress bar on narrow screens, a rail listing
 * the steps on wide ones, and the open step as children. Two things drive it separately. The state
 * of each entry decides the marks and the progress, while the step prop decides which entry is
 * shown as open. They differ when a finished step is opened again: the progress stays where it was
 * and the bold label moves. Choosing an entry just reports its id to the parent.
 */
import { Check } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { cn, useArrival } from "#ui/foundation";
import { Logo } from "#ui/media";
import type { FleetSetupStep } from "../rules/setup-steps";

/**
 * At most one entry should be "current", since the progress counts up to the first one found.
 */
export type ShownSetupStep = {
  id: FleetSetupStep;
  state: "done" | "current" | "todo";
  /**
   * Replaces the translated name of the step, which is otherwise looked up by id.
   */
  label?: string;
  /** What was answered there. */
  summary?: string;
  /** Can be opened again. */
  selectable?: boolean;
};

type FleetSetupShellProps = {
  steps: readonly ShownSetupStep[];
  /** The step that is being answered; none once all are. */
  step: FleetSetupStep | undefined;
  headerActions: ReactNode;
  onSelectStep: (step: FleetSetupStep) => void;
  children: ReactNode;
};

/** Around the setup of a fleet: how far it has come, and the step that is being answered. */
export function FleetSetupShell({ steps, step, headerActions, onSelectStep, children }: FleetSetupShellProps) {
  const t = useTranslations("onboarding.dashboard.fleet.setup");
  // Gets the open step, and its result is the ref of the main element. The tabIndex of -1 there
  // lets code move the focus to it without making it a stop for the Tab key.
  const content = useArrival(step);
  // Gives -1 when no entry is current, which the next two lines read as all steps being done.
  const currentIndex = steps.findIndex(({ state }) => state === "current");
  // Counts from one for the text: the third of five steps shows 3, and with none current it shows
  // 5 of 5.
  const current = currentIndex < 0 ? steps.length : currentIndex + 1;
  // Counts finished steps, so the current one is not included: the third of five gives 2 / 5, or
  // 40 percent, and with none current the bar is full. The list needs at least one entry, as its
  // length is the divisor.
  const percent = Math.round(((currentIndex < 0 ? steps.length : currentIndex) / steps.length) * 100);

  return (
    <div className="flex min-h-dvh flex-col bg-trovela-creme">
      <header className="sticky top-0 z-10 flex h-(--dashboard-header-height) shrink-0 items-center gap-2 border-trovela-creme-dark border-b bg-white px-5">
        <div className="me-auto flex items-center gap-4">
          <Logo />
          <h1 className="hidden border-trovela-creme-dark border-s ps-4 font-semibold text-sm md:block">
            {t("title")}
          </h1>
        </div>
        {headerActions}
      </header>
      <div className="border-trovela-creme-dark border-b bg-white px-5 py-3 lg:hidden">
        <p className="text-sm text-trovela-grey">{t("progress", { current, total: steps.length })}</p>
        <div aria-hidden="true" className="mt-2 h-1 overflow-hidden rounded-full bg-trovela-creme">
          <div className="h-full rounded-full bg-trovela-navy transition-[width]" style={{ width: `${percent}%` }} />
        </div>
      </div>
      <div className="flex flex-1">
        <nav
          aria-label={t("railTitle")}
          className="thin-scrollbar sticky top-(--dashboard-header-height) hidden h-[calc(100dvh-var(--dashboard-header-height))] w-76 shrink-0 overflow-y-auto border-trovela-creme-dark border-e bg-white px-8 py-9 lg:block"
        >
          <p className="font-semibold text-caps text-trovela-grey uppercase">{t("railTitle")}</p>
          <ol className="mt-4">
            {steps.map((entry, index) => (
              <li key={entry.id} aria-current={entry.state === "current" ? "step" : undefined} className="flex gap-3">
                <span aria-hidden="true" className="flex flex-col items-center">
                  <StepMark state={entry.state} />
                  {index < steps.length - 1 && (
                    <span
                      className={cn("w-0.5 flex-1", entry.state === "done" ? "bg-trovela-navy" : "bg-trovela-creme")}
                    />
                  )}
                </span>
                <RailEntry
                  step={entry}
                  isShown={entry.id === step}
                  label={entry.label ?? t(`steps.${entry.id}`)}
                  onSelect={onSelectStep}
                />
              </li>
            ))}
          </ol>
          <p className="mt-5 text-trovela-grey text-xs">{t("railHint")}</p>
        </nav>
        <main
          ref={content}
          tabIndex={-1}
          className="mx-auto flex w-full max-w-180 flex-col gap-6 px-4 pt-10 pb-[max(1.5rem,var(--launcher-room,0px))] outline-none scroll-mt-24"
        >
          {children}
        </main>
      </div>
    </div>
  );
}

/**
 * Draws a check, a dot or an empty ring. It is hidden from screen readers by the element around
 * it; the current step is announced through aria-current on the list item.
 */
function StepMark({ state }: Pick<ShownSetupStep, "state">) {
  return (
    <span
      className={cn(
        "flex size-6 shrink-0 items-center justify-center rounded-full border-2",
        state === "done" && "border-trovela-navy bg-trovela-navy text-white",
        state === "current" && "border-trovela-navy",
        state === "todo" && "border-trovela-creme-dark",
      )}
    >
      {state === "done" && <Check className="size-3.5" />}
      {state === "current" && <span className="size-2.5 rounded-full bg-trovela-navy" />}
    </span>
  );
}

type RailEntryProps = {
  step: ShownSetupStep;
  /** It is open beside the rail; also a finished step can be. */
  isShown: boolean;
  label: string;
  onSelect: (step: FleetSetupStep) => void;
};

/**
 * One line of the rail, as a button if the step can be opened again and as plain text if not.
 */
function RailEntry({ step: { id, state, summary, selectable }, isShown, label, onSelect }: RailEntryProps) {
  // Shared by both forms, so they differ in behaviour but not in content.
  const texts = (
    <>
      <span className={cn("block text-sm", isShown ? "font-semibold" : "font-medium")}>{label}</span>
      {summary && <span className="block truncate text-trovela-grey text-xs">{summary}</span>}
    </>
  );
  // The min-w-0 lets the entry shrink within its row; without it a long summary would widen the
  // row instead of being cut off. The padding below makes the row taller, and the line between two
  // marks fills that height.
  const look = cn("min-w-0 flex-1 pt-0.5 pb-5 text-start", state === "todo" && "text-trovela-grey");
  // A missing selectable counts as no, so such a step offers no button and cannot be reached by
  // keyboard.
  if (!selectable) return <span className={look}>{texts}</span>;
  return (
    <button
      type="button"
      onClick={() => onSelect(id)}
      className={cn(
        look,
        "cursor-pointer rounded-md outline-none hover:underline focus-visible:ring-2 focus-visible:ring-ring",
      )}
    >
      {texts}
    </button>
  );
}
