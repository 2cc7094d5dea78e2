/*
 * Draws a sample document from a description, so that people see which details must be readable.
 * The figure sets the paper's shape, colour and optional country band, then hands the blocks in
 * order to `ExampleBlock`, which draws each by its kind. The whole figure, caption included, is
 * hidden from screen readers, so anything they need has to be said elsewhere.
 */
import type { SampleBlock, SampleDocumentPreview } from "#app/fleet-admin/company";
import { cn } from "#ui/foundation";

type DocumentExampleFigureProps = { spec: SampleDocumentPreview; caption: string };

/** A paper in outline that shows which details have to be readable. */
export function DocumentExampleFigure({ spec, caption }: DocumentExampleFigureProps) {
  const { format, paper, countryBand, blocks } = spec;
  // Chooses both width and proportions: a card is twice as wide as it is high, and any other
  // format has the 210 to 297 shape of an A4 page.
  const isCard = format === "card";
  return (
    <figure aria-hidden="true" className={cn("flex select-none flex-col gap-2", isCard ? "max-w-90" : "max-w-60")}>
      <div
        className={cn(
          "flex overflow-hidden rounded-md border border-trovela-creme-dark shadow-float",
          isCard ? "aspect-2/1" : "aspect-[210/297]",
          paper === "green" ? "bg-green-surface" : "bg-white",
        )}
      >
        {countryBand && (
          <span className="flex w-5 shrink-0 items-end justify-center bg-trovela-navy pb-2 font-semibold text-white text-xs">
            {countryBand}
          </span>
        )}
        <div className="flex min-w-0 flex-1 flex-col gap-1.5 p-3 text-[0.625rem] leading-tight">
          {blocks.map((block, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a drawing never changes its order
            <ExampleBlock key={index} block={block} />
          ))}
        </div>
      </div>
      <figcaption className="text-trovela-grey text-xs">{caption}</figcaption>
    </figure>
  );
}

function ExampleBlock({ block }: { block: SampleBlock }) {
  switch (block.kind) {
    case "sender":
      return <span className="truncate font-bold">{block.text}</span>;
    case "title":
      return <span className="line-clamp-2 font-semibold text-xs">{block.text}</span>;
    // A highlighted field gets a frame as wide as its text, because `self-start` stops it from
    // stretching across the column. The others stay grey.
    case "field":
      return (
        <span
          className={cn(
            "truncate",
            block.highlight
              ? "self-start rounded-sm border border-amber-progress bg-amber-surface px-1 py-0.5"
              : "text-trovela-grey",
          )}
        >
          {block.text}
        </span>
      );
    // Stands for text that does not matter. Widths are percentages: 90 and 60 draw two bars, the
    // second two thirds as long as the first. Each width is also the key, so it may occur only
    // once in a block.
    case "lines":
      return (
        <span className="flex flex-col gap-1">
          {block.widths.map((width) => (
            <span key={width} className="h-1 rounded-full bg-trovela-creme-dark" style={{ width: `${width}%` }} />
          ))}
        </span>
      );
    case "gap":
      return <span className="h-2" />;
  }
}
