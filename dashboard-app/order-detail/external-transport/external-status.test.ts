/*
 * Checks how link status, order status and phone number together decide the status key and whether
 * a proof can be asked for.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  ExternalTransportExecutionSchema,
  ExternalTransportStatus as Status,
} from "#sdk/gen/communications/v1/external_transport_pb";
import { canRequestProof, externalStatusKey } from "./external-status";

// Rows two to four each change one thing about the first, and each time the proof is refused. The
// last shows that "unknown" is not a final status, so asking stays possible.
it.each([
  [Status.ACTIVE, OrderStatus.COMPLETED, "+49151", "connected", true],
  [Status.ACTIVE, OrderStatus.IN_TRANSIT, "+49151", "connected", false],
  [Status.ACTIVE, OrderStatus.COMPLETED, "", "connected", false],
  [Status.CLAIMED, OrderStatus.COMPLETED, "+49151", "claimed", false],
  [1 as Status, OrderStatus.COMPLETED, "+49151", "unknown", true],
])("link %s of an order %s, phone %j: %s, proof can be asked for: %s", (status, orderStatus, phone, key, can) => {
  const execution = create(ExternalTransportExecutionSchema, { status, order: { status: orderStatus } });
  expect(externalStatusKey(execution)).toBe(key);
  expect(canRequestProof(execution, phone)).toBe(can);
});
