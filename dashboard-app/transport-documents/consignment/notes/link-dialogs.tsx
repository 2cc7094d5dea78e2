/*
 * Presents links to a consignment note and manages who may read it. `InviteDialog` keeps no state
 * of its own and mirrors the result, error or wait that its parent passes in. `ShareCopyDialog`
 * sends its own request, then swaps its form for the link, while each `GrantRow` below runs its
 * own revocation. The list is never edited locally: after a grant is created or revoked,
 * `onChanged` tells the parent, which has to pass in fresh `grants`.
 */
import { type FormEvent, useId, useState } from "react";
import { useChange } from "#app/runtime/changes";
import type {
  Consignment,
  ConsignmentAccessGrant,
  ConsignmentPartyRole,
  CreateConsignmentInviteResponse,
} from "#sdk/gen/documents/v1/consignments_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { PhoneField } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { QrCode } from "#ui/media";
import { ConfirmDialog, nextFocusRef } from "#ui/overlays";
import {
  ConsignmentCopyButton,
  ConsignmentDialog,
  ConsignmentFailure,
  ConsignmentSubmitButton,
} from "../components/consignment-dialog";
import { useConsignmentFormat } from "../components/use-consignment-format";
import type { ConsignmentClient } from "../data/consignment-clients";
import { consignmentRoleKey } from "../rules/stage";

const QR_CODE_PX = 176;

function LinkCode({ url, label }: { url: string; label: string }) {
  const t = useTranslations("consignments");
  return (
    <div className="flex flex-wrap items-center gap-4">
      <QrCode value={url} sizePx={QR_CODE_PX} label={label} />
      <ConsignmentCopyButton value={url} label={t("copyLink")} className="self-center" />
    </div>
  );
}

/**
 * `invite` is checked before `error`, so a link that is at hand stays visible even if an error is
 * set too. With neither, the dialog shows a spinner, which makes "not asked yet" and "still
 * waiting" look the same.
 */
type InviteDialogProps = {
  role: ConsignmentPartyRole;
  invite: CreateConsignmentInviteResponse | undefined;
  error: unknown;
  onRetry: () => void;
  onClose: () => void;
};

/** The link by which sender or consignee signs. */
export function InviteDialog({ role, invite, error, onRetry, onClose }: InviteDialogProps) {
  const t = useTranslations("consignments");
  const tCommon = useTranslations("common");
  // Any role other than the consignee gets the sender's title.
  const title = t(consignmentRoleKey(role) === "consignee" ? "sendToConsignee" : "sendToSender");
  return (
    <ConsignmentDialog title={title} onClose={onClose}>
      {invite ? (
        <>
          {invite.smsSent && <p role="status">{t("smsSentTo", { phone: invite.maskedPhone })}</p>}
          <LinkCode url={invite.url} label={title} />
          {!invite.smsSent && (
            <p className="text-sm text-trovela-grey">{t("codeGoesTo", { phone: invite.maskedPhone })}</p>
          )}
        </>
      ) : error ? (
        <div className="flex flex-wrap items-center gap-3">
          <ConsignmentFailure error={error} />
          <Button variant="outline" size="chat" onClick={onRetry}>
            {tCommon("retry")}
          </Button>
        </div>
      ) : (
        <Spinner role="status" aria-label={title} className="size-8 self-center" />
      )}
    </ConsignmentDialog>
  );
}

/**
 * `mayRevoke` governs only the remove buttons; the list of grants is shown either way. `onChanged`
 * is called after a creation and after a revocation.
 */
type ShareCopyDialogProps = {
  client: ConsignmentClient;
  note: Consignment;
  grants: readonly ConsignmentAccessGrant[];
  mayRevoke: boolean;
  onClose: () => void;
  onChanged: () => void;
};

/** Lets somebody read a note, and shows who can. */
export function ShareCopyDialog({ client, note, grants, mayRevoke, onClose, onChanged }: ShareCopyDialogProps) {
  const t = useTranslations("consignments");
  const id = useId();
  // `typed` is the raw text the field displays, `phone` the international number the field reports
  // for it. They are kept apart so that the user's own spelling stays in the field.
  const [typed, setTyped] = useState("");
  const [phone, setPhone] = useState("");
  const [isMissing, setMissing] = useState(false);
  const consignmentId = note.id;
  // Once this holds data, the dialog shows the link instead of the form and no longer counts as
  // changed, so the typed number is not treated as unsaved input.
  const share = useChange({
    send: (copy: { revisionId: string; phone: string }, requestId) =>
      client.createConsignmentReadAccess({ ...copy, consignmentId, requestId }),
    // The link itself is in the answer.
    ifUnanswered: "again",
    onSuccess: onChanged,
  });
  // Grants that are not read-only are left out of this list and so cannot be revoked from here.
  const copies = grants.filter(({ readOnly }) => readOnly);
  // Party copies come first, and within both groups the given order is kept: copy A, party copy P,
  // copy B becomes P, A, B.
  const ordered = [...copies.filter(({ partyCopy }) => partyCopy), ...copies.filter(({ partyCopy }) => !partyCopy)];

  function submit(event: FormEvent) {
    // React events bubble through the component tree, even out of a portal. Stopping this one
    // keeps a form around the dialog from being submitted as well.
    event.preventDefault();
    event.stopPropagation();
    // The international number is preferred. If the field has reported none, the trimmed text is
    // sent as typed, and a refusal by the server appears through `share.error`. Input of spaces
    // alone counts as missing.
    const recipient = phone || typed.trim();
    setMissing(!recipient);
    if (recipient) share.mutate({ revisionId: note.currentRevision?.id ?? "", phone: recipient });
  }

  // Runs once a row's revocation has succeeded. The form returns only if the revoked grant is the
  // one whose link is on display: with the link of grant A showing, removing B leaves it there,
  // while removing A clears it together with the typed number. Without a link there is nothing to
  // reset.
  function leaveOut(inviteId: string) {
    onChanged();
    if (inviteId !== share.data?.inviteId) return;
    // Its link leads nowhere any more.
    share.reset();
    setTyped("");
    setPhone("");
  }

  return (
    <ConsignmentDialog
      title={t("shareCopy")}
      busy={share.isPending}
      isChanged={!share.data && typed !== ""}
      onClose={onClose}
    >
      {share.data ? (
        <LinkCode url={share.data.url} label={t("shareCopy")} />
      ) : (
        <form noValidate onSubmit={submit} className="flex flex-col gap-4">
          <PhoneField
            id={`${id}-phone`}
            label={t("shareCopyPhone")}
            value={typed}
            errorText={isMissing ? t("required") : undefined}
            onValueChange={setTyped}
            onInternationalNumberChange={setPhone}
          />
          <ConsignmentFailure error={share.error} />
          <ConsignmentSubmitButton busy={share.isPending} className="self-start">
            {t("shareCopyCreate")}
          </ConsignmentSubmitButton>
        </form>
      )}
      {ordered.length > 0 && (
        <ul ref={nextFocusRef} className="flex flex-col divide-y border-t text-sm">
          {ordered.map((grant) => (
            <GrantRow
              key={grant.inviteId}
              {...{ client, consignmentId, grant, mayRevoke }}
              onRevoked={() => leaveOut(grant.inviteId)}
            />
          ))}
        </ul>
      )}
    </ConsignmentDialog>
  );
}

type GrantRowProps = Pick<ShareCopyDialogProps, "client" | "mayRevoke"> & {
  consignmentId: string;
  grant: ConsignmentAccessGrant;
  onRevoked: () => void;
};

function GrantRow({ client, consignmentId, grant, mayRevoke, onRevoked }: GrantRowProps) {
  const t = useTranslations("consignments");
  const { time } = useConsignmentFormat();
  const [isAsking, setAsking] = useState(false);
  const close = () => setAsking(false);
  const revoke = useChange({
    // The result is typed as unknown because success may come from the server's response or from
    // the check below, which yields a boolean.
    send: async (inviteId: string): Promise<unknown> => client.revokeConsignmentInvite({ consignmentId, inviteId }),
    // When no answer came, the note is loaded again to see whether the grant is gone, which relies
    // on revoked grants no longer being listed. An empty list counts as gone, since `every` is
    // true for it. A grant that is still there gives undefined instead of false.
    async ifUnanswered(inviteId) {
      const { accessGrants } = await client.getConsignment({ consignmentId });
      return accessGrants.every((left) => left.inviteId !== inviteId) || undefined;
    },
    onSuccess: onRevoked,
    onSettled: close,
  });
  const role = consignmentRoleKey(grant.role) === "consignee" ? "consignee" : "sender";
  // Names the grant in the row, in the button's accessible label and in the confirmation, so that
  // all three identify the same recipient. The confirmation closes on failure too, and the error
  // then appears in the row.
  const name = joinFacts([grant.partyCopy && t("partyCopy", { role }), grant.maskedPhone]);
  return (
    <li className="flex flex-wrap items-center gap-2 py-2">
      <span className="min-w-0 flex-1">
        {name}
        <span className="block text-trovela-grey text-xs">
          {t("inspection.validUntil", { time: time(grant.expiresAt) })}
        </span>
      </span>
      {mayRevoke && (
        <Button variant="ghost" size="chat" aria-label={`${t("sign.remove")}: ${name}`} onClick={() => setAsking(true)}>
          {t("sign.remove")}
        </Button>
      )}
      <ConfirmDialog
        open={isAsking}
        title={t("sign.remove")}
        description={name}
        cancelLabel={t("cancel")}
        confirmLabel={t("sign.remove")}
        isDestructive
        isPending={revoke.isPending}
        onConfirm={() => revoke.mutate(grant.inviteId)}
        onClose={close}
      />
      <ConsignmentFailure error={revoke.error} />
    </li>
  );
}
