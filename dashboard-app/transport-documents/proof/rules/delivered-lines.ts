/*
 * Keeps the quantities of delivered lines in balance with what was ordered and tells what is wrong
 * with them. Lines start as fully delivered, each edit recalculates the delivered quantity, and
 * validation checks the balance again along with the texts that a deviation needs. An edit itself
 * refuses nothing, so its result has to be validated.
 */
import { create } from "@bufbuild/protobuf";
import { type ConsignmentDeliveredLine, ConsignmentDeliveredLineSchema } from "#sdk/gen/orders/v1/order_pb";

/** A goods line as it was ordered; quantities are thousandths of a unit. */
export type OrderedLine = { lineId: string; lineNumber: number; orderedQuantityMilli: bigint };

export type DeliveredLineIssue =
  "invalid_quantity" | "damage_exceeds_delivered" | "reservation_required" | "refusal_reason_required";

type LineEdit = Partial<
  Pick<ConsignmentDeliveredLine, "shortageQuantityMilli" | "damagedQuantityMilli" | "refusedQuantityMilli">
>;

/** Everything has arrived as ordered, until somebody says otherwise. */
export const initialDeliveredLines = (ordered: readonly OrderedLine[]): ConsignmentDeliveredLine[] =>
  ordered.map(({ lineId, lineNumber, orderedQuantityMilli }) =>
    create(ConsignmentDeliveredLineSchema, { lineId, lineNumber, deliveredQuantityMilli: orderedQuantityMilli }),
  );

/**
 * Looks at the three deviations alone; a line whose delivered quantity does not add up is not a
 * deviation here.
 */
export const hasLineDeviation = (line: ConsignmentDeliveredLine): boolean =>
  line.shortageQuantityMilli > 0n || line.damagedQuantityMilli > 0n || line.refusedQuantityMilli > 0n;

/** Damaged goods have been delivered; missing and refused ones have not. */
export function applyDeliveredLineEdit(
  { orderedQuantityMilli }: OrderedLine,
  current: ConsignmentDeliveredLine,
  edit: LineEdit,
): ConsignmentDeliveredLine {
  // The edit goes in first, so fields it leaves out keep their current quantity in the sum below.
  const next = { ...current, ...edit };
  // With 10,000 ordered, 2,000 missing and 1,000 refused, 7,000 remain. More missing than ordered
  // gives a negative number, which validation reports as `invalid_quantity`.
  const deliveredQuantityMilli = orderedQuantityMilli - next.shortageQuantityMilli - next.refusedQuantityMilli;
  return { ...next, deliveredQuantityMilli };
}

export function validateDeliveredLine(
  { orderedQuantityMilli: ordered }: OrderedLine,
  line: ConsignmentDeliveredLine,
): DeliveredLineIssue[] {
  const {
    deliveredQuantityMilli: delivered,
    shortageQuantityMilli: shortage,
    damagedQuantityMilli: damaged,
    refusedQuantityMilli: refused,
  } = line;
  const isNegative = [delivered, shortage, damaged, refused].some((quantity) => quantity < 0n);
  // The checks are independent, so one line can have several issues, and they come out in this
  // order. Damage is left out of the balance because it is part of the delivered quantity.
  const checks: [boolean, DeliveredLineIssue][] = [
    [ordered <= 0n || isNegative || delivered + shortage + refused !== ordered, "invalid_quantity"],
    [damaged > delivered, "damage_exceeds_delivered"],
    [hasLineDeviation(line) && !line.reservationText.trim(), "reservation_required"],
    [refused > 0n && !line.refusalReason.trim(), "refusal_reason_required"],
  ];
  return checks.flatMap(([isWrong, issue]) => (isWrong ? [issue] : []));
}

/** What is wrong, by line number; lines that are right are not in it. */
export function validateDeliveredLines(
  ordered: readonly OrderedLine[],
  lines: readonly ConsignmentDeliveredLine[],
): Map<number, DeliveredLineIssue[]> {
  const issues = new Map<number, DeliveredLineIssue[]>();
  for (const line of ordered) {
    const delivered = lines.find(({ lineId }) => lineId === line.lineId);
    // An ordered line without a delivered counterpart is an issue of its own.
    const found = delivered ? validateDeliveredLine(line, delivered) : (["invalid_quantity"] as const);
    if (found.length > 0) issues.set(line.lineNumber, [...found]);
  }
  // When the counts are equal and ids are unique, an unknown line implies a missing ordered one,
  // which the loop above has already reported.
  if (lines.length !== ordered.length) {
    for (const { lineId, lineNumber } of lines) {
      if (ordered.some((line) => line.lineId === lineId)) continue;
      // Appends, because an ordered line with the same number may already have issues.
      issues.set(lineNumber, [...(issues.get(lineNumber) ?? []), "invalid_quantity"]);
    }
  }
  return issues;
}
