/*
 * Builds the notification preferences that a workspace starts with. Rows of a table name the kinds
 * of notice, one set for everybody and further ones by workspace type. usualPreferences joins both
 * sets and spreads a row's category and canDisable flag over its channels. A fleet gets twelve
 * entries, a business or a driver seven, and a type without rows of its own the six common ones.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import type { OrganizationType } from "#auth-config";
import type { NotificationPreferenceSchema } from "#sdk/gen/communications/v1/notifications_pb";

type Row = [key: string, category: string, canDisable: boolean, channels: string[]];

const EVERYONE: Row[] = [
  ["orders", "service", false, ["push", "email", "sms", "whatsapp"]],
  ["general", "service", true, ["push", "email"]],
  ["lifecycle_service", "service", true, ["push", "email"]],
  ["announcements", "service", true, ["push", "email"]],
  ["marketing", "marketing", true, ["push", "email"]],
  ["incentive", "incentive", true, ["push", "email"]],
];

/**
 * Stands apart because fleets and drivers share this row.
 */
const MARKETPLACE: Row = ["marketplace_demand", "service", true, ["push", "email", "sms", "whatsapp"]];

const FLEETS: Row[] = [
  ["fleet_booking", "service", true, ["push", "email"]],
  ["fleet_billing", "service", true, ["email"]],
  MARKETPLACE,
  ["fleet_new_orders", "service", true, ["push", "email"]],
  ["fleet_my_order_status", "service", true, ["push"]],
  ["fleet_all_order_status", "service", true, ["push"]],
];

const BY_WORKSPACE: Partial<Record<OrganizationType, Row[]>> = {
  fleet: FLEETS,
  business: [["facility_bookings", "service", true, ["push", "email"]]],
  driver: [MARKETPLACE],
};

/** What a user hears of while he has changed nothing: everything but advertising. */
export function usualPreferences(type: OrganizationType): MessageInitShape<typeof NotificationPreferenceSchema>[] {
  // The category alone decides whether a channel starts enabled, so marketing and incentive begin
  // switched off although both list push and email.
  return [...EVERYONE, ...(BY_WORKSPACE[type] ?? [])].map(([key, category, canDisable, channels]) => ({
    key,
    category,
    canDisable,
    channels: channels.map((channel) => ({ channel, canDisable, enabled: category === "service" })),
  }));
}
