/*
 * Collects e-mail addresses and, if allowed, mobile numbers as chips, lets the user review the
 * roles, and sends one invitation per recipient. Typed text passes through commit into the
 * entries, which hold valid recipients and unreadable texts apart. Without a fixed role the first
 * submit only opens the review, and the next one sends. Recipients that fail stay in the form for
 * another try, while a full success closes the dialog.
 */
import { Mail, Smartphone } from "lucide-react";
import { useId, useRef, useState } from "react";
import { isPhoneInvitableRole } from "#app/fleet/people";
import { parseRecipients } from "#app/runtime/phones";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { useActiveMemberRoles } from "#app/session";
import { type FleetRole, grantableFleetRoles } from "#auth-config";
import { useLocale, useTranslations } from "#ui/environment";
import { Checkbox, ChipInput } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { DialogClose, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import {
  AlreadyInvitedError,
  TEAM_INVITE_MAX_RECIPIENTS,
  type TeamInviteRecipient,
  useTeamInvitation,
} from "../data/send-team-invitation";
import { InviteRoleReview } from "./invite-role-review";

export type TeamInviteDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * Without an organization a submit does nothing.
   */
  organizationId: string | null | undefined;
  /** Everybody gets this role; else each recipient has his own. */
  fixedRole?: FleetRole;
  /** Takes mobile numbers as well. */
  allowPhone?: boolean;
  title?: string;
  /** Awaited after a send in which at least one invitation went out. */
  onInvited?: () => unknown;
};

/** Invites people into the fleet, by e-mail address or mobile number. */
export function TeamInviteDialog({ open, onOpenChange, title, ...form }: TeamInviteDialogProps) {
  const t = useTranslations("teamInvite");
  // Kept here and not in the form, because the dialog around the form must know of a running send
  // too.
  const [isBusy, setBusy] = useState(false);
  return (
    <EditorDialog open={open} onClose={() => onOpenChange(false)} isSaving={isBusy} className="max-w-xl">
      <DialogHeader>
        <DialogTitle>{title ?? t("title")}</DialogTitle>
      </DialogHeader>
      <TeamInviteForm {...form} isBusy={isBusy} onBusyChange={setBusy} onClose={() => onOpenChange(false)} />
    </EditorDialog>
  );
}

type TeamInviteFormProps = Pick<TeamInviteDialogProps, "organizationId" | "fixedRole" | "allowPhone" | "onInvited"> & {
  isBusy: boolean;
  onBusyChange: (isBusy: boolean) => void;
  onClose: () => void;
};

/**
 * Unreadable texts are kept so that the user can see and remove them. A single one blocks the
 * whole send.
 */
type Entries = { recipients: TeamInviteRecipient[]; invalid: string[] };

function TeamInviteForm({
  organizationId,
  fixedRole,
  allowPhone = false,
  onInvited,
  isBusy,
  onBusyChange,
  onClose,
}: TeamInviteFormProps) {
  const t = useTranslations("teamInvite");
  const tCommon = useTranslations("common");
  const tDrivers = useTranslations("fleetDrivers.toast");
  const locale = useLocale();
  const hintId = useId();
  const { roles: ownRoles } = useActiveMemberRoles();
  // What the viewer may give follows from his own roles; the review offers no others.
  const roles = grantableFleetRoles(ownRoles);
  const [entries, setEntries] = useState<Entries>({ recipients: [], invalid: [] });
  const [draft, setDraft] = useState("");
  const [usesSms, setUsesSms] = useState(true);
  const [isReviewing, setReviewing] = useState(false);
  // A ref changes at once, whereas isBusy shows only after the next render. A second submit in
  // between would otherwise send everything twice.
  const isSending = useRef(false);
  // The promise-returning form is needed, since sendAll waits for an outcome per recipient. The
  // language is reduced to two: "de-AT" gives "de", and "fr" gives "en".
  const { mutateAsync: invite } = useTeamInvitation({
    organizationId: organizationId ?? "",
    language: locale.startsWith("de") ? "de" : "en",
  });
  // Text not yet turned into a chip is watched as well, so it isn't lost unnoticed.
  useUnsavedChanges(useIsChanged({ entries, draft }));
  const { recipients, invalid } = entries;
  const hasPhone = recipients.some(({ type }) => type === "phone");
  // With a fixed role there is nothing to choose, so the review is skipped.
  const needsReview = !fixedRole && !isReviewing;

  /** Turns typed or pasted text into recipients. */
  function commit(text: string): Entries {
    const parsed = parseRecipients(text, { allowPhone });
    // A recipient who is already listed is dropped from the new ones and keeps the role chosen for
    // him.
    const known = new Set(recipients.map(({ key }) => key));
    const added = parsed.recipients
      .filter(({ key }) => !known.has(key))
      // Whoever is not looked at in the review gets the least.
      .map((recipient) => ({ ...recipient, role: fixedRole ?? "driver", canDrive: false }) as const);
    // The set keeps each unreadable text once, which matters because the text forms the id of its
    // chip.
    const next = {
      recipients: [...recipients, ...added],
      invalid: [...new Set([...invalid, ...parsed.invalid])],
    };
    setEntries(next);
    setDraft("");
    // Returned as well as stored, because the caller can't see the new state before the next
    // render.
    return next;
  }

  const change = (key: string, changes: Partial<TeamInviteRecipient>) =>
    setEntries({
      ...entries,
      recipients: recipients.map((entry) => (entry.key === key ? { ...entry, ...changes } : entry)),
    });

  // Takes the id of a chip: a recipient's key, or an unreadable text with "invalid:" in front.
  // Both lists are filtered, so the caller needn't know which one it belongs to.
  const remove = (id: string) =>
    setEntries({
      recipients: recipients.filter(({ key }) => key !== id),
      invalid: invalid.filter((entry) => `invalid:${entry}` !== id),
    });

  // Runs on each submit and goes through the checks in order, stopping at the first that fails.
  // Contacts and their number are checked before the review opens, channel and phone roles only
  // before the actual send.
  async function send(): Promise<void> {
    if (!organizationId || isSending.current) return;
    // Text left in the input counts as if it had been committed. Using the returned entries is
    // essential, as the variable entries still holds the old ones during this call.
    const current = draft.trim() ? commit(draft) : entries;
    if (current.recipients.length === 0 || current.invalid.length > 0) {
      toast.error(t(allowPhone ? "toast.inviteInvalidContact" : "toast.emailOnlyInviteInvalidContact"));
      return;
    }
    if (current.recipients.length > TEAM_INVITE_MAX_RECIPIENTS) {
      toast.error(t("toast.inviteTooMany", { count: TEAM_INVITE_MAX_RECIPIENTS }));
      return;
    }
    // Ends the first submit. Once the review is open, needsReview is false and the next submit
    // gets past this point.
    if (needsReview) {
      setReviewing(true);
      return;
    }
    const byPhone = current.recipients.filter(({ type }) => type === "phone");
    if (byPhone.length > 0 && !usesSms) {
      toast.error(t("toast.deliveryChannelRequired"));
      return;
    }
    // The same test as the alert in the review. It is needed here because that alert doesn't stop
    // a submit, and a fixed role never passes through the review.
    if (byPhone.some(({ role }) => !isPhoneInvitableRole(role))) {
      toast.error(t("toast.inviteError"));
      return;
    }
    isSending.current = true;
    onBusyChange(true);
    // Refused invitations don't reach the catch, since sendAll sorts them out itself. The finally
    // block frees the form in either case.
    try {
      await sendAll(current.recipients);
    } catch (error) {
      console.error("Failed to send invitation", error);
      toast.error(t("toast.inviteError"));
    } finally {
      isSending.current = false;
      onBusyChange(false);
    }
  }

  async function sendAll(all: readonly TeamInviteRecipient[]): Promise<void> {
    // Starts all invitations together and waits for every one, so a refusal doesn't hold up the
    // others. The outcomes keep the order of the recipients, which is why the index can match them
    // below.
    const outcomes = await Promise.allSettled(all.map((recipient) => invite(recipient)));
    const failed = all.filter((_, index) => outcomes[index]?.status === "rejected");
    // A part of failed, not a group beside it: these recipients also count as failures.
    const invitedBefore = all.filter((_, index) => {
      const outcome = outcomes[index];
      return outcome?.status === "rejected" && outcome.reason instanceof AlreadyInvitedError;
    });
    for (const { value: email } of invitedBefore) toast.error(tDrivers("inviteAlreadyPending", { email }));
    const sent = all.length - failed.length;
    if (sent === 0) {
      // Recipients who were already invited have had their own message. The general error is added
      // only if somebody failed for another reason: with two failures, both already invited, it is
      // left out.
      if (invitedBefore.length < all.length) toast.error(t("toast.inviteError"));
      return;
    }
    // With three recipients and two refusals, sent is 1 and failed has 2 entries, so the warning
    // names both numbers and the form stays open.
    if (failed.length > 0) {
      // Keeps just the failed ones, with their roles, so that the next submit doesn't invite the
      // others again. An open review stays open.
      setEntries({ recipients: failed, invalid: [] });
      setDraft("");
      toast.warning(t("toast.invitesPartiallySent", { sent, failed: failed.length }));
    } else {
      toast.success(t("toast.invitesSent", { count: sent }));
      onClose();
    }
    // Skipped if nothing went out. As send awaits this function, the form stays busy until the
    // callback is done.
    await onInvited?.();
  }

  // Unreadable texts stand after all recipients, whatever the order of typing. The prefix keeps
  // their ids apart from the recipients' keys.
  const chips = [
    ...recipients.map(({ key, type, value }) => ({
      id: key,
      label: value,
      icon:
        type === "email" ? (
          <Mail aria-hidden="true" className="size-3.5" />
        ) : (
          <Smartphone aria-hidden="true" className="size-3.5" />
        ),
    })),
    ...invalid.map((label) => ({ id: `invalid:${label}`, label, invalid: true })),
  ];
  // Unreadable texts come before the limit. With undefined the paragraph below is empty and its
  // class hides it, while the input can go on pointing to it.
  const problem =
    invalid.length > 0
      ? t(allowPhone ? "invalidCount" : "emailOnlyInvalidCount", { count: invalid.length })
      : recipients.length > TEAM_INVITE_MAX_RECIPIENTS
        ? t("tooMany", { count: TEAM_INVITE_MAX_RECIPIENTS })
        : undefined;
  const inputLabel = t(allowPhone ? "inputPlaceholder" : "emailOnlyInputPlaceholder");

  return (
    <form
      noValidate
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself, which would reload the page.
        event.preventDefault();
        send();
      }}
      className="flex flex-col gap-4 text-sm"
    >
      {isReviewing ? (
        <InviteRoleReview recipients={recipients} roles={roles} disabled={isBusy} onChange={change} />
      ) : (
        <div className="flex flex-col gap-1.5">
          <ChipInput
            aria-label={inputLabel}
            aria-describedby={hintId}
            placeholder={inputLabel}
            chips={chips}
            draft={draft}
            disabled={isBusy}
            // Coming back from the roles. A dialog that opens finds its first field by itself.
            autoFocus={recipients.length > 0}
            onDraftChange={setDraft}
            onCommit={commit}
            onRemoveChip={remove}
            onRemoveLast={() => {
              // Removes the last chip shown, not the last one typed: while an unreadable text
              // exists, it goes before any recipient. Without chips nothing happens.
              const last = chips.at(-1);
              if (last) remove(last.id);
            }}
            removeChipLabel={({ label }) => t("removeRecipient", { contact: label })}
          />
          <p id={hintId} role="status" className="text-destructive text-xs empty:hidden">
            {problem}
          </p>
        </div>
      )}
      {hasPhone && (
        <fieldset className="flex flex-col gap-2">
          <legend className="mb-2 font-medium">{t("deliveryChannelsLabel")}</legend>
          <label className="flex items-center gap-2">
            <Checkbox checked={usesSms} disabled={isBusy} onCheckedChange={setUsesSms} />
            {t("smsLabel")}
          </label>
          <label className="flex items-center gap-2 text-trovela-grey">
            <Checkbox checked={false} disabled />
            {t("whatsappLabel")}
            <span className="text-xs">{t("whatsappHint")}</span>
          </label>
          {!usesSms && <p className="text-destructive text-xs">{t("deliveryChannelRequired")}</p>}
        </fieldset>
      )}
      <DialogFooter>
        {isReviewing ? (
          <Button type="button" variant="outline" size="sm" disabled={isBusy} onClick={() => setReviewing(false)}>
            {tCommon("back")}
          </Button>
        ) : (
          <DialogClose disabled={isBusy} render={<Button variant="secondary" size="sm" />}>
            {t("cancel")}
          </DialogClose>
        )}
        <Button type="submit" size="sm" disabled={isBusy} className="px-4">
          {isBusy && <Spinner />}
          {isBusy
            ? t("submitting", { count: recipients.length })
            : needsReview && recipients.length > 0
              ? t("review")
              : t("submit", { count: recipients.length })}
        </Button>
      </DialogFooter>
    </form>
  );
}
