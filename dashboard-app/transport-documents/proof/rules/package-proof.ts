/*
 * Decides which package records are valid, adds new ones to a list, and tells whether a stop's
 * packages are complete. One validity check serves reading stored lists, adding and summarizing,
 * so all three agree. A barcode identifies a package: it may occur once, and where barcodes are
 * expected it has to be among them. Lists are not changed in place; adding returns a new one. The
 * last function compares reported exceptions with the delivered quantities.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { isRecord } from "#app/runtime";
import {
  type ConsignmentDeliveredLine,
  PackageProofCaptureMethod,
  type PackageProofEntry,
  PackageProofEntrySchema,
  PackageProofExceptionCode,
} from "#sdk/gen/orders/v1/order_pb";

const { SCANNED, MANUAL, EXCEPTION, LEGACY } = PackageProofCaptureMethod;
const { UNSPECIFIED, PACKAGE_NOT_FOUND, DAMAGED, UNREADABLE } = PackageProofExceptionCode;

const MAX_BARCODE_LENGTH = 1024;
export const MAX_PACKAGE_NOTE_LENGTH = 500;

/** What can be wrong with a package, in the order in which it is offered. */
export const PACKAGE_PROOF_EXCEPTION_CODES: readonly PackageProofExceptionCode[] = [
  PACKAGE_NOT_FOUND,
  DAMAGED,
  UNREADABLE,
];

/** A package that was scanned, typed in, or reported with a reason. */
export function isValidPackageProofEntry(value: unknown): value is PackageProofEntry {
  if (!isRecord(value)) return false;
  const { barcodeValue, note, captureMethod, exceptionCode } = value;
  // Length is measured with surrounding spaces, so callers that want to ignore them have to trim
  // first, as adding does.
  if (typeof barcodeValue !== "string" || !barcodeValue.trim() || barcodeValue.length > MAX_BARCODE_LENGTH)
    return false;
  if (typeof note !== "string" || note.length > MAX_PACKAGE_NOTE_LENGTH) return false;
  // An exception needs both a note that is not blank and one of the offered codes.
  if (captureMethod === EXCEPTION) {
    return note.trim() !== "" && PACKAGE_PROOF_EXCEPTION_CODES.includes(exceptionCode as PackageProofExceptionCode);
  }
  // The other methods must not carry an exception code, so a scanned package marked as damaged is
  // invalid.
  return (
    [SCANNED, MANUAL, LEGACY].includes(captureMethod as PackageProofCaptureMethod) && exceptionCode === UNSPECIFIED
  );
}

/**
 * Builds a new message from these four fields alone; whatever else the entry held is left behind.
 */
const trimmed = ({ barcodeValue, note, captureMethod, exceptionCode }: PackageProofEntry): PackageProofEntry =>
  create(PackageProofEntrySchema, {
    barcodeValue: barcodeValue.trim(),
    note: note.trim(),
    captureMethod,
    exceptionCode,
  });

/** The entries of a list that can be used, whoever wrote it. */
export const normalizePackageProofEntries = (value: unknown): PackageProofEntry[] =>
  Array.isArray(value) ? value.filter(isValidPackageProofEntry).map(trimmed) : [];

export type PackageProofAddResult = "added" | "duplicate" | "unexpected" | "invalid";

/** Adds a package to what is recorded. With expected barcodes, others are refused. */
export function addPackageProofEntry(
  entries: readonly PackageProofEntry[],
  entry: MessageInitShape<typeof PackageProofEntrySchema>,
  expected: readonly string[] = [],
): { entries: PackageProofEntry[]; result: PackageProofAddResult } {
  // Trimmed before the checks, so " A " is compared as "A" and spaces do not use up the length
  // limits.
  const added = trimmed(create(PackageProofEntrySchema, entry));
  // A refusal still hands back a copy of the list, so callers can take over `entries` whatever the
  // result.
  const refuse = (result: PackageProofAddResult) => ({ entries: [...entries], result });
  if (!isValidPackageProofEntry(added)) return refuse("invalid");
  // An empty list of expected barcodes means that any barcode is welcome. This comes before the
  // check for duplicates, so a foreign barcode is called unexpected even if it is already
  // recorded.
  if (expected.length > 0 && !expected.includes(added.barcodeValue)) return refuse("unexpected");
  if (entries.some(({ barcodeValue }) => barcodeValue === added.barcodeValue)) return refuse("duplicate");
  return { entries: [...entries, added], result: "added" };
}

/** How far the packages of a stop are recorded. */
export function summarizePackageProof(entries: readonly PackageProofEntry[], expected: readonly string[] = []) {
  const wanted = new Set(expected);
  const resolved = new Set<string>();
  const counts = new Map<PackageProofCaptureMethod, number>();
  // One invalid, repeated or foreign entry keeps the whole stop from being complete, although it
  // is left out of the counts.
  let isClean = true;
  for (const entry of entries) {
    const { barcodeValue, captureMethod } = entry;
    const isForeign = wanted.size > 0 && !wanted.has(barcodeValue);
    if (!isValidPackageProofEntry(entry) || resolved.has(barcodeValue) || isForeign) {
      isClean = false;
      continue;
    }
    resolved.add(barcodeValue);
    counts.set(captureMethod, (counts.get(captureMethod) ?? 0) + 1);
  }
  // An exception resolves its package as a scan does. Packages recorded the legacy way are in
  // `resolved` but have no count of their own. Without expected barcodes `total` is 0, and a
  // single good entry completes the stop.
  return {
    resolved: resolved.size,
    total: wanted.size,
    scanned: counts.get(SCANNED) ?? 0,
    manual: counts.get(MANUAL) ?? 0,
    exceptions: counts.get(EXCEPTION) ?? 0,
    complete: isClean && resolved.size > 0 && resolved.size >= wanted.size,
  };
}

const exceptionKeys = { [PACKAGE_NOT_FOUND]: "missing", [DAMAGED]: "damaged", [UNREADABLE]: "unreadable" } as const;
const methodKeys = { [SCANNED]: "scanned", [MANUAL]: "manual", [LEGACY]: "previous" } as const;

/** How a package was recorded, as a key of `packageProof`. */
export function packageProofStateKey(entry: Pick<PackageProofEntry, "captureMethod" | "exceptionCode"> | undefined) {
  // No entry, or a method or code without a key, ends up as "pending".
  const { captureMethod = 0, exceptionCode = 0 } = entry ?? {};
  // The wider types admit numbers that are not in the tables, so the lookup may give undefined.
  const known: Partial<Record<number, (typeof exceptionKeys)[keyof typeof exceptionKeys]>> = exceptionKeys;
  const others: Partial<Record<number, (typeof methodKeys)[keyof typeof methodKeys]>> = methodKeys;
  return (captureMethod === EXCEPTION ? known[exceptionCode] : others[captureMethod]) ?? "pending";
}

/** Whether the quantities that arrived tell of every package that is missing or damaged. */
export function packageExceptionsMatchReceipts(
  entries: readonly PackageProofEntry[],
  lines: readonly ConsignmentDeliveredLine[],
  barcodeByLineId?: ReadonlyMap<string, string>,
): boolean {
  return entries.every(({ captureMethod, exceptionCode, barcodeValue }) => {
    // An unreadable label says nothing about quantities, so it needs no matching line.
    if (captureMethod !== EXCEPTION || exceptionCode === UNREADABLE) return true;
    return lines.some((line) => {
      // With a map, only the line of this very barcode can account for the package; without one,
      // any line will do.
      if (barcodeByLineId && barcodeByLineId.get(line.lineId) !== barcodeValue) return false;
      const affected = exceptionCode === DAMAGED ? line.damagedQuantityMilli : line.shortageQuantityMilli;
      // A refused quantity accounts for either kind of exception. Otherwise damage needs a damaged
      // quantity and a missing package needs a shortage.
      return line.refusedQuantityMilli > 0n || affected > 0n;
    });
  });
}
