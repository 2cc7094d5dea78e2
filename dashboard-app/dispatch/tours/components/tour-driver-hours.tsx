/*
 * Puts the result of the driving and working hours check into words, in three places: the editor's
 * status block, the confirmation question and the break rows between stops. The components share
 * one hook that translates messages made of a key and its values. They do not start a check; they
 * draw the state they are given, in which an older result can still be present while a new check
 * runs.
 */
import { Check, Pause, TriangleAlert } from "lucide-react";
import {
  type DriverHoursCheckState,
  type DriverHoursMessage,
  driverHoursBreakMessage,
  driverHoursVerdict,
  driverHoursViolationMessage,
} from "#app/tours";
import type { DriverHoursBreak } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

/**
 * Gives the plain translator for fixed keys and textOf for messages whose key is known only at run
 * time.
 */
function useDriverHoursText() {
  const t = useTranslations("tourSheet.driverHours");
  // Each message brings the values that its own text names.
  const write = t as unknown as (key: string, values: object) => string;
  // The cast above turns off the type check on keys and values, so a message with a key missing
  // from the translations is not caught by the compiler.
  const textOf = ({ key, values }: DriverHoursMessage) => write(key, values);
  return { t, textOf };
}

/** Whether a tour can be driven within the rules on driving and working time. */
export function TourDriverHoursStatus({ check }: { check: DriverHoursCheckState }) {
  const { t, textOf } = useDriverHoursText();
  const locale = useLocale();
  const { result, checking, failed } = check;
  // With no result yet, a failure is named before a running check; when neither applies the text
  // is empty and nothing is drawn. Once there is a result it stays on screen, dimmed while a newer
  // check runs, so the block does not flicker between edits.
  if (!result) {
    const text = failed ? t("unavailable") : checking ? t("checking") : "";
    return text && <p className="text-sm text-trovela-grey">{text}</p>;
  }
  const { tone, headline, details, assumptions } = driverHoursVerdict(result, locale);
  // Any tone other than "ok" gets the warning sign and the amber text.
  const Icon = tone === "ok" ? Check : TriangleAlert;
  return (
    <div className="flex flex-col gap-1 text-sm">
      <p
        role="status"
        aria-busy={checking}
        className={cn(
          "flex items-start gap-2 font-medium transition-opacity",
          tone === "ok" ? "text-green-text" : "text-amber-text",
          checking && "opacity-60",
        )}
      >
        <Icon aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
        {textOf(headline)}
      </p>
      {details.length > 0 && <p>{joinFacts(details.map(textOf))}</p>}
      {assumptions.length > 0 && (
        <p className="text-trovela-grey text-xs">{joinFacts(assumptions.map((key) => t(key)))}</p>
      )}
    </div>
  );
}

/** The same in the question before a change is sent: only what speaks against it. */
export function TourDriverHoursConfirmLine({ check }: { check: DriverHoursCheckState }) {
  const { t, textOf } = useDriverHoursText();
  const locale = useLocale();
  // Just the first violation is named; if the result holds two, the second is not mentioned in the
  // question.
  const violation = check.result?.violations[0];
  // A running check comes first here, unlike in the status block: the violation at hand may belong
  // to an older draft, and the user is about to decide on the present one.
  if (check.checking) return <p role="status">{t("checking")}</p>;
  if (violation) {
    const text = textOf(driverHoursViolationMessage(violation, locale));
    return (
      <p role="alert" className="text-amber-text">
        {t("confirmViolation", { violation: text })}
      </p>
    );
  }
  // A check that found no violation adds nothing to the question; one that failed says so, so that
  // silence is not taken for a pass.
  return check.failed ? <p>{t("unavailable")}</p> : null;
}

/** A break between two stops. */
export function TourBreakRow({ pause, formatTime }: { pause: DriverHoursBreak; formatTime: (date: Date) => string }) {
  // The caller supplies formatTime, so the times of a break are written in the same way as it
  // writes its others.
  const { textOf } = useDriverHoursText();
  const locale = useLocale();
  return (
    <div className="relative flex items-center gap-3 text-sm text-trovela-grey">
      <span className="z-1 flex size-6 shrink-0 items-center justify-center rounded-full border border-trovela-creme bg-white">
        <Pause aria-hidden="true" className="size-3" />
      </span>
      <span className="truncate">{textOf(driverHoursBreakMessage(pause, locale, formatTime))}</span>
    </div>
  );
}
