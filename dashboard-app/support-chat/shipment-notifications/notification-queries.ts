import { createClient } from "@connectrpc/connect";
import { queryOptions } from "@tanstack/react-query";
import { communicationsTransport as transport } from "#app/runtime";
import {
  ShipmentNotificationService,
  ShipmentNotificationSubjectKind,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";

const STALE_MS = 60_000;
const notifications = createClient(ShipmentNotificationService, transport);

const { CRM_ACCOUNT, ORGANIZATION } = ShipmentNotificationSubjectKind;

/** The organization itself, or one of its customers. */
export const notificationSubject = (crmAccountId = "") => ({
  kind: crmAccountId ? CRM_ACCOUNT : ORGANIZATION,
  crmAccountId,
});

/** What an organization has settled for its shipments, or for those of one of its customers. */
export const notificationProfileQuery = (organizationId: string, crmAccountId = "") =>
  queryOptions({
    queryKey: ["communications", "shipment-notifications", organizationId, crmAccountId || "organization"],
    queryFn: ({ signal }) =>
      notifications.getShipmentNotificationProfile({ subject: notificationSubject(crmAccountId) }, { signal }),
    staleTime: STALE_MS,
    meta: { silent: true },
  });
