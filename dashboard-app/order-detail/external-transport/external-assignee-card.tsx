/*
 * Shows who outside the platform carries an order, either as a short note once he has claimed it
 * or as a full card with contact, link status and actions. The components hold no state of their
 * own: data, progress flags and handlers come in as props, and the link's status and the right to
 * ask for a proof are derived from the execution by external-status. A handler that is not passed
 * hides its button, while the flags merely disable buttons or change their look. Both cards write
 * vehicle and price with the same summary hook.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Mail, Phone, RotateCw } from "lucide-react";
import type { ReactNode } from "react";
import { formatLicensePlate } from "#app/fleet/vehicle-types";
import { dateFormats, formatMoneyValue } from "#app/runtime";
import { formatPhoneNumber } from "#app/runtime/phones";
import { useWhatsAppDeliveryEnabled } from "#app/session/notification-preferences";
import type { ExternalTransportExecution } from "#sdk/gen/communications/v1/external_transport_pb";
import type { ExternalAssignee } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, cn, Spinner } from "#ui/foundation";
import { canRequestProof, type ExternalStatusKey, externalStatusKey } from "./external-status";

/** The vehicle and the agreed price of somebody who drives for the fleet from outside. */
function useAssigneeSummary(): (assignee: ExternalAssignee) => string {
  const t = useTranslations("orderSheet.externalTransport");
  const locale = useLocale();
  // The hook returns a formatter, so translations and locale are read once per render and the
  // assignee is passed in afterwards.
  return ({ vehiclePlate, vehiclePlateCountry, trailerPlate, trailerPlateCountry, agreedPrice }) => {
    // A missing plate stays empty here and is filtered out below, so that no lone slash appears
    // between vehicle and trailer.
    const plates = [
      vehiclePlate && formatLicensePlate(vehiclePlate, vehiclePlateCountry),
      trailerPlate && formatLicensePlate(trailerPlate, trailerPlateCountry),
    ];
    // No price and a price of zero are treated alike: neither is mentioned.
    const hasPrice = (agreedPrice?.amountCents ?? 0n) > 0n;
    const price = hasPrice && t("netPrice", { price: formatMoneyValue(agreedPrice, locale) });
    return joinFacts([plates.filter(Boolean).join(" / "), price]);
  };
}

type ClaimedTransportCardProps = { assignee: ExternalAssignee; footer?: ReactNode };

/** Who has taken the order over into his own workspace. */
export function ClaimedTransportCard({ assignee, footer }: ClaimedTransportCardProps) {
  const t = useTranslations("orderSheet.externalTransport");
  const summary = useAssigneeSummary()(assignee);
  // The company comes before the name here, the other way round than in ExternalAssigneeCard.
  return (
    <div className="flex flex-col gap-1 text-sm">
      <p className="text-trovela-grey text-xs">{t("claimedTitle")}</p>
      <p className="font-semibold">{assignee.company || assignee.name || t("unknownDriver")}</p>
      {summary && <p className="text-trovela-grey">{summary}</p>}
      {footer}
    </div>
  );
}

export type ExternalAssigneeCardProps = {
  assignee: ExternalAssignee;
  /**
   * Undefined as long as nothing has been loaded; the card then relies on `assignee` and shows the
   * status "unknown".
   */
  execution?: ExternalTransportExecution | undefined;
  loading?: boolean;
  loadFailed?: boolean;
  /**
   * Only switches the label of the button from sending to sending again.
   */
  proofLinkSent?: boolean;
  requestingWhatsAppProof?: boolean;
  sendingProofLinkDisabled?: boolean;
  /**
   * False unless given: with onReassign alone the button is visible but disabled.
   */
  canReassign?: boolean;
  footer?: ReactNode;
  onRequestWhatsAppProof?: (() => void) | undefined;
  onRefresh?: (() => void) | undefined;
  onSendProofLink?: (() => void) | undefined;
  onOpenProofLinkHistory?: (() => void) | undefined;
  onReassign?: (() => void) | undefined;
};

/**
 * A status that is not listed gets the "warning" badge.
 */
const tones: Partial<Record<ExternalStatusKey, "success" | "destructive">> = {
  connected: "success",
  revoked: "destructive",
};

/** A driver or carrier outside the platform: who he is, how to reach him, how far his link has been used. */
export function ExternalAssigneeCard({
  assignee,
  execution,
  loading = false,
  loadFailed = false,
  proofLinkSent = false,
  requestingWhatsAppProof = false,
  sendingProofLinkDisabled = false,
  canReassign = false,
  footer,
  ...actions
}: ExternalAssigneeCardProps) {
  const t = useTranslations("orderSheet.externalTransport");
  const tLink = useTranslations("fleetInternalOrders.podShare");
  const locale = useLocale();
  const hasWhatsApp = useWhatsAppDeliveryEnabled();
  // The execution's assignee replaces the order's as a whole, not field by field: if its phone is
  // empty, the order's phone is not used instead.
  const { name, company, phone, email } = execution?.externalAssignee ?? assignee;
  // Without a name the company moves up into the title, and the line below leaves it out so that
  // it isn't shown twice.
  const shownName = name || company || t("unknownDriver");
  // Plates and price are taken from the order's assignee even when the execution brings its own.
  const summary = useAssigneeSummary()(assignee);
  const status = externalStatusKey(execution);
  // Empty without a phone number. The badge, the load error and refreshing depend on the number in
  // the same way, so an assignee without one shows nothing about his link.
  const lastActivity = phone && execution?.lastActivityAt;
  // The handler doubles as the flag for showing the button. It remains only if the order is
  // completed, the link is not completed, revoked or claimed, and there is a phone number.
  const requestProof = canRequestProof(execution, phone) ? actions.onRequestWhatsAppProof : undefined;
  // Refreshing by hand is offered only while there is no execution or after loading has failed.
  const refresh = phone && (loadFailed || !execution) ? actions.onRefresh : undefined;
  const { onSendProofLink, onOpenProofLinkHistory, onReassign } = actions;
  const linkClass = "inline-flex items-center gap-1.5 text-trovela-grey hover:text-trovela-navy hover:underline";

  // The phone link keeps just digits and plus signs, so "+49 (151) 23" dials +4915123 while the
  // text stays formatted. If WhatsApp delivery is off, the proof button stays in place, disabled,
  // with a line that says why.
  return (
    <div className="flex flex-col gap-2 text-sm">
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <p className="truncate font-semibold">{shownName}</p>
          {company && company !== shownName && <p className="truncate text-trovela-grey">{company}</p>}
          {summary && <p className="text-trovela-grey">{summary}</p>}
        </div>
        {phone && <Badge variant={tones[status] ?? "warning"}>{t(`status.${status}`)}</Badge>}
      </div>
      {(phone || email) && (
        <p className="flex flex-wrap gap-x-4 gap-y-1">
          {phone && (
            <a href={`tel:${phone.replace(/[^+\d]/g, "")}`} className={cn(linkClass, "tabular-nums")}>
              <Phone aria-hidden="true" className="size-3.5" />
              {formatPhoneNumber(phone)}
            </a>
          )}
          {email && (
            <a href={`mailto:${email}`} className={linkClass}>
              <Mail aria-hidden="true" className="size-3.5" />
              {email}
            </a>
          )}
        </p>
      )}
      {lastActivity && (
        <p className="text-trovela-grey text-xs">
          {t("lastActivity", {
            time: dateFormats(locale).moment(timestampDate(lastActivity)),
          })}
        </p>
      )}
      {phone && loadFailed && (
        <p role="alert" className="text-destructive">
          {t("loadFailed")}
        </p>
      )}
      {requestProof && !hasWhatsApp && <p className="text-trovela-grey text-xs">{t("whatsappUnavailable")}</p>}
      {(requestProof || refresh || onSendProofLink || onOpenProofLinkHistory || onReassign) && (
        <div className="flex flex-wrap gap-2">
          {requestProof && (
            <Button
              variant="outline"
              size="chat"
              disabled={!hasWhatsApp || requestingWhatsAppProof}
              onClick={requestProof}
            >
              {requestingWhatsAppProof && <Spinner />}
              {t("requestWhatsAppProof")}
            </Button>
          )}
          {refresh && (
            <Button variant="outline" size="chat" disabled={loading} onClick={refresh}>
              <RotateCw aria-hidden="true" className={cn(loading && "animate-spin motion-reduce:animate-none")} />
              {t("refresh")}
            </Button>
          )}
          {onSendProofLink && (
            <Button variant="outline" size="chat" disabled={sendingProofLinkDisabled} onClick={onSendProofLink}>
              {tLink(proofLinkSent ? "resendAction" : "sendAction")}
            </Button>
          )}
          {onOpenProofLinkHistory && (
            <Button variant="outline" size="chat" onClick={onOpenProofLinkHistory}>
              {tLink("historyAction")}
            </Button>
          )}
          {onReassign && (
            <Button variant="outline" size="chat" disabled={!canReassign} onClick={onReassign}>
              {t("reassign")}
            </Button>
          )}
        </div>
      )}
      {footer}
    </div>
  );
}
