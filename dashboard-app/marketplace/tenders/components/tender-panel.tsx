/*
 * Puts together the whole view of one invitation. The status is derived from the invitation and
 * the clock, the terms gate from the invitation alone; while the gate holds, the gate component
 * takes the place of the bid form. The form passes its price field and deviation to a render
 * function, which lets the lot list stand among the other sections. One action runner is shared by
 * all parts that send something, so each sees the pending state and the failure of the others.
 */
import { timestampMs } from "@bufbuild/protobuf/wkt";
import { Info, X } from "lucide-react";
import { type ReactNode, useState } from "react";
import { OrderProgressSegments } from "#app/order-detail/components";
import { useNow } from "#app/runtime";
import { type TenderInvitation, TenderStatus } from "#sdk/gen/orders/v1/tender_pb";
import { joinFacts, joinWords } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, cn } from "#ui/foundation";
import { useTenderInvitationAction } from "../data/use-tender-action";
import { useTenderConditionRows, useTenderConditions, useTenderText } from "../data/use-tender-conditions";
import { useTenderInvitation } from "../data/use-tender-invitation";
import { formatTimestampDay } from "../rules/calendar-date";
import {
  type TenderStatusView,
  tenderDeadlineLabel,
  tenderInvitationStatusView,
  tenderTermsGate,
} from "../rules/invitation-status";
import { commonLotValues, tenderLotNoun } from "../rules/lot-fields";
import { tenderToneClasses } from "../rules/tender-tones";
import { TenderBidForm } from "./tender-bid-form";
import { TenderConditionList } from "./tender-condition-list";
import { TenderCounterOfferNotice } from "./tender-counter-offer-notice";
import { TenderDeclineDialog } from "./tender-decline-dialog";
import { TenderDocumentsSection } from "./tender-documents-section";
import { TenderFailureText } from "./tender-failure-text";
import { TenderLotList } from "./tender-lot-list";
import { TenderQuestionsSection } from "./tender-questions-section";
import { TenderSection } from "./tender-section";
import { TenderTermsGate } from "./tender-terms-gate";

type TenderPanelProps = { organizationId: string; invitation: TenderInvitation; onClose: () => void };

/** Everything about one tender, with the offer that can be made in it. */
export function TenderPanel({ organizationId, invitation, onClose }: TenderPanelProps) {
  const t = useTranslations("tenders.invitation");
  const nowMs = useNow();
  const status = tenderInvitationStatusView(invitation, nowMs);
  const gate = tenderTermsGate(invitation);
  const client = useTenderInvitation(organizationId, invitation.tenderId);
  // The single runner for gate, form, counter-offers, questions and declining. As its failure is
  // visible to all of them, places that show it filter by action kind.
  const action = useTenderInvitationAction(client);
  const rows = useTenderConditionRows(invitation);
  const priceLine = usePriceLine(invitation);
  // Lives above both branches, as does the dialog itself: declining can be started from the gate
  // or the form, and the dialog stays mounted if the invitation moves from one to the other.
  const [isDeclining, setIsDeclining] = useState(false);
  const { lots, attachments } = invitation;
  // The deadline is judged against `nowMs`, so asking can end while the loaded status still says
  // `OPEN`. This governs new questions only; those already asked stay readable.
  const mayAsk =
    invitation.status === TenderStatus.OPEN && status.phase !== "declined" && status.deadline.state !== "passed";

  // Built once for both branches. With the gate it stands above the terms; otherwise it is placed
  // inside the form's render function, next to the sections.
  const header = <TenderHeader invitation={invitation} status={status} onClose={onClose} />;
  const shared = { invitation, client, action };
  const onDecline = () => {
    // The runner keeps its last failure, so an old one would still be there when the dialog opens.
    action.clearFailure();
    setIsDeclining(true);
  };
  // In the form branch the header, the counter-offer notices and their failure text stand outside
  // the scrolling element and stay in view while the sections move. Conditions, lots and documents
  // are left out with their headings when they have no entries. The failure row is hidden by
  // `empty:hidden`, since `TenderFailureText` renders nothing for other kinds and the border would
  // otherwise remain.
  return (
    <>
      {gate.gated ? (
        <>
          {header}
          <TenderTermsGate
            {...shared}
            gate={gate}
            canDecline={status.canDecline}
            onDecline={onDecline}
            onClose={onClose}
          />
        </>
      ) : (
        <TenderBidForm
          organizationId={organizationId}
          {...shared}
          status={status}
          onDecline={onDecline}
          onClose={onClose}
        >
          {({ priceField, deviation }) => (
            <>
              {header}
              {status.openCounterOffers.map((counterOffer) => (
                <TenderCounterOfferNotice key={counterOffer.id} {...shared} counterOffer={counterOffer} />
              ))}
              {/* The notice goes when somebody else has answered first; why this answer did not count stays. */}
              <div className="shrink-0 border-b px-6 py-3 empty:hidden">
                <TenderFailureText failure={action.failure} kinds={["acceptCounterOffer", "declineCounterOffer"]} />
              </div>
              <div className="thin-scrollbar min-h-0 flex-1 overflow-y-auto px-6">
                <TenderNotes invitation={invitation} />
                {rows.length > 0 && (
                  <TenderSection title={t("conditions.title")}>
                    <TenderConditionList rows={rows} variant="drawer" />
                  </TenderSection>
                )}
                {lots.length > 0 && (
                  <TenderSection title={t("lots.title", { noun: tenderLotNoun(lots) })} note={priceLine}>
                    {invitation.sealedPrices && (
                      <p className="mb-3 flex gap-2 rounded-md bg-sky-surface p-3 text-sky-text text-xs">
                        <Info aria-hidden="true" className="size-4 shrink-0" />
                        {t("lots.sealed", { owner: invitation.ownerDisplayName })}
                      </p>
                    )}
                    <TenderLotList invitation={invitation} status={status} priceField={priceField} />
                    {deviation}
                  </TenderSection>
                )}
                {attachments.length > 0 && <TenderDocumentsSection attachments={attachments} client={client} />}
                <TenderQuestionsSection {...shared} mayAsk={mayAsk} />
              </div>
            </>
          )}
        </TenderBidForm>
      )}
      <TenderDeclineDialog open={isDeclining} onOpenChange={setIsDeclining} client={client} action={action} />
    </>
  );
}

type TenderHeaderProps = { invitation: TenderInvitation; status: TenderStatusView; onClose: () => void };

function TenderHeader({ invitation, status, onClose }: TenderHeaderProps) {
  // The status label key is resolved from `tenders`, one level above the namespace the panel uses,
  // so narrowing this one would break the badge text.
  const t = useTranslations("tenders");
  const tScreen = useTranslations("tenderScreen");
  const tCommon = useTranslations("common");
  const write = useTenderText();
  const locale = useLocale();
  const { number, ownerDisplayName, invitedAt, publicTitle } = invitation;
  // One tone colours the top bar, the badge and the progress segments, so the three agree.
  const tone = tenderToneClasses(status.tone);
  // Can come out empty, and then the deadline badge is left out.
  const deadline = write(tenderDeadlineLabel(status.deadline, locale));
  // Stays `undefined` without a timestamp, so no date is formatted from a missing value.
  const invited = invitedAt && tScreen("invitedOn", { date: formatTimestampDay(invitedAt, locale) });
  return (
    <header className="shrink-0">
      <div className={cn("flex min-h-14 flex-wrap items-center gap-2 border-b py-2 ps-6 pe-4", tone.toneClass)}>
        <Badge data-testid="tender-status-badge" data-tone={status.tone} className={tone.badgeClass}>
          {t(status.labelKey)}
        </Badge>
        {deadline && <Badge variant="outline">{deadline}</Badge>}
        <Button variant="ghost" size="icon" aria-label={tCommon("close")} className="ms-auto size-9" onClick={onClose}>
          <X aria-hidden="true" className="size-5" />
        </Button>
      </div>
      <div className="border-trovela-creme border-b px-6 pt-3 pb-4">
        <OrderProgressSegments {...status.progress} progressClass={tone.progressClass} className="mb-3" />
        <p className="font-semibold text-xl">{publicTitle}</p>
        <p className="text-sm text-trovela-grey">{joinFacts([number, ownerDisplayName, invited])}</p>
      </div>
    </header>
  );
}

/** What a price is for, and who sees it. */
function usePriceLine({ lots, ownerDisplayName: owner, sealedPrices }: TenderInvitation): string {
  const t = useTranslations("tenders.invitation.lots");
  const conditions = useTenderConditions();
  const common = commonLotValues(lots);
  // Without a common unit the phrase is dropped, rather than leaving a label around nothing.
  const unit = common.priceUnit ? t("unitNet", { unit: conditions.priceUnit(common.priceUnit) }) : "";
  // With sealed prices the part on who sees them is dropped here; the panel then explains it in
  // the notice above the lots.
  return joinWords([unit, conditions.costs(common), !sealedPrices && t("visibleTo", { owner })]);
}

function TenderNotes({ invitation: { publicDescription, notes } }: { invitation: TenderInvitation }): ReactNode {
  const t = useTranslations("tenders.invitation.notes");
  const locale = useLocale();
  // A description of blanks alone counts as none. If there are no notes either, the section goes
  // together with its title.
  const description = publicDescription.trim();
  if (!description && notes.length === 0) return null;
  // Creation time in milliseconds, so smaller is older. A note without a timestamp gets 0 and
  // comes before the dated ones: times of 200, none and 100 are shown as none, 100, 200. Sorting
  // makes a copy, because the invitation can be the very object held in the query cache.
  const age = ({ createdAt }: (typeof notes)[number]) => (createdAt ? timestampMs(createdAt) : 0);
  return (
    <TenderSection title={t("title")}>
      {description && <p className="whitespace-pre-line">{description}</p>}
      {notes
        .toSorted((a, b) => age(a) - age(b))
        .map(({ id, body, createdAt }) => (
          <div key={id} className="mt-3">
            <p className="font-medium">
              {createdAt ? t("update", { date: formatTimestampDay(createdAt, locale) }) : t("updateUndated")}
            </p>
            <p className="whitespace-pre-line">{body}</p>
          </div>
        ))}
    </TenderSection>
  );
}
