/*
 * Asks for a reason and then ends a consignment note in one of three ways, chosen by the action. A
 * table gives each action its texts, its length limit and the state that the note should reach.
 * Submitting trims and checks the text, then sends it with the note's id and version through the
 * client method for that action. The expected state and the reason also serve to recognise a
 * request that took effect although its answer was lost.
 */
import { type FormEvent, useRef, useState } from "react";
import { useChange } from "#app/runtime/changes";
import { type Consignment, ConsignmentStatus } from "#sdk/gen/documents/v1/consignments_pb";
import { useTranslations } from "#ui/environment";
import { StandardTextarea } from "#ui/fields";
import {
  ConsignmentDialog,
  ConsignmentDialogFooter,
  ConsignmentFailure,
  ConsignmentSubmitButton,
} from "../components/consignment-dialog";
import type { ConsignmentClient } from "../data/consignment-clients";
import { noteShowing } from "../data/note-showing";

type CloseAction = "paper" | "cancel" | "declare";

const { REPLACED_BY_PAPER, CANCELLED, DELIVERED_WITHOUT_CONSIGNEE } = ConsignmentStatus;

/**
 * The state is what a note shows once the action has worked; the check after an unanswered request
 * compares against it.
 */
const ACTIONS = {
  paper: { title: "switchToPaper", label: "reason", maxLength: 2000, state: REPLACED_BY_PAPER },
  cancel: { title: "cancelNote", label: "reason", maxLength: 2000, state: CANCELLED },
  declare: { title: "declare.action", label: "declare.note", maxLength: 500, state: DELIVERED_WITHOUT_CONSIGNEE },
} as const;

/**
 * Carries the version of the note that the dialog was given, so the request names the state that
 * the user decided on.
 */
type Ending = { consignmentId: string; expectedVersion: bigint; reason: string };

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
  const { title, label, maxLength, state } = ACTIONS[action];
  const field = useRef<HTMLTextAreaElement>(null);
  const [text, setText] = useState("");
  // Set on submit only, so the error stays while the user types and goes with the next submit that
  // has a reason.
  const [isMissing, setMissing] = useState(false);
  const end = useChange({
    // The reason is split off because declaring a delivery sends it as note, whereas the other two
    // calls name it reason.
    send: async ({ reason, ...request }: Ending, requestId): Promise<unknown> => {
      const named = { ...request, requestId };
      if (action === "declare") return client.declareConsignmentDelivered({ ...named, note: reason });
      if (action === "paper") return client.replaceConsignmentWithPaper({ ...named, reason });
      return client.closeConsignment({ ...named, reason });
    },
    ifUnanswered: noteShowing(client, (now, { reason }) => {
      // State alone wouldn't tell this request from somebody else's ending of the same kind, so
      // the text has to match too. A declaration keeps it in its note; without one, the closure
      // reason is compared.
      return now.state === state && (now.deliveryDeclaration?.note ?? now.closureReason) === reason;
    }),
    onSuccess: onDone,
    onError: onFailed,
  });

  function submit(event: FormEvent) {
    event.preventDefault();
    // React events bubble through portals to parent components, so a form around this dialog would
    // otherwise receive the submit as well.
    event.stopPropagation();
    const reason = text.trim();
    // Only a declaration may go without text. For the other two, three spaces trim to nothing and
    // count as missing.
    const lacksReason = action !== "declare" && !reason;
    setMissing(lacksReason);
    if (lacksReason) field.current?.focus();
    else end.mutate({ consignmentId: note.id, expectedVersion: note.version, reason });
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
