/*
 * Shows a note's contents above a form in which a member signs for the sender. Submitting sends
 * the typed name with the id and hash of the revision on display, which ties the signature to the
 * text that was read. If no answer comes, the note's state is compared with what was sent, to tell
 * whether the signature arrived. Success goes to onSigned; a failure stays in the dialog, with a
 * button to sign in again where the error calls for it.
 */
import { type FormEvent, useRef, useState } from "react";
import { shows, useChange } from "#app/runtime/changes";
import { SignInAgainButton } from "#app/session";
import {
  type Consignment,
  ConsignmentPartyRole,
  ConsignmentSignatureDecision,
} from "#sdk/gen/documents/v1/consignments_pb";
import { useTranslations } from "#ui/environment";
import { Input } from "#ui/foundation";
import type { ConsignmentClient } from "../data/consignment-clients";
import { noteShowing } from "../data/note-showing";
import { classifyConsignmentError } from "../rules/failures";
import { ConsignmentConsentText } from "./consent-text";
import {
  ConsignmentDialog,
  ConsignmentDialogFooter,
  ConsignmentFailure,
  ConsignmentSubmitButton,
} from "./consignment-dialog";
import { ConsignmentSummary } from "./consignment-summary";

/**
 * Enforced by the input while typing; submit does not check the length again.
 */
export const MAX_SIGNER_NAME_LENGTH = 150;

/**
 * The same for each signature made here. The role is also what the check after an unanswered
 * request looks for.
 */
const AS_SENDER = {
  role: ConsignmentPartyRole.SENDER,
  decision: ConsignmentSignatureDecision.ACCEPT,
  authorizedToRepresentParty: true,
};

/**
 * All that varies between signatures. It is passed to the mutation as a whole, so the later check
 * compares against what was sent and not against the field's present text.
 */
type Signature = { consignmentId: string; revisionId: string; revisionSha256: string; signerName: string };

type ConsignmentSignDialogProps = {
  client: ConsignmentClient;
  note: Consignment;
  /** The member's own name. */
  defaultName: string;
  /**
   * Called when the dialog is left; a successful signature calls onSigned instead, so the owner
   * has to close the dialog there too.
   */
  onClose: () => void;
  onSigned: () => void;
};

/** A member signs for the sender, having read what is signed. */
export function ConsignmentSignDialog({ client, note, defaultName, onClose, onSigned }: ConsignmentSignDialogProps) {
  const t = useTranslations("consignments");
  const [name, setName] = useState(defaultName);
  const [isMissing, setMissing] = useState(false);
  const nameField = useRef<HTMLInputElement>(null);
  const revision = note.currentRevision;
  const contents = revision?.contents;
  // After an unanswered request, a signature counts as ours only if the current revision is still
  // the one sent and has an acceptance by the sender, whose signerName is then compared. An
  // acceptance under another name is thus not mistaken for this one.
  const sign = useChange({
    send: async (signature: Signature, requestId): Promise<unknown> =>
      client.acceptConsignmentAsParticipant({ ...signature, ...AS_SENDER, requestId }),
    ifUnanswered: noteShowing(client, ({ currentRevision: now }, { revisionId, signerName }) =>
      shows(now?.id === revisionId && now.acceptances.find(({ role }) => role === AS_SENDER.role), { signerName }),
    ),
    onSuccess: onSigned,
  });

  function submit(event: FormEvent) {
    event.preventDefault();
    // React events bubble through the component tree even out of a dialog's portal, so without
    // this a form around the dialog would get the submit too.
    event.stopPropagation();
    // A name of spaces trims to nothing: the field is marked as required and focused, and no
    // request goes out. The trimmed name is what gets signed.
    const signerName = name.trim();
    // Set on each attempt, so a valid name also clears an earlier message.
    setMissing(!signerName);
    const { id: revisionId = "", sha256: revisionSha256 = "" } = revision ?? {};
    if (signerName) sign.mutate({ consignmentId: note.id, revisionId, revisionSha256, signerName });
    else nameField.current?.focus();
  }

  return (
    <ConsignmentDialog
      wide
      title={t("signAsSender")}
      busy={sign.isPending}
      isChanged={name !== defaultName}
      onClose={onClose}
      initialFocus={nameField}
    >
      {contents && <ConsignmentSummary contents={contents} />}
      <form noValidate onSubmit={submit} className="flex flex-col gap-4 border-t pt-4">
        <Input
          ref={nameField}
          size="sm"
          label={t("sign.name")}
          autoComplete="name"
          maxLength={MAX_SIGNER_NAME_LENGTH}
          disabled={sign.isPending}
          errorText={isMissing ? t("required") : undefined}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <ConsignmentConsentText party={contents?.sender?.legalName ?? ""} version={revision?.procedureVersion ?? ""} />
        <ConsignmentFailure error={sign.error} />
        {sign.isError && classifyConsignmentError(sign.error) === "reauthenticate" && (
          <SignInAgainButton label={t("signInAgain")} />
        )}
        <ConsignmentDialogFooter busy={sign.isPending}>
          <ConsignmentSubmitButton busy={sign.isPending}>{t("handover.signAction")}</ConsignmentSubmitButton>
        </ConsignmentDialogFooter>
      </form>
    </ConsignmentDialog>
  );
}
