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

/** Every component of the kit in every variant, size and state. */
export function BenchPage() {
  return (
    <main className="flex min-h-dvh flex-col gap-6 p-4 sm:p-8">
      <h1 className="font-semibold text-2xl">Component kit</h1>
      <OverlaysBench />
      <FoundationBench />
      <TextFieldsBench />
      <ChoicesBench />
      <ValuesBench />
      <ContainersBench />
      <OrdersBench />
      <ChartsBench />
      <ChartEngineBench />
      <ChartPartsBench />
    </main>
  );
}
