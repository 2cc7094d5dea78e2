/*
 * Confirms the invited phone in two stages within one form: it first has a code sent, then
 * exchanges challenge and code for a review token. The presence of a challenge tells the stages
 * apart and switches the field, the button text and what a submit does. The review token goes up
 * through onVerified, and the parent then puts the review in place of this step.
 */
import { type FormEvent, useState } from "react";
import { useChange } from "#app/runtime/changes";
import type {
  GetConsignmentInvitationResponse,
  StartConsignmentVerificationResponse,
} from "#sdk/gen/documents/v1/consignments_pb";
import { useTranslations } from "#ui/environment";
import { Button, Input, Spinner } from "#ui/foundation";
import { ConsignmentFailure } from "../components/consignment-dialog";
import { useConsignmentFormat } from "../components/use-consignment-format";
import type { ConsignmentLinkClient } from "../data/consignment-clients";
import { useSecondsUntil } from "./use-seconds-until";

/**
 * Shared by the field's limit, the trimming of input, the automatic sending and the submit check,
 * which have to agree.
 */
const CODE_LENGTH = 6;

type PhoneStepProps = {
  token: string;
  client: ConsignmentLinkClient;
  invitation: GetConsignmentInvitationResponse;
  isOnline: boolean;
  onVerified: (reviewToken: string) => void;
};

/** Whoever opens a link shows that the invited phone is in his hands. */
export function PhoneStep({ token, client, invitation, isOnline, onVerified }: PhoneStepProps) {
  const t = useTranslations("consignments.signPage");
  const { time } = useConsignmentFormat();
  const [code, setCode] = useState("");
  // A code that has arrived stays good while another one is asked for.
  const [challenge, setChallenge] = useState<StartConsignmentVerificationResponse>();
  // Serves the first code and each further one. The old challenge is replaced when the new one has
  // been answered, not when it is asked for, so a failed resend leaves the field and the earlier
  // challenge usable.
  const start = useChange({
    // One code goes out for one request id.
    send: (link: string, requestId) => client.startConsignmentVerification({ token: link, requestId }),
    ifUnanswered: "again",
    // Digits typed so far belong to the challenge that has just been replaced, so the field starts
    // empty again.
    onSuccess(started) {
      setChallenge(started);
      setCode("");
    },
  });
  const challengeId = challenge?.challengeId;
  const verify = useChange({
    send: (sent: { challengeId: string; code: string }, requestId) =>
      client.verifyConsignmentPhone({ ...sent, token, requestId }),
    // A code counts once, but the same request gets the same answer.
    ifUnanswered: "again",
    onSuccess: ({ reviewToken }) => onVerified(reviewToken),
  });
  // Counts down to the time the server gave for the next code. The resend button stays disabled
  // and shows the seconds until they reach 0.
  const seconds = useSecondsUntil(challenge?.resendAt);
  const isBusy = start.isPending || verify.isPending;

  function submit(event: FormEvent) {
    event.preventDefault();
    // Sending a code and checking one share this lock, so a submit cannot start one while the
    // other is under way.
    if (isBusy || !isOnline) return;
    // Without a challenge a submit asks for a code. With one it sends what was typed, and four
    // digits, for instance, do nothing.
    if (!challengeId) start.mutate(token);
    else if (code.length === CODE_LENGTH) verify.mutate({ challengeId, code });
  }

  return (
    <form noValidate onSubmit={submit} className="flex flex-col gap-5">
      <h1 className="font-semibold text-2xl">{t(invitation.readOnly ? "copyTitle" : "title")}</h1>
      <p>{t("intro", { phone: invitation.maskedPhone })}</p>
      {challengeId && (
        <Input
          autoFocus
          label={t("code")}
          inputMode="numeric"
          autoComplete="one-time-code"
          maxLength={CODE_LENGTH}
          disabled={verify.isPending}
          value={code}
          onChange={({ target }) => {
            // Anything but digits is dropped before the cut to length, so "12a4" becomes "124".
            const digits = target.value.replace(/\D/g, "").slice(0, CODE_LENGTH);
            setCode(digits);
            // Clears the outcome of the last attempt, so its error does not stand beside a code
            // that is being corrected.
            verify.reset();
            // The sixth digit sends the code without a press of the button. It passes digits and
            // not code, because the state set above is not visible until the next render. Offline
            // nothing is sent, and the button takes over once the connection is back.
            if (digits.length === CODE_LENGTH && isOnline) verify.mutate({ challengeId, code: digits });
          }}
        />
      )}
      <ConsignmentFailure error={verify.error ?? start.error} />
      <Button type="submit" disabled={isBusy || !isOnline || (!!challengeId && code.length < CODE_LENGTH)}>
        {isBusy && <Spinner className="size-5" />}
        {t(challengeId ? "confirm" : "sendCode")}
      </Button>
      {challengeId && (
        <Button
          variant="ghost"
          size="sm"
          disabled={isBusy || !isOnline || seconds > 0}
          onClick={() => start.mutate(token)}
        >
          {seconds > 0 ? t("resendIn", { seconds }) : t("resend")}
        </Button>
      )}
      {invitation.expiresAt && (
        <p className="text-sm text-trovela-grey">{t("validUntil", { time: time(invitation.expiresAt) })}</p>
      )}
    </form>
  );
}
