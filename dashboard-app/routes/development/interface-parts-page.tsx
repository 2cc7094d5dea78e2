/*
 * Puts goods categories, form parts and intake drafts on one page, fed with sample data. The
 * chosen category and the reference text live in local state and are lost on unmount. The drafts
 * get handlers that do nothing, so nothing on this page reaches a service through them.
 */
import { Armchair, type LucideIcon, Mail, Package, WashingMachine } from "lucide-react";
import { useState } from "react";
import { AgentIntakeDrafts } from "#app/agent/intake-drafts/view";
import { useLocale } from "#ui/environment";
import { Button, Input } from "#ui/foundation";
import { FormDescription, FormItem, FormLabel, FormMessage, Separator } from "./form-parts";
import { GOODS_CATEGORIES, INTAKE_SAMPLES } from "./intake-samples";

/**
 * Typed by the image names in `GOODS_CATEGORIES`, so a category with a new image does not compile
 * until it has an icon here.
 */
const PICTURES: Record<(typeof GOODS_CATEGORIES)[number]["image"], LucideIcon> = {
  envelope: Mail,
  parcel: Package,
  armchair: Armchair,
  appliance: WashingMachine,
};

/**
 * These stand outside the component so that each render passes the same references; literals in
 * the JSX would look like changed props every time.
 */
const NONE = {};
const NO_TYPES: never[] = [];
const ignore = () => undefined;

/** Parts of the interface with sample data, to look at side by side. */
export function InterfacePartsPage() {
  const locale = useLocale();
  // Starts on a key that exists in the list, and the buttons only ever set keys from that list.
  const [category, setCategory] = useState<string>("boxes");
  // The message under the input depends on the trimmed text, so a reference of nothing but spaces
  // still counts as missing.
  const [reference, setReference] = useState("");
  // Looked up again on each render instead of being stored. With `boxes` the line below the
  // buttons reads 60 × 40 × 40 cm.
  const chosen = GOODS_CATEGORIES.find(({ key }) => key === category);
  return (
    <main className="mx-auto flex max-w-4xl flex-col gap-8 bg-white p-6">
      <h1 className="font-semibold text-2xl">Interface parts (dev only)</h1>
      <section className="flex flex-col gap-4">
        <h2 className="font-semibold">Goods categories</h2>
        <div className="grid grid-cols-2 gap-3 sm:grid-cols-4">
          {GOODS_CATEGORIES.map(({ key, en, de, image }) => {
            // The capital letter is needed: JSX takes a lowercase name for an HTML element, not
            // for a component held in a variable.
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
        <AgentIntakeDrafts
          drafts={INTAKE_SAMPLES}
          vehicleTypes={NO_TYPES}
          duplicateCheckComplete
          organizationId=""
          draftEdits={NONE}
          onDraftEdits={ignore}
          createdOrderIds={NONE}
          onCreated={ignore}
          // No order comes of a sample.
          disabled
          onReview={ignore}
          onOpenOrder={ignore}
          onOpenSource={ignore}
        />
      </section>
    </main>
  );
}
