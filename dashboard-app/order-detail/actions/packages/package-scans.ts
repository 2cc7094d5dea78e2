/*
 * Puts package scans into words and into a CSV table. The kind of an event decides which of the
 * two key tables is read, and the translator turns the key into text. The table reuses the same
 * label, so a reader sees the words that the scan list shows.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { toCsv } from "#app/runtime";
import { PackageProofExceptionCode, type PackageScanEvent, PackageScanKind } from "#sdk/gen/orders/v1/order_pb";
import type { useTranslations } from "#ui/environment";

type Translator = ReturnType<typeof useTranslations<"orderSheet.packageScans">>;

/**
 * The constant type keeps the keys literal, which lets the translator check them. A number without
 * an entry here is worded as "unknown" by scanLabel.
 */
const kindKeys = {
  [PackageScanKind.UNSPECIFIED]: "unknown",
  [PackageScanKind.LOADED]: "load",
  [PackageScanKind.UNLOADED]: "unload",
  [PackageScanKind.EXCEPTION]: "exception",
} as const;

const exceptionKeys = {
  [PackageProofExceptionCode.UNSPECIFIED]: "unknown",
  [PackageProofExceptionCode.PACKAGE_NOT_FOUND]: "missing",
  [PackageProofExceptionCode.DAMAGED]: "damaged",
  [PackageProofExceptionCode.UNREADABLE]: "unreadable",
} as const;

export const isScanException = ({ kind }: PackageScanEvent): boolean => kind === PackageScanKind.EXCEPTION;

/** What a scan says: where the package was, or what was wrong with it. */
export const scanLabel = (event: PackageScanEvent, t: Translator): string =>
  isScanException(event)
    ? t(`exception.${exceptionKeys[event.exceptionCode] ?? "unknown"}`)
    : t(`kind.${kindKeys[event.kind] ?? "unknown"}`);

const timeText = (time: Timestamp | undefined) => (time ? timestampDate(time).toISOString() : "");

/**
 * The order must match the array that packageScansCsv builds for each row, because cells and
 * headings meet by position alone. Each name is also a translation key below "csv".
 */
const COLUMNS = [
  "eventId",
  "orderId",
  "occurredAt",
  "kind",
  "barcode",
  "shipmentLineBarcode",
  "shipmentLineDescription",
  "exception",
  "assignmentIdentifier",
  "driverUserId",
  "actorId",
  "note",
] as const;

/** All scans of an order as a table for other programs. */
export function packageScansCsv(orderId: string, events: readonly PackageScanEvent[], t: Translator): string {
  const rows = events.map((event) => {
    const label = scanLabel(event, t);
    // An event without an order id of its own takes the one that was passed in. The label of an
    // exception appears twice, as kind and as exception, while a normal scan leaves the exception
    // cell empty.
    return [
      event.eventId,
      event.orderId || orderId,
      timeText(event.occurredAt),
      label,
      event.barcodeValue,
      event.shipmentLineBarcode,
      event.shipmentLineDescription,
      isScanException(event) ? label : "",
      event.assignmentIdentifier,
      event.driverUserId,
      event.actorId,
      event.note,
    ];
  });
  // The headings go in as the first row, then line ends become a bare line feed.
  return toCsv([COLUMNS.map((column) => t(`csv.${column}`)), ...rows], ",").replaceAll("\r\n", "\n");
}
