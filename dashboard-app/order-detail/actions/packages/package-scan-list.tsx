/*
 * Draws the scans of an order as one row of the order sheet, in the order in which they are given.
 * The wording and the split between normal scans and exceptions come from package-scans, so the
 * list and the CSV table describe a scan alike. An exception gets the warning icon and the amber
 * surface, and the rest stay grey.
 */
import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import { CircleCheck, TriangleAlert } from "lucide-react";
import type { PackageScanEvent } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { OrderSheetRow } from "../drawer-parts";
import { isScanException, scanLabel } from "./package-scans";

type PackageScanListProps = {
  events: readonly PackageScanEvent[];
  formatTimestamp: (time: Timestamp | undefined) => string;
};

/**
 * The event id is enough where there is one. Otherwise kind, barcode and time in milliseconds make
 * up the key, with an empty last part when the scan has no time.
 */
const keyOf = ({ eventId, kind, barcodeValue, occurredAt }: PackageScanEvent) =>
  eventId || [kind, barcodeValue, occurredAt ? timestampMs(occurredAt) : ""].join("-");

/** Every package that the driver has scanned, and what was wrong with some. */
export function PackageScanList({ events, formatTimestamp }: PackageScanListProps) {
  const t = useTranslations("orderSheet.packageScans");
  // This return has to stay below the hook, since React needs the same hooks in each render, with
  // or without events.
  if (events.length === 0) return null;
  return (
    <OrderSheetRow label={`${t("title")} (${events.length})`}>
      <ul className="flex flex-col gap-2">
        {events.map((event) => {
          const isException = isScanException(event);
          const Icon = isException ? TriangleAlert : CircleCheck;
          // Trimmed first, so that a description of mere spaces does not leave a lone dash after
          // the barcode.
          const description = event.shipmentLineDescription.trim();
          return (
            <li
              key={keyOf(event)}
              className={cn("flex gap-2", isException && "rounded-lg bg-amber-surface p-2 text-amber-strong")}
            >
              <Icon aria-hidden="true" className={cn("mt-0.5 size-4 shrink-0", !isException && "text-trovela-grey")} />
              <div className="min-w-0 flex-1">
                <p className="flex justify-between gap-3">
                  {scanLabel(event, t)}
                  <time className="shrink-0 tabular-nums">{formatTimestamp(event.occurredAt)}</time>
                </p>
                <p className={cn("break-words text-xs", !isException && "text-trovela-grey")}>
                  <strong className="font-semibold">{event.barcodeValue.trim() || t("unknownBarcode")}</strong>
                  {description && ` - ${description}`}
                </p>
                {event.note.trim() && <p className="break-words text-xs">{event.note.trim()}</p>}
              </div>
            </li>
          );
        })}
      </ul>
    </OrderSheetRow>
  );
}
