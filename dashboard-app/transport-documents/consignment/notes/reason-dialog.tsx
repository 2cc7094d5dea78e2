import { useMutation } from "@tanstack/react-query";
import { type FormEvent, useRef, useState } from "react";
import type { Consignment } from "#sdk/gen/documents/v1/consignments_pb";
import { useTranslations } from "#ui/environment";
import { StandardTextarea } from "#ui/fields";
import {
  ConsignmentDialog,
  ConsignmentDialogFooter,
  ConsignmentFailure,
  ConsignmentSubmitButton,
} from "../components/consignment-dialog";
import type { ConsignmentClient } from "../data/consignment-clients";
import { useConsignmentRequestIds } from "../data/request-ids";

type CloseAction = "paper" | "cancel" | "declare";

const ACTIONS = {
  paper: { title: "switchToPaper", label: "reason", maxLength: 2000 },
  cancel: { title: "cancelNote", label: "reason", maxLength: 2000 },
  declare: { title: "declare.action", label: "declare.note", maxLength: 500 },
} as const;

type ReasonDialogProps = {
  client: ConsignmentClient;
  note: Consignment;
  action: CloseAction;
  onClose: () => void;
  onDone: () => unknown;
  onFailed: (error: unknown) => unknown;
};

/** Ends a note early: on paper, by cancelling, or without the consignee's signature. */
export function ReasonDialog({ client, note, action, onClose, onDone, onFailed }: ReasonDialogProps) {
  const t = useTranslations("consignments");
  const { title, label, maxLength } = ACTIONS[action];
  const field = useRef<HTMLTextAreaElement>(null);
  const [text, setText] = useState("");
  const [isMissing, setMissing] = useState(false);
  const send = useConsignmentRequestIds();
  const end = useMutation({
    mutationFn: async (reason: string) => {
      const request = { consignmentId: note.id, expectedVersion: note.version };
      if (action === "declare") {
        await send(action, { ...request, note: reason }, (named) => client.declareConsignmentDelivered(named));
      } else if (action === "paper") {
        await send(action, { ...request, reason }, (named) => client.replaceConsignmentWithPaper(named));
      } else await send(action, { ...request, reason }, (named) => client.closeConsignment(named));
    },
    onSuccess: onDone,
    onError: onFailed,
    meta: { silent: true },
  });

  function submit(event: FormEvent) {
    event.preventDefault();
    event.stopPropagation();
    const reason = text.trim();
    const lacksReason = action !== "declare" && !reason;
    setMissing(lacksReason);
    if (lacksReason) field.current?.focus();
    else end.mutate(reason);
  }

  return (
    <ConsignmentDialog
      title={t(title)}
      busy={end.isPending}
      isChanged={text.trim() !== ""}
      onClose={onClose}
      initialFocus={field}
    >
      <form noValidate onSubmit={submit} className="flex flex-col gap-4">
        {action === "declare" && <p className="text-sm">{t("declare.description")}</p>}
        <StandardTextarea
          ref={field}
          label={t(label)}
          minRows={3}
          maxLength={maxLength}
          disabled={end.isPending}
          errorText={isMissing ? t("required") : undefined}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        <ConsignmentFailure error={end.error} />
        <ConsignmentDialogFooter busy={end.isPending}>
          <ConsignmentSubmitButton busy={end.isPending} variant={action === "cancel" ? "destructive" : "default"}>
            {t(title)}
          </ConsignmentSubmitButton>
        </ConsignmentDialogFooter>
      </form>
    </ConsignmentDialog>
  );
}
