import { useMutation } from "@tanstack/react-query";
import { type FormEvent, useRef, useState } from "react";
import { SignInAgainButton } from "#app/session";
import {
  type Consignment,
  ConsignmentPartyRole,
  ConsignmentSignatureDecision,
} from "#sdk/gen/documents/v1/consignments_pb";
import { useTranslations } from "#ui/environment";
import { Input } from "#ui/foundation";
import type { ConsignmentClient } from "../data/consignment-clients";
import { useConsignmentRequestIds } from "../data/request-ids";
import { classifyConsignmentError } from "../rules/failures";
import { ConsignmentConsentText } from "./consent-text";
import {
  ConsignmentDialog,
  ConsignmentDialogFooter,
  ConsignmentFailure,
  ConsignmentSubmitButton,
} from "./consignment-dialog";
import { ConsignmentSummary } from "./consignment-summary";

export const MAX_SIGNER_NAME_LENGTH = 150;

type ConsignmentSignDialogProps = {
  client: ConsignmentClient;
  note: Consignment;
  /** The member's own name. */
  defaultName: string;
  onClose: () => void;
  onSigned: () => void;
};

/** A member signs for the sender, having read what is signed. */
export function ConsignmentSignDialog({ client, note, defaultName, onClose, onSigned }: ConsignmentSignDialogProps) {
  const t = useTranslations("consignments");
  const [name, setName] = useState(defaultName);
  const [isMissing, setMissing] = useState(false);
  const nameField = useRef<HTMLInputElement>(null);
  const send = useConsignmentRequestIds();
  const revision = note.currentRevision;
  const contents = revision?.contents;
  const sign = useMutation({
    mutationFn: (signerName: string) => {
      const request = {
        consignmentId: note.id,
        revisionId: revision?.id ?? "",
        revisionSha256: revision?.sha256 ?? "",
        role: ConsignmentPartyRole.SENDER,
        decision: ConsignmentSignatureDecision.ACCEPT,
        signerName,
        authorizedToRepresentParty: true,
      };
      return send("sign", request, (named) => client.acceptConsignmentAsParticipant(named));
    },
    onSuccess: onSigned,
    meta: { silent: true },
  });

  function submit(event: FormEvent) {
    event.preventDefault();
    event.stopPropagation();
    const signerName = name.trim();
    setMissing(!signerName);
    if (signerName) sign.mutate(signerName);
    else nameField.current?.focus();
  }

  return (
    <ConsignmentDialog wide title={t("signAsSender")} busy={sign.isPending} onClose={onClose} initialFocus={nameField}>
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
