/*
 * Reads, updates and resets notification profiles over Connect RPC. Each call names its subject
 * through notificationSubject, and update and reset rebuild their answers in the shape of the read
 * response, so the result of any of the three fits the same cache entry.
 */
import { create } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { communicationsTransport } from "#app/runtime";
import { notificationSubject } from "#app/support-chat/shipment-notifications";
import {
  type GetShipmentNotificationProfileResponse,
  GetShipmentNotificationProfileResponseSchema,
  ShipmentNotificationService,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";
import { type NotificationProfileForm, toNotificationProfile } from "../rules/profile-form";

const service = createClient(ShipmentNotificationService, communicationsTransport);

/** A profile as the query cache keeps it. */
export type StoredProfile = GetShipmentNotificationProfileResponse;

/** Changes what people hear of shipments. All answer what holds from now on. */
export const shipmentNotificationClient = {
  read: (crmAccountId: string): Promise<StoredProfile> =>
    service.getShipmentNotificationProfile({ subject: notificationSubject(crmAccountId) }),

  // expectedVersion has to be the version of the profile on which the form is based, as a stale
  // one can be refused as a version mismatch.
  async update(crmAccountId: string, form: NotificationProfileForm, expectedVersion: bigint): Promise<StoredProfile> {
    const { profile, version } = await service.updateShipmentNotificationProfile({
      subject: notificationSubject(crmAccountId),
      profile: toNotificationProfile(form),
      expectedVersion,
    });
    return create(GetShipmentNotificationProfileResponseSchema, { profile, version, inheritsDefault: false });
  },

  // The answer's effective profile is what holds after the reset; version 0n and inheritsDefault
  // mark it as not the subject's own.
  async reset(crmAccountId: string): Promise<StoredProfile> {
    const { effective } = await service.resetShipmentNotificationProfile({
      subject: notificationSubject(crmAccountId),
    });
    return create(GetShipmentNotificationProfileResponseSchema, {
      profile: effective,
      version: 0n,
      inheritsDefault: true,
    });
  },
};
