/*
 * Condenses a tender invitation into a card that fits among orders. Values shared by the lots are
 * shown once; where there is no shared value, the differing texts of the lots are joined. The
 * status, worked out from the invitation and the current time, decides the badge, the deadline
 * text and the label of the button. Card and button both lead to onOpen with the tender id.
 */
import { DispatchOrderCardFrame } from "#app/dispatch/board/components";
import { vehicleTypeIconSrc } from "#app/fleet/vehicle-types";
import { useVehicleTypeCard } from "#app/order-detail/components";
import { useNow } from "#app/runtime";
import { type TenderInvitation, TenderLotKind } from "#sdk/gen/orders/v1/tender_pb";
import { joinFacts, joinWords } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";
import { useTenderConditions } from "../data/use-tender-conditions";
import { formatCalendarDate, formatMoment, isValidDate } from "../rules/calendar-date";
import { type TenderDeadline, tenderInvitationStatusView, tenderTermsGate } from "../rules/invitation-status";
import { commonLotValues, tenderLotNoun } from "../rules/lot-fields";
import { lotRouteSummary } from "../rules/lot-route";

type TenderInvitationCardProps = {
  view: TenderInvitation;
  isSelected: boolean;
  onOpen: (tenderId: string) => void;
};

/**
 * Drops empty texts and repeats, and keeps the order of first appearance: "A", "", "B", "A" gives
 * "A / B".
 */
const distinct = (texts: readonly string[]) => [...new Set(texts.filter(Boolean))].join(" / ");

/** A tender among the orders: what it asks for, until when, and whether it waits for this carrier. */
export function TenderInvitationCard({ view: invitation, isSelected, onOpen }: TenderInvitationCardProps) {
  const t = useTranslations("tenders.invitation.card");
  const tTender = useTranslations("tenders");
  const tScreen = useTranslations("tenderScreen");
  const tOrigin = useTranslations("ordersList.originBadge");
  const conditions = useTenderConditions();
  const locale = useLocale();
  // Derived from the current time on each render and not stored, so the phase and deadline follow
  // the clock that useNow supplies.
  const status = tenderInvitationStatusView(invitation, useNow());
  const { lots, lotCount, tenderId, publicTitle } = invitation;
  const isGated = tenderTermsGate(invitation).gated;
  const common = commonLotValues(lots);
  const vehicleType = useVehicleTypeCard(common.vehicleTypeId);
  // Set for a tender with exactly one lot, which can show its own route and date; with several
  // lots a summary takes their place.
  const only = lots.length === 1 ? lots[0] : undefined;
  const open = () => onOpen(tenderId);

  // The gate must be asked first, or the route of a confidential tender would be written out. Its
  // count comes from lotCount and not from the length of the list.
  const line = (() => {
    if (isGated) return t("confidential", { count: lotCount });
    if (only) {
      const route = lotRouteSummary(only);
      return joinFacts([route.route, conditions.write(route.stops)]);
    }
    return tScreen("lotSummary", { count: lots.length, noun: tenderLotNoun(lots) });
  })();
  // An icon needs a vehicle type that the lots share and whose card is at hand; otherwise the name
  // stands alone.
  const vehicle = common.vehicleTypeId
    ? { name: conditions.vehicles(common, lots.length, lots), iconSrc: vehicleType && vehicleTypeIconSrc(vehicleType) }
    : { name: distinct(lots.map(conditions.vehicleName)) };
  // A single one-off lot with a valid date shows that date. Otherwise the shared schedule is used,
  // and || lets an empty one fall through to the distinct schedules of the lots.
  const when =
    only?.kind === TenderLotKind.ONE_OFF && isValidDate(only.serviceDate)
      ? formatCalendarDate(only.serviceDate, locale)
      : conditions.scheduleLine(common) || distinct(lots.map(conditions.scheduleLine));
  const unit = common.priceUnit ? conditions.priceUnit(common.priceUnit) : "";
  // Where no bid is possible the card only offers to view. An open counter-offer overrides this
  // label on the button below.
  const answers = status.canBid ? (status.hasBids ? t("change") : t("open")) : t("view");

  // Only a passed or a still running deadline names its moment; an ended one has a fixed text, and
  // none gives an empty string.
  function deadlineText(deadline: TenderDeadline): string {
    if (deadline.state === "none") return "";
    if (deadline.state === "ended") return tTender("deadline.ended");
    const at = formatMoment(deadline.dueAt, locale);
    return deadline.state === "passed" ? tTender("deadline.passed", { at }) : t("deadline", { at });
  }

  // The price unit appears only in the tooltip of the schedule line, so a tender without a
  // schedule does not show it.
  return (
    <DispatchOrderCardFrame
      isSelected={isSelected}
      strip
      stripClassName="bg-trovela-navy text-white"
      activateLabel={t("openLabel", { title: publicTitle })}
      onActivate={open}
      header={
        <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2 gap-y-0.5">
          <span className="font-semibold text-xs">{t("label")}</span>
          {status.phase !== "open" && (
            <Badge className="border-white/40 bg-transparent text-white">{tTender(status.labelKey)}</Badge>
          )}
          <span className="ms-auto text-xs tabular-nums">{deadlineText(status.deadline)}</span>
        </div>
      }
      vehicle={vehicle}
      origin={tOrigin("platform")}
      action={{ label: status.openCounterOffers.length > 0 ? t("counterOffer") : answers, onClick: open }}
    >
      <p className="truncate font-semibold" title={publicTitle}>
        {publicTitle}
      </p>
      <p className="truncate text-trovela-grey text-xs">{line}</p>
      {when && (
        <p className="truncate text-xs" title={joinWords([when, unit])}>
          {when}
        </p>
      )}
    </DispatchOrderCardFrame>
  );
}
