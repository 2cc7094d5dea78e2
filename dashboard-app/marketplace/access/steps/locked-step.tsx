import { Code, ConnectError } from "@connectrpc/connect";
import { platformNow, useDateFormats } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { ReadinessAlert, remindOwnerAboutPlatformAccess } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { PlatformAccessStepFrame } from "../components/access-step-frame";
import { usePlatformAccessPageTitle } from "../data/use-access-texts";
import type { PlatformAccessLock } from "../data/use-platform-access-rights";
import type { PlatformAccessStepProps } from "./step-props";

type LockedStepProps = Pick<PlatformAccessStepProps, "page" | "onAdvance" | "onBack"> & {
  lock: PlatformAccessLock;
  /** When the owner may be reminded of this step again; nothing before the first reminder. */
  nextReminder: Date | undefined;
  onReminded: (nextAllowedAt: Date) => void;
};

const DAY_MS = 86_400_000;

/**
 * Reminds the owner, which the platform does once a day. So it refuses when he has been reminded already: by a colleague, or by
 * the press before, whose answer got lost.
 */
async function remindOnceADay(step: string): Promise<{ nextAllowedAt: Date }> {
  try {
    return await remindOwnerAboutPlatformAccess(step);
  } catch (error) {
    if (ConnectError.from(error).code !== Code.ResourceExhausted) throw error;
    return { nextAllowedAt: new Date(platformNow() + DAY_MS) };
  }
}

/** Stands in place of a step that somebody else has to take. */
export function LockedStep({ page, lock, nextReminder, onReminded, onAdvance, onBack }: LockedStepProps) {
  const t = useTranslations("fleetPlatformAccess");
  const tForm = useTranslations("fleetMarketplaceReadiness.form");
  const dates = useDateFormats();
  const titleOf = usePlatformAccessPageTitle();
  const remind = useChange({
    send: () => remindOnceADay(page.id),
    ifUnanswered: "again",
    onSuccess: ({ nextAllowedAt }) => onReminded(nextAllowedAt),
  });
  const time = nextReminder && dates.moment(nextReminder);
  return (
    <PlatformAccessStepFrame
      title={titleOf(page.id)}
      notice={remind.isError && <ReadinessAlert title={t("remindFailed")} />}
      footnote={time && t("reminded", { time })}
      onBack={onBack}
      secondary={
        nextReminder || page.done
          ? undefined
          : { label: t("remindOwner"), disabled: remind.isPending, onClick: () => remind.mutate() }
      }
      primary={{ label: tForm("continue"), onClick: onAdvance }}
    >
      <p>{t(lock === "owner" ? "ownerOnlyBody" : "billingOnlyBody")}</p>
    </PlatformAccessStepFrame>
  );
}
