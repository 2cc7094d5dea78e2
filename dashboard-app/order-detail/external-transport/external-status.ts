import { orderStatusKeyOfEnum } from "#app/orders";
import {
  type ExternalTransportExecution,
  ExternalTransportStatus,
} from "#sdk/gen/communications/v1/external_transport_pb";

/** Last part of the keys `externalTransport.status`. */
export type ExternalStatusKey = "invited" | "connected" | "completed" | "revoked" | "claimed" | "unknown";

const keys: Record<ExternalTransportStatus, ExternalStatusKey> = {
  [ExternalTransportStatus.UNSPECIFIED]: "unknown",
  [ExternalTransportStatus.INVITED]: "invited",
  [ExternalTransportStatus.ACTIVE]: "connected",
  [ExternalTransportStatus.COMPLETED]: "completed",
  [ExternalTransportStatus.REVOKED]: "revoked",
  [ExternalTransportStatus.CLAIMED]: "claimed",
};

export const externalStatusKey = (execution: ExternalTransportExecution | undefined): ExternalStatusKey =>
  (execution && keys[execution.status]) ?? "unknown";

const FINAL: readonly ExternalStatusKey[] = ["completed", "revoked", "claimed"];

/** Whether an outside driver can still be asked for his proof: the order is done, his link is not. */
export function canRequestProof(execution: ExternalTransportExecution | undefined, phone: string): boolean {
  const { order } = execution ?? {};
  if (!phone || !order || FINAL.includes(externalStatusKey(execution))) return false;
  return orderStatusKeyOfEnum(order.status) === "completed";
}
