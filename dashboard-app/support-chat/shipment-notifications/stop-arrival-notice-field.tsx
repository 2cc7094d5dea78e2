/*
 * Draws the checkbox that says whether somebody at one stop is told of the driver's arrival, with
 * a line beneath that explains its state. The visibility hook decides whether it appears, and the
 * profile query brings the settings of the organization or the customer. These become a rule, and
 * the rule with the stop's own mode becomes the state shown. The mode is not kept here: a click is
 * turned into a mode and handed to onModeChange.
 */
import { useQuery } from "@tanstack/react-query";
import { useId } from "react";
import { useOnboardingStatus } from "#app/runtime";
import { joinFacts, joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Label, Skeleton } from "#ui/foundation";
import {
  type ArrivalNoticeRule,
  arrivalNoticeRuleFor,
  type NoticeContact,
  type StopArrivalNoticeState,
  type StopKind,
  type StopNoticeMode,
  stopArrivalNoticeMode,
  stopArrivalNoticeState,
} from "./arrival-rule";
import { notificationProfileQuery } from "./notification-queries";
import { useShipmentNotificationVisibility } from "./use-shipment-notification-visibility";

type Customers = {
  /** The fleet's customer at this stop, else that of the whole order. */
  accountId?: string | undefined;
  accountName?: string | undefined;
  orderAccountId?: string | undefined;
  orderAccountName?: string | undefined;
};

type StopArrivalNoticeFieldProps = Customers & {
  contact: NoticeContact;
  stopKind: StopKind;
  mode: StopNoticeMode;
  onModeChange: (mode: StopNoticeMode) => void;
};

/** Says whether somebody at a stop hears that the driver is coming, and lets that be changed for this stop. */
export function StopArrivalNoticeField({
  contact,
  stopKind,
  mode,
  onModeChange,
  ...customers
}: StopArrivalNoticeFieldProps) {
  const t = useTranslations("deliveryModal.arrivalNotice");
  const id = useId();
  const { orgType, visible, locked } = useShipmentNotificationVisibility();
  const organizationId = useOnboardingStatus().data?.activeOrganizationId ?? "";
  // Empty strings must fall through, hence || and not ??. With accountId "" and orderAccountId
  // "c7" a fleet asks for "c7"; a business gets "", which stands for the organization itself.
  const crmAccountId = orgType === "fleet" ? customers.accountId || customers.orderAccountId || "" : "";
  const isShown = visible && !locked && orgType !== undefined;
  // The query waits while the field is hidden or no organization is active. It stands above the
  // early return because hooks must run in the same order on each render.
  const { data, isError } = useQuery({
    ...notificationProfileQuery(organizationId, crmAccountId),
    enabled: isShown && organizationId !== "",
  });
  const detailOf = useNoticeDetail(customers);
  if (!isShown || isError) return null;

  // Undefined until the profile is there; the checkbox is then disabled and a skeleton takes the
  // place of the text.
  const rule = data && arrivalNoticeRuleFor(data, { crmAccountId }, orgType);
  const state = rule && stopArrivalNoticeState(rule, mode, contact, {}, stopKind);
  // Spaces alone do not count as a contact. With neither phone nor email the box is unchecked and
  // disabled, whatever the rule says.
  const hasContact = Boolean(contact.phone?.trim() || contact.email?.trim());
  return (
    <div className="flex items-start gap-3">
      <Checkbox
        id={id}
        aria-describedby={`${id}-detail`}
        checked={Boolean(state?.checked && hasContact)}
        disabled={!state || !hasContact}
        onCheckedChange={(checked) => rule && onModeChange(stopArrivalNoticeMode(checked, rule, stopKind))}
        className="mt-0.5"
      />
      <div className="min-w-0 text-sm">
        <Label htmlFor={id} className="text-sm">
          {t("label")}
        </Label>
        <div id={`${id}-detail`} className="text-trovela-grey">
          {rule && state ? detailOf({ rule, state, stopKind, orgType, hasContact }) : <Skeleton className="h-5 w-48" />}
        </div>
      </div>
    </div>
  );
}

type Notice = {
  rule: ArrivalNoticeRule;
  state: StopArrivalNoticeState;
  stopKind: StopKind;
  orgType: "business" | "fleet";
  hasContact: boolean;
};

function useNoticeDetail({ accountId, accountName, orderAccountName }: Customers) {
  const t = useTranslations("deliveryModal.arrivalNotice");
  const tChannel = useTranslations("shipmentNotifications.channel");

  function sourceText({ source }: StopArrivalNoticeState): string {
    if (source === "customer") {
      // The id decides whose name is used: a stop with its own customer but no accountName gets
      // the general wording, not the name of the order's customer.
      const customer = (accountId ? accountName : orderAccountName) || t("source.thisCustomer");
      return t("source.customer", { customer });
    }
    if (source === "fleet_default") return t("source.fleetDefault");
    return t(source === "own" ? "source.own" : "source.stop");
  }

  // The order of the checks matters: no contact at all comes before a contact missing for the
  // channels, and a stop switched off comes before reasons that lie in the rule. A rule that is
  // enabled but leaves the box unchecked ends at the text for the stop kind.
  return ({ rule, state, stopKind, orgType, hasContact }: Notice): string => {
    const channels = (names: ArrivalNoticeRule["channels"]) => joinWords(names.map((name) => tChannel(name)));
    if (!hasContact) return t("missingContact");
    if (state.state === "missing_contact") {
      return state.missing === "email" ? t("missingEmail") : t("missingPhone", { channels: channels(rule.channels) });
    }
    if (state.checked) {
      const detail = t("detail", { minutes: state.leadMinutes, channels: channels(state.channels) });
      return joinFacts([detail, sourceText(state)]);
    }
    if (state.state === "off") return t("offForStop");
    if (rule.enabled) return t("notForStopKind", { kind: stopKind });
    return t(orgType === "business" ? "ruleOffOwn" : "ruleOff");
  };
}
