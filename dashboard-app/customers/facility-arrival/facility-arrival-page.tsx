/*
 * Shows a driver the visit behind an arrival link and lets him check in and out without an account
 * page around it. The token from the URL hash is the key to everything: it is checked for form
 * first, then used to load the pass and to send the two actions. The status in the pass, not local
 * state, decides which step is shown. Times and day comparisons use the time zone of the pass, so
 * the phone's own zone does not matter.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { Check } from "lucide-react";
import { type ReactNode, useState } from "react";
import { formatOrderReference } from "#app/orders";
import { useFacilityAccess, useFacilityAccessActions } from "#app/orders/facilities";
import {
  DashboardLink,
  formatTimeWindowRange,
  formatZonedDateKey,
  resolveTimeZone,
  timeWindowLabels,
  todayDateKey,
  useDashboardLocation,
  useNow,
} from "#app/runtime";
import { type FacilityArrivalPass, FacilityVisitStatus } from "#sdk/gen/facilities/v1/facilities_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn, Input, Spinner } from "#ui/foundation";
import { Logo } from "#ui/media";
import { LoadFailure } from "#ui/tables";
import { isArrivalAccessError, isFacilityArrivalToken, readArrivalTokenFromHash } from "./arrival-token";

/** What a driver opens at the gate: his time at the dock, and the buttons by which he reports. */
export function FacilityArrivalPage() {
  const { hash } = useDashboardLocation();
  // A token of the wrong form shows the invalid-link text without a request. The key on the token
  // remounts the visit when the hash changes, so a typed license plate does not pass from one
  // visit to the next.
  const token = readArrivalTokenFromHash(hash);
  return (
    <main className="flex min-h-dvh flex-col items-center gap-6 bg-trovela-creme p-4 sm:pt-16">
      <div className="flex w-full max-w-md items-center justify-between">
        <Logo className="h-8 w-auto" />
        <ArrivalLanguageSwitch accessToken={token} />
      </div>
      <section className="flex w-full max-w-md flex-col gap-5 rounded-xl bg-white p-6">
        {isFacilityArrivalToken(token) ? <ArrivalVisit key={token} accessToken={token} /> : <LinkInvalid />}
      </section>
    </main>
  );
}

const LANGUAGES = ["de", "en"] as const;

/**
 * The language is part of the path, so switching it is a navigation, and the token must be put
 * into the new hash or the visit would be lost. It is encoded here because
 * readArrivalTokenFromHash decodes it again.
 */
export function ArrivalLanguageSwitch({ accessToken }: { accessToken: string }) {
  const t = useTranslations("facilityArrival");
  const current = useLocale();
  return (
    <nav aria-label={t("language")} className="flex gap-1">
      {LANGUAGES.map((language) => (
        <DashboardLink
          key={language}
          href={`/${language}/facility-arrival#${encodeURIComponent(accessToken)}`}
          aria-current={current === language ? "true" : undefined}
          className={cn(
            "rounded-md px-2.5 py-1.5 font-medium text-sm text-trovela-grey outline-none hover:text-trovela-navy",
            "focus-visible:ring-2 focus-visible:ring-trovela-blue aria-[current=true]:bg-white aria-[current=true]:text-trovela-navy",
          )}
        >
          {language.toUpperCase()}
        </DashboardLink>
      ))}
    </nav>
  );
}

function LinkInvalid() {
  const t = useTranslations("facilityArrival");
  return <p role="alert">{t("linkInvalid")}</p>;
}

function ArrivalVisit({ accessToken }: { accessToken: string }) {
  const t = useTranslations("facilityArrival");
  const { data, error, isFetching, refetch } = useFacilityAccess(accessToken, true);
  // Comes before the loading and error checks, so a pass already loaded stays on screen while a
  // refresh runs or after it fails.
  if (data?.arrivalPass) return <ArrivalPass accessToken={accessToken} pass={data.arrivalPass} />;
  // Also covers a retry after a failure: the spinner replaces the error message until the new
  // answer is in.
  if (isFetching) {
    return (
      <p role="status" className="flex items-center gap-2">
        <Spinner className="size-4" />
        {t("loading")}
      </p>
    );
  }
  // An answer without a pass and without an error is treated like a dead link. Only failures
  // outside the access codes offer a retry, since repeating a refused request would not help.
  if (!error || isArrivalAccessError(error)) return <LinkInvalid />;
  return <LoadFailure inline message={t("connectionFailed")} onRetry={refetch} />;
}

export function ArrivalDetailRow({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="grid grid-cols-[6.5rem_1fr] gap-3">
      <dt className="text-trovela-grey">{label}</dt>
      <dd className="min-w-0 break-words">{children}</dd>
    </div>
  );
}

function ArrivalPass({ accessToken, pass }: { accessToken: string; pass: FacilityArrivalPass }) {
  const t = useTranslations("facilityArrival");
  const labels = timeWindowLabels(useTranslations("timeWindows"));
  const locale = useLocale();
  const timeZone = resolveTimeZone(pass.timeZone);
  const { scheduledStart: start, scheduledEnd: end } = pass;
  // Either end may be missing. The row is shown when at least one is set, and the formatter gets
  // undefined for the other.
  const window = { start: start && timestampDate(start), end: end && timestampDate(end) };
  return (
    <>
      <h1 className="font-semibold text-xl">{pass.facilityLabel}</h1>
      <dl className="flex flex-col gap-2 text-sm">
        {(start || end) && (
          <ArrivalDetailRow label={t("timeWindow")}>
            {formatTimeWindowRange(window, locale, timeZone, { labels })}
          </ArrivalDetailRow>
        )}
        <ArrivalDetailRow label={t("address")}>{pass.location?.address || "—"}</ArrivalDetailRow>
        <ArrivalDetailRow label={t("resource")}>{pass.resourceName || "—"}</ArrivalDetailRow>
        <ArrivalDetailRow label={t("order")}>{formatOrderReference(pass.orderId)}</ArrivalDetailRow>
      </dl>
      <VisitProgress accessToken={accessToken} pass={pass} timeZone={timeZone} />
    </>
  );
}

type VisitProgressProps = { accessToken: string; pass: FacilityArrivalPass; timeZone: string };

/** Where the visit stands, and the step that the driver takes next. */
function VisitProgress({ accessToken, pass, timeZone }: VisitProgressProps) {
  const t = useTranslations("facilityArrival");
  const locale = useLocale();
  const { checkOut } = useFacilityAccessActions(accessToken);
  // Gives the clock time alone for today, and adds weekday, day and month for another date. Passed
  // down to CheckIn so that all times of a visit read alike.
  const timeOf = (timestamp: Timestamp) => {
    const time = timestampDate(timestamp);
    // Both sides are calendar days in the visit's zone. For Berlin in summer, 22:30 UTC is already
    // 00:30 of the next day, so comparing UTC dates would be wrong around midnight.
    const isToday = formatZonedDateKey(time, timeZone) === todayDateKey(timeZone);
    const day = { weekday: "short", day: "numeric", month: "short" } as const;
    const clock = { hour: "2-digit", minute: "2-digit", hourCycle: "h23", timeZone } as const;
    // Spreading `false` adds no options, which leaves just the clock for today. The zone sits in
    // `clock`, so it applies in both cases, to the date as well.
    return new Intl.DateTimeFormat(locale, { ...(!isToday && day), ...clock }).format(time);
  };
  const { status, checkedInAt, completedAt } = pass;

  if (status === FacilityVisitStatus.COMPLETED) {
    return <VisitState>{completedAt ? t("completedAt", { time: timeOf(completedAt) }) : t("completed")}</VisitState>;
  }
  // Any status other than COMPLETED, CHECKED_IN and IN_SERVICE leads to check-in, an unspecified
  // one included; there the opening and closing times decide what is shown.
  if (status !== FacilityVisitStatus.CHECKED_IN && status !== FacilityVisitStatus.IN_SERVICE) {
    return <CheckIn accessToken={accessToken} pass={pass} timeOf={timeOf} />;
  }
  // Check-out is offered both after check-in and during service; service only adds a line of text.
  // The button is disabled while the request runs, so a second tap does not send another.
  return (
    <div className="flex flex-col gap-4">
      <VisitState>{checkedInAt ? t("checkedInAt", { time: timeOf(checkedInAt) }) : t("checkedIn")}</VisitState>
      {status === FacilityVisitStatus.IN_SERVICE && <p role="status">{t("inService")}</p>}
      <Button disabled={checkOut.isPending} onClick={() => checkOut.mutate()}>
        {t("checkOut")}
      </Button>
      {checkOut.isError && <Failure>{t("checkOutFailed")}</Failure>}
    </div>
  );
}

type CheckInProps = { accessToken: string; pass: FacilityArrivalPass; timeOf: (timestamp: Timestamp) => string };

/**
 * The hooks stand above the early returns, because React needs them in the same order on each
 * render, also when the form gives way to a message.
 */
function CheckIn({ accessToken, pass: { checkInOpensAt, checkInClosesAt }, timeOf }: CheckInProps) {
  const t = useTranslations("facilityArrival");
  const { checkIn } = useFacilityAccessActions(accessToken);
  const [licensePlate, setLicensePlate] = useState("");
  // Who is early waits with the page open.
  const now = new Date(useNow());

  // A missing bound does not restrict. The bounds themselves are inside: opening at 08:00:00, the
  // form is there at exactly 08:00:00, and it goes only once the closing time has passed.
  if (checkInOpensAt && now < timestampDate(checkInOpensAt)) {
    return <p role="status">{t("checkInOpensAt", { time: timeOf(checkInOpensAt) })}</p>;
  }
  if (checkInClosesAt && now > timestampDate(checkInClosesAt)) return <p role="status">{t("checkInClosed")}</p>;
  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        // Surrounding blanks are cut off; a field left empty is sent as an empty string, so the
        // plate is not required on this side.
        checkIn.mutate(licensePlate.trim());
      }}
    >
      <Input
        label={t("licensePlate")}
        autoCapitalize="characters"
        autoComplete="off"
        value={licensePlate}
        onChange={({ target }) => setLicensePlate(target.value)}
      />
      <Button type="submit" disabled={checkIn.isPending}>
        {t("checkIn")}
      </Button>
      {checkIn.isError && <Failure>{t("checkInFailed")}</Failure>}
    </form>
  );
}

/**
 * The status role lets screen readers announce the new state politely, while Failure below uses
 * alert to interrupt.
 */
const VisitState = ({ children }: { children: ReactNode }) => (
  <p role="status" className="flex items-center gap-2 font-semibold text-green-text">
    <Check aria-hidden="true" className="size-4" />
    {children}
  </p>
);

const Failure = ({ children }: { children: ReactNode }) => (
  <p role="alert" className="text-destructive text-sm">
    {children}
  </p>
);
