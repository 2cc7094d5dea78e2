/*
 * Turns the failure of a tender action into a translated alert, or renders nothing.
 */
import { useTranslations } from "#ui/environment";
import type { TenderActionFailure, TenderActionKind } from "../data/use-tender-action";

type TenderFailureTextProps = { failure: TenderActionFailure | undefined; kinds: readonly TenderActionKind[] };

/** Says beside a control why its answer was not taken. */
export function TenderFailureText({ failure, kinds }: TenderFailureTextProps) {
  const t = useTranslations("tenders.invitation.errors");
  // The kinds keep a shared failure beside the control it belongs to.
  if (!failure || !kinds.includes(failure.kind)) return null;
  return (
    <p role="alert" className="text-destructive text-sm">
      {t(failure.reason)}
    </p>
  );
}
