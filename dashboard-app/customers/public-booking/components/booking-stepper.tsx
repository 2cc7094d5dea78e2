/*
 * Shows steps as an accordion in which exactly the active one is open, earlier ones can be
 * reopened and later ones are disabled. It holds no state of its own: a click is turned into an
 * `onStepSelect` call, and nothing moves until the parent passes a new `activeStep`. Position in
 * `steps` alone decides what counts as answered, so after going back, the steps behind the active
 * one are locked again even if they were filled in.
 */
import { Check } from "lucide-react";
import type { ReactNode } from "react";
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger, cn } from "#ui/foundation";

export type BookingStepperStep<Id extends string = string> = {
  id: Id;
  label: string;
  /** What was entered, in one line. */
  summary?: string | undefined;
  content: ReactNode;
};

type BookingStepperProps<Id extends string> = {
  steps: readonly BookingStepperStep<Id>[];
  activeStep: Id;
  onStepSelect: (id: Id) => void;
};

/** One question at a time. What has been answered can be opened again; what comes later waits. */
export function BookingStepper<Id extends string>({ steps, activeStep, onStepSelect }: BookingStepperProps<Id>) {
  // `findIndex` gives -1 for an id that is not in the list; the lower bound of 0 then opens the
  // first step.
  const activeIndex = Math.max(
    steps.findIndex(({ id }) => id === activeStep),
    0,
  );
  // Undefined only when `steps` is empty, in which case the accordion gets no open item.
  const open = steps[activeIndex]?.id;
  return (
    <Accordion
      value={open ? [open] : []}
      onValueChange={(values) => {
        // Looks for an item that is open now but was not before. With step 1 active, a click on
        // step 0 gives `chosen` 0. Closing the active step leaves no such item, so `chosen` is -1
        // and the active step is selected again, which keeps it open.
        const chosen = steps.findIndex(({ id }) => id !== open && values.includes(id));
        const step = steps[chosen] ?? steps[activeIndex];
        // A later step is refused here as well as by `disabled`: `chosen` 2 with `activeIndex` 1
        // selects nothing.
        if (step && chosen <= activeIndex) onStepSelect(step.id);
      }}
      className="flex flex-col gap-3"
    >
      {steps.map(({ id, label, summary, content }, index) => {
        const isActive = index === activeIndex;
        return (
          <AccordionItem
            key={id}
            value={id}
            disabled={index > activeIndex}
            className="rounded-2xl border border-trovela-creme-dark/70 bg-white data-disabled:bg-white/60"
          >
            <AccordionTrigger
              isMainHeading
              aria-current={isActive ? "step" : undefined}
              className="min-h-16 min-w-0 scroll-mt-20 px-4 py-3 data-disabled:text-trovela-grey sm:px-5"
            >
              <span className="flex min-w-0 items-center gap-3">
                <span
                  className={cn(
                    "flex size-7 shrink-0 items-center justify-center rounded-full font-semibold text-sm",
                    index > activeIndex ? "bg-trovela-creme text-trovela-grey" : "bg-trovela-navy text-white",
                  )}
                >
                  {index < activeIndex ? <Check aria-hidden="true" className="size-4" /> : index + 1}
                </span>
                <span className="min-w-0">
                  <span className="block font-semibold text-lg leading-6">{label}</span>
                  {!isActive && summary && (
                    <span className="block truncate font-normal text-sm text-trovela-grey">{summary}</span>
                  )}
                </span>
              </span>
            </AccordionTrigger>
            <AccordionContent className="px-4 pb-5 sm:px-5">{content}</AccordionContent>
          </AccordionItem>
        );
      })}
    </Accordion>
  );
}
