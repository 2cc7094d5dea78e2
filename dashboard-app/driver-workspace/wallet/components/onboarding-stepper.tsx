/*
 * Draws numbered steps in a row, joined by lines that are dark up to the current step. Everything
 * follows from comparing each position with the current index, which counts from 0; an index equal
 * to the number of steps marks them all as done.
 */
import { Check } from "lucide-react";
import { cn } from "#ui/foundation";

type OnboardingStepperProps = { steps: readonly { key: string; label: string }[]; currentIndex: number };

/** The steps of an application: done, current and still to come. */
export function OnboardingStepper({ steps, currentIndex }: OnboardingStepperProps) {
  return (
    <ol className="flex">
      {steps.map(({ key, label }, index) => {
        const isDone = index < currentIndex;
        const isCurrent = index === currentIndex;
        // Each step draws half a line on either side of its circle. The outer halves of the first
        // and last step are invisible but keep their width, so the circles stay centred above
        // their labels.
        const line = (isMarked: boolean, isHidden: boolean) => (
          <span
            aria-hidden="true"
            className={cn(
              "h-0.5 flex-1",
              isMarked ? "bg-trovela-navy" : "bg-trovela-creme-dark",
              isHidden && "invisible",
            )}
          />
        );
        // With three steps and index 1, the first has a check mark, the second a ring and the
        // number 2, and the third a pale 3. The line between the first two is dark, the next one
        // pale.
        return (
          <li key={key} aria-current={isCurrent ? "step" : undefined} className="flex min-w-0 flex-1 flex-col gap-2">
            <span className="flex items-center">
              {line(index <= currentIndex, index === 0)}
              <span
                className={cn(
                  "flex size-7 shrink-0 items-center justify-center rounded-full font-semibold text-xs",
                  isDone || isCurrent ? "bg-trovela-navy text-white" : "bg-trovela-creme text-trovela-grey",
                  isCurrent && "ring-2 ring-trovela-navy ring-offset-2",
                )}
              >
                {isDone ? <Check aria-hidden="true" className="size-4" /> : index + 1}
              </span>
              {line(isDone, index === steps.length - 1)}
            </span>
            <span className="px-1 text-center text-trovela-grey text-xs">{label}</span>
          </li>
        );
      })}
    </ol>
  );
}
