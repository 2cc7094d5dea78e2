/*
 * Draws the parts of a verification result: a panel whose tone picks icon and colours together, a
 * two-column list of facts, and a block for a long digest. The parts hold no state and show what
 * they are passed.
 */
import { CircleCheck, CircleX, TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";

/**
 * The const assertion keeps each entry a fixed pair, so destructuring gives an icon and a class
 * string, not a union of both.
 */
const LOOKS = {
  good: [CircleCheck, "border-green-border bg-green-bg text-green-text"],
  warning: [TriangleAlert, "border-amber-border bg-amber-bg text-amber-text"],
  bad: [CircleX, "border-red-border bg-red-bg text-red-text"],
} as const;

type VerdictPanelProps = { tone: keyof typeof LOOKS; title: string; children?: ReactNode };

/** The answer to the question whether a paper is genuine. */
export function VerdictPanel({ tone, title, children }: VerdictPanelProps) {
  const [Icon, look] = LOOKS[tone];
  return (
    <div role="status" className={cn("flex gap-3 rounded-xl border p-4", look)}>
      <Icon aria-hidden="true" className="mt-0.5 size-6 shrink-0" />
      <div className="min-w-0">
        <h1 className="break-words font-semibold text-lg">{title}</h1>
        {children && <div className="text-sm">{children}</div>}
      </div>
    </div>
  );
}

/**
 * An entry of false draws nothing, so a caller can put a condition in the list. The label is also
 * the React key and has to be unique within one list.
 */
export function Facts({ facts }: { facts: readonly (readonly [label: string, value: ReactNode] | false)[] }) {
  return (
    <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-6 gap-y-2 text-sm">
      {facts.map(
        (fact) =>
          fact && (
            <div key={fact[0]} className="contents">
              <dt className="text-trovela-grey">{fact[0]}</dt>
              <dd className="break-words">{fact[1]}</dd>
            </div>
          ),
      )}
    </dl>
  );
}

/** A long number that people compare digit by digit. */
export const DigestBlock = ({ digest }: { digest: string }) => (
  <code className="block break-all rounded-lg bg-trovela-surface p-3 text-xs">{digest}</code>
);
