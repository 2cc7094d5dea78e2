/*
 * Shows an order that was read from an e-mail and lets the user create it, dismiss it or open the
 * one already made. The conversation's attributes supply the extracted fields, the doubtful ones,
 * the confidence and the attachments, and absent values drop out of the card. Creating goes
 * through the order hand-over, which can ask for confirmation before it replaces something;
 * dismissing calls back to the parent with a note. Two things steer the display: whether an order
 * exists, and whether the conversation is resolved. Attachments keep their own state, apart from
 * the review.
 */
import { useState } from "react";
import {
  type EmailIntakeExtraction,
  emailIntakeBusinessPartner,
  emailIntakeOutcomeMessage,
  emailReviewHref,
  emailReviewOrderPrefill,
  parseEmailIntakeJson,
  parseEmailIntakeStringList,
} from "#app/order-creation/email-review";
import { prepareEmailOrder, useOrderHandover } from "#app/order-creation/handover";
import { communicationsTransport, DashboardLink, useDashboardPlatform, useSession } from "#app/runtime";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";
import { joinFacts, joinWords } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import {
  EmailIntakeAttachmentChips,
  type IntakeAttachmentState,
  presignIntakeAttachmentLinks,
} from "./email-intake-attachments";
import { InboxEventCard, InboxEventChip } from "./inbox-event-card";
import { evidenceSourceLabel, fieldIssueLabel, type IntakeEvidence, missingFieldLabels } from "./intake-labels";

/**
 * One doubtful field as it stands in the attribute's JSON. The shape is cast, not checked, so the
 * optional members get their defaults in FieldIssueLine.
 */
type FieldIssue = {
  field: string;
  stop_index?: number;
  validation?: string;
  evidence?: IntakeEvidence[];
};

/**
 * Translation keys by validation. A value outside this list is shown as uncertain.
 */
const VALIDATIONS = {
  confirmed: "validationConfirmed",
  conflicting: "validationConflicting",
  missing: "validationMissing",
  uncertain: "validationUncertain",
} as const;

/**
 * Both limits are inclusive: 0.85 reads as high, 0.84 and 0.6 as medium, 0.59 as low.
 */
const HIGH_CONFIDENCE = 0.85;
const MEDIUM_CONFIDENCE = 0.6;

type EmailReviewCardProps = {
  conversation: Conversation;
  organizationId: string;
  resolved: boolean;
  /** Where the order is that was made of the e-mail; empty without one. */
  orderHref: string;
  /** Ends the review without an order. */
  onDismiss: (note: string) => Promise<unknown>;
};

/** An order as it was read from an e-mail: what is clear, what is not, and the way to create it. */
export function EmailReviewCard({
  conversation,
  organizationId,
  resolved,
  orderHref,
  onDismiss,
}: EmailReviewCardProps) {
  const t = useTranslations("dashboardInbox.thread.emailIntake");
  const tThread = useTranslations("dashboardInbox.thread");
  const tScreen = useTranslations("inboxScreen");
  const tImport = useTranslations("dashboardPlaceOrder");
  const locale = useLocale();
  const userId = useSession().data?.user.id ?? "";
  const { attributes, id: conversationId } = conversation;
  // Reads one attribute by its short name: read("reason") looks up "email_intake.reason". An
  // absent one gives an empty string, so callers need no null checks.
  const read = (name: string) => attributes[`email_intake.${name}`]?.trim() ?? "";
  // Falls back to an empty object, which leaves out the whole field list below and still lets the
  // rest of the card render.
  const extraction = (parseEmailIntakeJson(read("extraction")) ?? {}) as EmailIntakeExtraction;
  // May be of any shape or absent, so it is tested with Array.isArray before it is listed.
  const issues = parseEmailIntakeJson(read("field_issues"));
  const missing = missingFieldLabels(parseEmailIntakeStringList(read("missing_fields")), t);
  // An absent value gives 0 and unreadable text gives NaN. Neither is greater than 0, so the
  // confidence line is left out.
  const confidence = Number(read("confidence"));
  const [isDismissing, setDismissing] = useState(false);

  const scope = { userId, organizationId };
  // Depends only on the conversation, so each render gives the same seed. The hand-over and the
  // prefill both get it and must keep sharing it.
  const stopIdSeed = `email-review-${conversationId}`;
  const handover = useOrderHandover({
    scope,
    stopIdSeed,
    href: emailReviewHref(locale, conversationId),
    keepsPage: true,
    // Passed as a function, so the prefill isn't built on each render but only when the hand-over
    // asks for it.
    prepare: () =>
      prepareEmailOrder(
        scope,
        emailReviewOrderPrefill(extraction, {
          businessPartner: emailIntakeBusinessPartner(attributes),
          driverLabel: t("driver"),
          vehicleLabel: t("vehicle"),
          idSeed: stopIdSeed,
        }),
        locale,
      ),
  });

  // Stops default to an empty list, so an order with only a pickup and a dropoff adds no stop
  // rows.
  const { pickup, dropoff, stops = [], customer, driver_assignment: driver } = extraction;
  // In the order of display, with the stops between pickup and dropoff and numbered from 1. An
  // address that is missing is spelled out, so those rows stay visible; the others give way when
  // they have no text. The driver is named only if a specific one was asked for.
  const rows = [
    [t("customer"), [customer?.name, customer?.phone, customer?.email]],
    [t("pickup"), [pickup?.address || t("missingAddress"), pickup?.contact_name]],
    ...stops.map(
      (stop, index) => [t("stopNumber", { value: index + 1 }), [stop.address || t("missingAddress")]] as const,
    ),
    [t("dropoff"), [dropoff?.address || t("missingAddress"), dropoff?.contact_name]],
    [t("schedule"), [scheduleText(extraction, locale)]],
    [t("shipment"), [extraction.shipment_summary]],
    [t("vehicle"), [extraction.vehicle_hint]],
    [t("driver"), [driver?.mode === "specific" ? driver.name : ""]],
    [t("reference"), [extraction.reference]],
    [t("notes"), [extraction.notes]],
  ] as const;
  // Joins the parts of each row and drops rows that end up empty. The labels serve as React keys,
  // which is why the stops carry their number.
  const shown = rows.map(([label, parts]) => ({ label, text: joinFacts(parts) })).filter(({ text }) => text);
  // The line for each doubtful field uses these to name where its evidence came from.
  const excerpts = { subject: read("subject"), body: read("body_excerpt") };
  // A PDF that the fleet has imported itself comes without a letter, under the file's name.
  const isImport = !excerpts.body && /\.pdf$/i.test(excerpts.subject);

  // The catch turns a failure into a message, so the last line runs in both cases and the button
  // can be used again.
  const dismiss = async () => {
    setDismissing(true);
    await onDismiss(t("dismissedNote")).catch(() => toast.error(t("dismissFailed")));
    setDismissing(false);
  };

  // An existing order hides the outcome message, the missing fields and the doubtful ones, and
  // leaves a link to it. The buttons need a conversation that is still open and has no order, so a
  // dismissed one shows neither link nor buttons. The first press on create opens the hand-over
  // without force. If that leads to the confirm state, the same button becomes the replace action
  // and sends force: true, while dismiss makes way for keep.
  return (
    <InboxEventCard
      title={isImport ? tImport("importPdf") : t("cardTitle")}
      attention={!resolved}
      chip={
        <InboxEventChip tone={resolved ? "done" : "review"}>{t(resolved ? "resolved" : "reviewChip")}</InboxEventChip>
      }
    >
      {/* What kept the platform from making an order of it matters until somebody else has made one. */}
      {!orderHref && (
        <p className="font-medium">{tThread(emailIntakeOutcomeMessage(read("reason"), read("sender_auth")))}</p>
      )}
      {Object.keys(extraction).length > 0 && (
        <dl className="@min-[48rem]:grid-cols-[auto_1fr_auto_1fr] grid grid-cols-[minmax(6rem,auto)_1fr] gap-x-4 gap-y-1.5">
          {shown.map(({ label, text }) => (
            <div key={label} className="contents">
              <dt className="text-trovela-grey">{label}</dt>
              <dd className="min-w-0 break-words">{text}</dd>
            </div>
          ))}
        </dl>
      )}
      {!orderHref && missing.length > 0 && (
        <p className="text-amber-strong">
          {t("missingLabel")}: {joinWords(missing)}
        </p>
      )}
      {!orderHref && Array.isArray(issues) && issues.length > 0 && (
        <div>
          <h4 className="pb-1 font-medium">{t("attentionFields")}</h4>
          <ul className="flex flex-col gap-1">
            {(issues as FieldIssue[]).map((issue) => (
              <FieldIssueLine key={`${issue.field}:${issue.stop_index}`} issue={issue} excerpts={excerpts} />
            ))}
          </ul>
        </div>
      )}
      <IntakeAttachments conversationId={conversationId} read={read} />
      {confidence > 0 && (
        <p className="text-trovela-grey text-xs">
          {t(
            confidence >= HIGH_CONFIDENCE
              ? "confidenceHigh"
              : confidence >= MEDIUM_CONFIDENCE
                ? "confidenceMedium"
                : "confidenceLow",
          )}
        </p>
      )}
      {handover.state === "confirm" && <p role="alert">{tScreen("review.replace")}</p>}
      {handover.state === "failed" && (
        <p role="alert" className="text-destructive">
          {tScreen("review.failed")}
        </p>
      )}
      {orderHref && (
        <DashboardLink
          href={orderHref}
          className={cn(buttonVariants({ variant: "outline", size: "chat" }), "self-start")}
        >
          {t("openOrder")}
        </DashboardLink>
      )}
      {!resolved && !orderHref && (
        <div className="flex flex-wrap gap-2">
          <Button
            size="chat"
            disabled={handover.state === "opening"}
            onClick={() => handover.open({ force: handover.state === "confirm" })}
          >
            {handover.state === "opening" && <Spinner className="size-4" />}
            {handover.state === "confirm" ? tScreen("review.replaceAction") : t("createOrder")}
          </Button>
          {handover.state === "confirm" ? (
            <Button variant="outline" size="chat" onClick={handover.keep}>
              {tScreen("review.keep")}
            </Button>
          ) : (
            <Button variant="outline" size="chat" disabled={isDismissing} onClick={dismiss}>
              {t(isDismissing ? "dismissing" : "dismiss")}
            </Button>
          )}
        </div>
      )}
    </InboxEventCard>
  );
}

/**
 * Takes date and time as read from the e-mail, either of which may be absent or not in a form that
 * can be parsed.
 */
function scheduleText(
  { requested_pickup_date: date, requested_pickup_time: time }: EmailIntakeExtraction,
  locale: string,
) {
  // Noon without a zone is read as local time, so the weekday and day number stay those of the
  // text. The bare date would be read as midnight UTC and show the day before in zones behind UTC.
  const day = new Date(`${date}T12:00:00`);
  // A text such as "tomorrow" makes an invalid date and is shown as it was written, instead of
  // "Invalid Date".
  const dayText = Number.isNaN(day.getTime())
    ? date
    : day.toLocaleDateString(locale, { weekday: "short", day: "numeric", month: "short" });
  return joinWords([dayText, time]);
}

/**
 * One doubtful field that unfolds to show where its value was found.
 */
function FieldIssueLine({ issue, excerpts }: { issue: FieldIssue; excerpts: { subject: string; body: string } }) {
  const t = useTranslations("dashboardInbox.thread.emailIntake");
  const { field, stop_index: stopIndex, validation = "uncertain", evidence = [] } = issue;
  const label = fieldIssueLabel(field, stopIndex, t);
  // The cast only satisfies the index type. The value comes from JSON, so the fallback also
  // catches names that the table doesn't have.
  const key = VALIDATIONS[validation as keyof typeof VALIDATIONS] ?? VALIDATIONS.uncertain;
  // Evidence without a label is dropped. If nothing is left, the line says that the source is
  // unavailable.
  const sources = evidence.map((entry) => evidenceSourceLabel(entry, excerpts, t)).filter(Boolean);
  return (
    <li>
      <details className="group/source">
        <summary className="cursor-pointer" aria-label={t("showFieldSource", { field: label })}>
          {label} <span className="text-trovela-grey">· {t(key)}</span>
        </summary>
        <p className="ps-4 text-trovela-grey text-xs">{joinFacts(sources) || t("sourceUnavailable")}</p>
      </details>
    </li>
  );
}

/**
 * Connects the chips to the link request. It keeps one state per storage key, so each file shows
 * its own progress and failure.
 */
function IntakeAttachments({ conversationId, read }: { conversationId: string; read: (name: string) => string }) {
  const t = useTranslations("dashboardInbox.thread.emailIntake");
  const platform = useDashboardPlatform();
  const [states, setStates] = useState<Record<string, IntakeAttachmentState>>({});
  // Has to stay in step with the attachment names: the chips report an index, and that index picks
  // the key here.
  const storageKeys = parseEmailIntakeStringList(read("attachment_keys"));
  const open = async (index: number) => {
    const key = storageKeys[index] ?? "";
    // Builds on the state before it, so two files opened at the same time don't overwrite each
    // other's entry.
    const setState = (state: IntakeAttachmentState) => setStates((before) => ({ ...before, [key]: state }));
    setState("opening");
    try {
      // Asks for a new link on each click, because links expire after a while. Only one key is
      // sent, so the first entry is the answer.
      const [link] = await presignIntakeAttachmentLinks(communicationsTransport, conversationId, [key]);
      // No link is taken to mean that the file is still being scanned, not that it failed. The
      // chip stays clickable for a later try.
      if (!link?.downloadUrl) {
        setState("scanning");
        toast.info(t("attachmentScanning"));
        return;
      }
      // Turning the text into a URL throws if it is malformed, and the catch then handles it like
      // a failed request.
      await platform.openExternal(new URL(link.downloadUrl));
      setState("idle");
    } catch {
      // Covers the request, the address and the opening alike. It replaces "opening", which would
      // otherwise keep the chip disabled.
      setState("unavailable");
      toast.error(t("attachmentFailed"));
    }
  };
  return (
    <EmailIntakeAttachmentChips
      names={parseEmailIntakeStringList(read("attachments"))}
      storageKeys={storageKeys}
      states={states}
      canOpen
      onOpen={open}
      blockedNames={parseEmailIntakeStringList(read("blocked_attachments"))}
    />
  );
}
