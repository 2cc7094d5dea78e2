/*
 * Draws the tasks at a stop as cards, with a round mark that changes from the task's own icon to a
 * check once the caller reports it done. A task either stands with its fields open, or has a
 * button for its head and leaves it to the caller what opens below. No state is held here: isDone
 * comes from outside and decides nothing but the look.
 */
import { Check, type LucideIcon } from "lucide-react";
import type { ReactNode, Ref } from "react";
import { cn } from "#ui/foundation";

/** The circle that says whether something has been done. */
export function StepMark({ icon: Icon, isDone }: { icon: LucideIcon; isDone: boolean }) {
  const Mark = isDone ? Check : Icon;
  return (
    <span
      className={cn(
        "flex size-10 shrink-0 items-center justify-center rounded-full",
        isDone ? "bg-green-text text-white" : "bg-trovela-surface text-trovela-navy",
      )}
    >
      <Mark aria-hidden="true" className="size-5" />
    </span>
  );
}

type ProofStepProps = {
  icon: LucideIcon;
  title: string;
  description?: ReactNode;
  isDone: boolean;
  children: ReactNode;
};

/** One thing to do at a stop, with its fields open. */
export function ProofStep({ icon, title, description, isDone, children }: ProofStepProps) {
  return (
    <section aria-label={title} className="flex flex-col gap-3 rounded-xl border bg-white p-4">
      <div className="flex items-center gap-3">
        <StepMark icon={icon} isDone={isDone} />
        <div className="min-w-0">
          <h3 className="font-semibold">{title}</h3>
          {description && <p className="text-sm text-trovela-grey">{description}</p>}
        </div>
      </div>
      {children}
    </section>
  );
}

/** The same as one large button. */
export function ProofStepButton({
  icon,
  title,
  description,
  isDone,
  ...button
}: Omit<ProofStepProps, "children"> & {
  ref?: Ref<HTMLButtonElement>;
  onClick: () => void;
  disabled?: boolean | undefined;
  "aria-expanded"?: boolean;
}) {
  // The remaining props come after type and before className, so ref, onClick, disabled and
  // aria-expanded reach the button while its look stays fixed.
  return (
    <button
      type="button"
      {...button}
      className="flex w-full items-center gap-3 rounded-lg text-start outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2 disabled:opacity-50"
    >
      <StepMark icon={icon} isDone={isDone} />
      <span className="min-w-0">
        <span className="block font-semibold">{title}</span>
        {description && <span className="block text-sm text-trovela-grey">{description}</span>}
      </span>
    </button>
  );
}

/**
 * The same classes as on the section in ProofStep, for cards that have a ProofStepButton as their
 * head. Change both together, or the cards at one stop no longer look alike.
 */
export const PROOF_CARD_CLASS = "flex flex-col gap-3 rounded-xl border bg-white p-4";
