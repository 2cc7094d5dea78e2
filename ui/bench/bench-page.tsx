/*
 * Gathers the bench components under short names and renders them in one column, in the order in
 * which the record lists them. An empty list of names selects the whole record. A name without an
 * entry matches nothing and is passed over silently, so a misspelt one leaves just the heading.
 */
import { ChartEngineBench } from "./chart-engine-bench";
import { ChartPartsBench } from "./chart-parts-bench";
import { ChartsBench } from "./charts-bench";
import { ChoicesBench } from "./choices-bench";
import { ContainersBench } from "./containers-bench";
import { FoundationBench } from "./foundation-bench";
import { OrdersBench } from "./orders-bench";
import { OverlaysBench } from "./overlays-bench";
import { TextFieldsBench } from "./text-fields-bench";
import { ValuesBench } from "./values-bench";

const parts = {
  overlays: OverlaysBench,
  foundation: FoundationBench,
  "text-fields": TextFieldsBench,
  choices: ChoicesBench,
  values: ValuesBench,
  containers: ContainersBench,
  orders: OrdersBench,
  charts: ChartsBench,
  "chart-engine": ChartEngineBench,
  "chart-parts": ChartPartsBench,
};

/**
 * Derived from the keys of the record, so a part added there joins this union without a second
 * edit.
 */
export type BenchPart = keyof typeof parts;

/** Every component of the kit in every variant, size and state, or only the named parts: the whole page is slow. */
export function BenchPage({ only }: { only: string[] }) {
  return (
    <main className="flex min-h-dvh flex-col gap-6 p-4 sm:p-8">
      <h1 className="font-semibold text-2xl">Component kit</h1>
      {Object.entries(parts).map(([name, Part]) => (only.length === 0 || only.includes(name)) && <Part key={name} />)}
    </main>
  );
}
