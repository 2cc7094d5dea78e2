/*
 * Lists the facts of a vehicle type under its name: measures first, then the description, then
 * examples. vehicleFacts has already applied the switches, so a missing fact simply arrives as
 * undefined and its row is left out.
 */
import { Box, type LucideIcon, Weight } from "lucide-react";
import type { ReactNode } from "react";
import { PalletIcon } from "./pallet-icon";
import { type VehicleDetailFields, type VehicleTypeLabels, type VehicleTypeRecord, vehicleFacts } from "./vehicle-type";

type VehicleSpecRowProps = {
  icon: LucideIcon | typeof PalletIcon;
  label?: string | undefined;
  value: ReactNode;
};

/**
 * Without a label the value stands alone. The pallet row uses this, since its value already
 * carries the word, as in "4 pallets".
 */
export function VehicleSpecRow({ icon: Icon, label, value }: VehicleSpecRowProps) {
  return (
    <p className="flex items-center gap-1.5 text-trovela-navy text-xs">
      <Icon aria-hidden="true" className="size-3.5 shrink-0 text-trovela-navy/40" />
      <span>
        {label && <span className="text-trovela-navy/55">{label}: </span>}
        {value}
      </span>
    </p>
  );
}

type VehicleTypeDetailsProps = { vehicle: VehicleTypeRecord; fields: VehicleDetailFields; labels: VehicleTypeLabels };

/** What a vehicle type can carry, in the popover of its card. */
export function VehicleTypeDetails({ vehicle, fields, labels }: VehicleTypeDetailsProps) {
  // VehicleTypeCard makes the same call to decide whether there is a popover. Both need the same
  // fields and labels, or the popover could open with the name alone.
  const facts = vehicleFacts(vehicle, fields, labels);
  // These classes draw a line above a block. Each block is therefore wrapped in a check that at
  // least one of its rows has content; otherwise a line would stand over nothing.
  const rule = "mt-2 flex flex-col gap-1 border-trovela-creme border-t pt-2";
  return (
    <>
      <p className="font-semibold text-sm text-trovela-navy">{vehicle.name}</p>
      {(facts.loadArea || facts.payload || facts.palletsInDetails) && (
        <div className={rule}>
          {facts.loadArea && <VehicleSpecRow icon={Box} label={labels.loadArea} value={facts.loadArea} />}
          {facts.payload && <VehicleSpecRow icon={Weight} label={labels.payload} value={facts.payload} />}
          {facts.palletsInDetails && <VehicleSpecRow icon={PalletIcon} value={facts.palletsInDetails} />}
        </div>
      )}
      {facts.description && <p className="mt-2 text-[11px] text-trovela-grey leading-relaxed">{facts.description}</p>}
      {(facts.loadExamples || facts.modelExamples) && (
        <div className={rule}>
          <ExampleLine label={labels.examples} text={facts.loadExamples} />
          <ExampleLine label={labels.models} text={facts.modelExamples} />
        </div>
      )}
    </>
  );
}

function ExampleLine({ label, text }: { label: string | undefined; text: string | undefined }) {
  // The block around it appears when either text exists, so each line has to cope with its own
  // being absent.
  if (!text) return null;
  return (
    <p className="text-[11px] text-trovela-navy/80">
      {label && <span className="text-trovela-navy/55">{label}: </span>}
      {text}
    </p>
  );
}
