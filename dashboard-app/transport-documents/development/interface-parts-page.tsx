/*
 * Renders a development page that shows goods categories, form parts and intake drafts with sample
 * data. The chosen category and the typed reference live in local state and drive the size text
 * and the form message. Each intake sample goes to a card of its own, which works out its heading,
 * badges and rows from the sample alone.
 */
import { Armchair, type LucideIcon, Mail, Package, WashingMachine } from "lucide-react";
import { useState } from "react";
import { useLocale } from "#ui/environment";
import { Badge, Button, Input } from "#ui/foundation";
import { FormDescription, FormItem, FormLabel, FormMessage, Separator } from "./form-parts";
import { GOODS_CATEGORIES, INTAKE_SAMPLES, type IntakeSample } from "./intake-samples";

/**
 * Typed by the image names in GOODS_CATEGORIES, so a category with a new image does not compile
 * until it has an icon here.
 */
const PICTURES: Record<(typeof GOODS_CATEGORIES)[number]["image"], LucideIcon> = {
  envelope: Mail,
  parcel: Package,
  armchair: Armchair,
  appliance: WashingMachine,
};

/** Parts of the interface with sample data, to look at side by side. */
export function InterfacePartsPage() {
  const locale = useLocale();
  // Starts on a key that exists in GOODS_CATEGORIES, and buttons only set keys from that list, so
  // `chosen` is found and the size text has its numbers.
  const [category, setCategory] = useState<string>("boxes");
  // Starts empty, so the error message is visible at once; text that is only spaces keeps it
  // there.
  const [reference, setReference] = useState("");
  const chosen = GOODS_CATEGORIES.find(({ key }) => key === category);
  return (
    <main className="mx-auto flex max-w-4xl flex-col gap-8 bg-white p-6">
      <h1 className="font-semibold text-2xl">Interface parts (dev only)</h1>
      <section className="flex flex-col gap-4">
        <h2 className="font-semibold">Goods categories</h2>
        <div className="grid grid-cols-2 gap-3 sm:grid-cols-4">
          {GOODS_CATEGORIES.map(({ key, en, de, image }) => {
            // The capital letter matters: JSX takes a lowercase name for an HTML element, not for
            // a variable that holds a component.
            const Picture = PICTURES[image];
            return (
              <Button
                key={key}
                variant="outline"
                className="h-28 flex-col"
                aria-pressed={key === category}
                onClick={() => setCategory(key)}
              >
                <Picture aria-hidden="true" className="size-8" strokeWidth={1.5} />
                {locale.startsWith("de") ? de : en}
              </Button>
            );
          })}
        </div>
        <p className="text-sm text-trovela-grey">{`${chosen?.sizeCm.join(" × ")} cm`}</p>
      </section>
      <Separator />
      <section className="flex flex-col gap-4">
        <h2 className="font-semibold">Form parts</h2>
        <div className="flex gap-6">
          <FormItem className="flex-1">
            <FormLabel htmlFor="dev-reference">Reference</FormLabel>
            <Input
              id="dev-reference"
              size="sm"
              value={reference}
              onChange={({ target }) => setReference(target.value)}
            />
            <FormDescription>As it stands on the delivery note</FormDescription>
            {!reference.trim() && <FormMessage>Enter a reference</FormMessage>}
          </FormItem>
          <Separator vertical />
          <FormDescription>Beside a vertical line</FormDescription>
        </div>
      </section>
      <Separator />
      <section className="flex flex-col gap-4">
        <h2 className="font-semibold">Intake drafts</h2>
        {INTAKE_SAMPLES.map((sample) => (
          <IntakeSampleCard key={sample.source.label} sample={sample} />
        ))}
      </section>
    </main>
  );
}

/**
 * Shows one draft: where it came from, what is doubtful, the text as it was sent, and what was
 * read from it. Rows without a value are left out.
 */
function IntakeSampleCard({ sample }: { sample: IntakeSample }) {
  const { source, places, duplicate, issues, uncertain, stops } = sample;
  // Values are a text or a list of texts, and the order of the keys is the order of the rows. A
  // matched place goes before the address as written, so the chat sample shows "Lindenallee 12,
  // 50667 Köln" instead of "lindenale 12 cologne".
  const facts = {
    Reference: sample.reference,
    Pickup: [places.pickup?.address ?? sample.pickupAddress, sample.pickupDate, sample.pickupTime],
    Stops: stops.map(({ address, time }) => `${address}, ${time}`),
    "Drop-off": [places.dropoff?.address ?? sample.dropoffAddress, sample.dropoffUntil, sample.dropoffContact],
    Customer: [sample.customerName, sample.customerPhone],
    Shipment: sample.shipment,
    Vehicle: sample.vehicle,
  };
  // Missing parts drop out before joining: the spreadsheet sample gives "tomorrow-orders.csv ·
  // Orders · row 2", the chat sample just "Chat". The result is both the heading and the
  // accessible name of the card.
  const where = [source.label, source.sheet, source.row && `row ${source.row}`].filter(Boolean).join(" · ");
  // Doubts about stops join those about the order without saying which stop they concern; the
  // spreadsheet sample ends up with the single badge "time?".
  const doubts = [...uncertain, ...stops.flatMap((stop) => stop.uncertain)];
  return (
    <article aria-label={where} className="flex flex-col gap-3 rounded-xl border p-4 text-sm">
      <header className="flex flex-wrap items-center gap-2">
        <h3 className="me-auto font-semibold">{where}</h3>
        {issues.map((issue) => (
          <Badge key={issue} variant="destructive">
            {issue}
          </Badge>
        ))}
        {doubts.map((doubt) => (
          <Badge key={doubt} variant="warning">
            {`${doubt}?`}
          </Badge>
        ))}
        {duplicate && <Badge variant="info">{`same ${duplicate.matchedBy} as ${duplicate.orderId}`}</Badge>}
      </header>
      <pre className="whitespace-pre-wrap rounded-lg bg-trovela-surface p-3 font-sans">{source.excerpt}</pre>
      <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-6 gap-y-1">
        {Object.entries(facts).map(([label, value]) => {
          // Wrapping and flattening treats a single text and a list alike. Empty entries go, so a
          // customer with neither name nor phone gives empty text, and the row is not rendered.
          const text = [value].flat().filter(Boolean).join(" · ");
          return (
            text && (
              <div key={label} className="contents">
                <dt className="text-trovela-grey">{label}</dt>
                <dd>{text}</dd>
              </div>
            )
          );
        })}
      </dl>
    </article>
  );
}
