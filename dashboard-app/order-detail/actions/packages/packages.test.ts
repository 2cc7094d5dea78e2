/*
 * Checks the label rows and the scan table against orders and events built from the generated
 * schemas. Both tests call the exported functions directly, without drawing anything.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import {
  OrderSchema,
  PackageProofExceptionCode,
  PackageScanEventSchema,
  PackageScanKind,
} from "#sdk/gen/orders/v1/order_pb";
import { packageLabelItems } from "./package-labels";
import { packageScansCsv } from "./package-scans";

it("labels the goods that have a barcode", () => {
  // Used twice below, behind a line with a blank barcode. The array match also checks the length,
  // so that blank line must be gone, yet the keys start at 4001-1 because it still counts as
  // position 0.
  const line = { marksOrBarcode: " 4001 ", quantity: "2", unit: "Stück" };
  const order = create(OrderSchema, {
    id: "o1",
    pickup: { address: " " },
    dropoff: { address: "Kaiserstraße 71, Bonn" },
    shipmentDetails: { lines: [{ marksOrBarcode: " " }, line, line] },
  });
  expect(packageLabelItems(order)).toMatchObject([
    { key: "4001-1", quantity: "2 Stück", routeLabel: "Kaiserstraße 71, Bonn" },
    { key: "4001-2" },
  ]);
});

it("lists scans for other programs, whose formulas it does not feed", () => {
  const events = [
    { kind: PackageScanKind.LOADED, barcodeValue: "4001", occurredAt: timestampFromDate(new Date(0)), orderId: "o2" },
    { kind: PackageScanKind.EXCEPTION, exceptionCode: PackageProofExceptionCode.DAMAGED, note: "=1+1, nass" },
  ].map((event) => create(PackageScanEventSchema, event));
  // A translator that returns its key makes the expected cells independent of any language.
  const csv = packageScansCsv("o1", events, ((key: string) => key) as never);
  expect(csv.split("\n").slice(1)).toEqual([
    ",o2,1970-01-01T00:00:00.000Z,kind.load,4001,,,,,,,",
    `,o1,,exception.damaged,,,,exception.damaged,,,,"'=1+1, nass"`,
    "",
  ]);
});
