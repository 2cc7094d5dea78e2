/*
 * Shows the carrier's questions with their answers, oldest first, and lets it ask another in a
 * dialog. The dialog sends through the shared action runner and gives it a test that recognises
 * the new question in an invitation. The draft lives in the dialog and is cleared on closing,
 * while the section holds whether the dialog is open.
 */
import { timestampDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { useId, useState } from "react";
import { shows } from "#app/runtime/changes";
import { EditorDialog } from "#app/runtime/records";
import { TenderAnswerScope, type TenderInvitation, type TenderQuestion } from "#sdk/gen/orders/v1/tender_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Badge, Button, Label, Spinner, Textarea } from "#ui/foundation";
import { DialogClose, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import type { TenderActionRunner } from "../data/use-tender-action";
import type { TenderActions } from "../data/use-tender-invitation";
import { formatMoment } from "../rules/calendar-date";
import { TenderContactLine } from "./tender-contact-line";
import { TenderFailureText } from "./tender-failure-text";
import { TenderSection } from "./tender-section";

/**
 * Applied by the textarea to the raw text, so blanks that are trimmed before sending use up the
 * limit too.
 */
const MAX_QUESTION_LENGTH = 1000;

type TenderQuestionsSectionProps = {
  invitation: TenderInvitation;
  client: TenderActions | undefined;
  action: TenderActionRunner;
  mayAsk: boolean;
};

/**
 * A question without a timestamp counts as 0 and is sorted before the dated ones.
 */
const age = ({ askedAt }: TenderQuestion) => (askedAt ? timestampMs(askedAt) : 0);

/** What the carrier has asked the shipper, and the answers. */
export function TenderQuestionsSection({ invitation, client, action, mayAsk }: TenderQuestionsSectionProps) {
  const t = useTranslations("tenders.invitation.questions");
  const locale = useLocale();
  const [isAsking, setIsAsking] = useState(false);
  const { ownQuestions, lots, ownerDisplayName: owner, contact } = invitation;
  // Any one of the three keeps the section: an own question, the right to ask, or a contact. A
  // tender that takes no more questions can therefore still show whom to contact.
  if (ownQuestions.length === 0 && !mayAsk && !contact) return null;
  return (
    <TenderSection title={t("title")}>
      <div className="flex flex-col items-start gap-4">
        {ownQuestions
          .toSorted((a, b) => age(a) - age(b))
          .map(({ id, lotId, body, askedAt, answer, answerScope }) => (
            <div key={id}>
              <p className="flex flex-wrap items-center gap-2 text-trovela-grey text-xs">
                {joinFacts([
                  t("yours"),
                  lots.find((lot) => lot.id === lotId)?.title,
                  askedAt && formatMoment(timestampDate(askedAt), locale),
                ])}
                {!answer && <Badge variant="outline">{t("noAnswer")}</Badge>}
              </p>
              <p className="whitespace-pre-line">{body}</p>
              {answer && (
                <div className="mt-2 border-trovela-creme border-s-2 ps-3">
                  <p className="text-trovela-grey text-xs">
                    {t(answerScope === TenderAnswerScope.ALL ? "answerToEveryone" : "answer", { owner })}
                  </p>
                  <p className="whitespace-pre-line">{answer}</p>
                </div>
              )}
            </div>
          ))}
        {mayAsk && client && (
          <Button
            type="button"
            variant="outline"
            size="chat"
            onClick={() => {
              // The runner outlives the dialog, so a failed question from last time would
              // otherwise be reported again on opening.
              action.clearFailure();
              setIsAsking(true);
            }}
          >
            {t("ask")}
          </Button>
        )}
        <TenderContactLine label={t("contact")} contact={contact} />
      </div>
      {client && (
        <AskDialog open={isAsking} onOpenChange={setIsAsking} invitation={invitation} client={client} action={action} />
      )}
    </TenderSection>
  );
}

/**
 * Option value for a question about no particular lot; `send` turns it into an empty `lotId`. It
 * shares the select with the lot ids, so it must not equal one of them.
 */
const WHOLE_TENDER = "whole-tender";

type AskDialogProps = Omit<TenderQuestionsSectionProps, "client" | "mayAsk"> & {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  client: TenderActions;
};

function AskDialog({ open, onOpenChange, invitation: { lots, ownQuestions }, client, action }: AskDialogProps) {
  const t = useTranslations("tenders.invitation.questions");
  const id = useId();
  const [about, setAbout] = useState(WHOLE_TENDER);
  const [text, setText] = useState("");
  // Any running action locks the dialog, not just a question being sent; the spinner on the send
  // button is kept for the latter.
  const isBusy = action.pending !== undefined;
  // Blanks alone give an empty body, which keeps the send button disabled and the dialog
  // unchanged.
  const body = text.trim();

  async function send(): Promise<void> {
    // The request and the test below use this same object, so what is looked for is exactly what
    // was sent.
    const question = { lotId: about === WHOLE_TENDER ? "" : about, body };
    // Taken before sending, to tell a repeated question from its earlier twin. If `q1` already
    // asks the same thing about the same lot, it is in `known` and does not count; only an entry
    // with a new id, say `q2`, and matching content does.
    const known = ownQuestions.map((asked) => asked.id);
    const done = await action.run(
      "askQuestion",
      question,
      (actionId) => client.askQuestion({ actionId, ...question }),
      (now) => now.ownQuestions.some((asked) => !known.includes(asked.id) && shows(asked, question)),
    );
    // Otherwise the dialog stays open with its text, so the carrier can change it or send it
    // again.
    if (done) close();
  }

  // Used after sending and when the dialog is dismissed. The component stays mounted while closed,
  // so without the resets the next opening would start with the old text and lot.
  function close(): void {
    onOpenChange(false);
    setText("");
    setAbout(WHOLE_TENDER);
  }

  return (
    <EditorDialog open={open} onClose={close} isSaving={isBusy} isChanged={body !== ""} className="max-w-md">
      <DialogHeader>
        <DialogTitle>{t("ask")}</DialogTitle>
      </DialogHeader>
      {lots.length > 1 && (
        <SelectField
          id={`${id}-lot`}
          size="sm"
          label={t("lot")}
          value={about}
          options={[
            { value: WHOLE_TENDER, label: t("wholeTender") },
            ...lots.map((lot) => ({ value: lot.id, label: joinFacts([lot.position, lot.title]) })),
          ]}
          disabled={isBusy}
          onValueChange={setAbout}
        />
      )}
      <div className="flex flex-col gap-1.5">
        <Label htmlFor={id}>{t("body")}</Label>
        <Textarea
          id={id}
          rows={4}
          maxLength={MAX_QUESTION_LENGTH}
          aria-invalid={action.failure?.field === "body" || undefined}
          className="min-h-24 text-sm"
          value={text}
          disabled={isBusy}
          onChange={({ target }) => setText(target.value)}
        />
        <TenderFailureText failure={action.failure} kinds={["askQuestion"]} />
      </div>
      <DialogFooter>
        <DialogClose disabled={isBusy} render={<Button variant="secondary" size="sm" />}>
          {t("cancel")}
        </DialogClose>
        <Button type="button" size="sm" className="px-4" disabled={isBusy || body === ""} onClick={send}>
          {action.pending === "askQuestion" && <Spinner />}
          {t("send")}
        </Button>
      </DialogFooter>
    </EditorDialog>
  );
}
