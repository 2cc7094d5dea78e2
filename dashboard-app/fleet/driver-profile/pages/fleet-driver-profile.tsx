/*
 * Shows a signed-in driver his own name, e-mail address and phone number, taken from the session
 * without a request of its own for the profile. The heading and `vehicleTask` appear at once,
 * whatever the state of the session. Below them stands a skeleton while the session loads, then
 * the card, or nothing if there is no user.
 */
import { IdCard, type LucideIcon, Mail, Phone } from "lucide-react";
import type { ReactNode } from "react";
import { useSession } from "#app/runtime";
import { formatPhoneNumber } from "#app/runtime/phones";
import { useTranslations } from "#ui/environment";
import { Badge, Skeleton } from "#ui/foundation";

type FleetDriverProfileProps = {
  /** Leads to what the driver can hand in for his vehicle. */
  vehicleTask?: ReactNode;
};

/** As whom a fleet's driver is signed in. */
export function FleetDriverProfile({ vehicleTask }: FleetDriverProfileProps) {
  const t = useTranslations("fleetDriver.profile");
  const { data: session, isPending } = useSession();
  // The cast only tells the compiler which fields to expect and checks nothing at run time. That
  // is why each field is optional and has a fallback where it is shown.
  const user = session?.user as { name?: string; email?: string; phoneNumber?: string | null } | undefined;
  // A name of blanks becomes an empty string, which is falsy like a missing one, so both get "?"
  // in the circle and the text for an unknown name. The initial is taken by spreading the name,
  // which splits it by code points and does not cut a character outside the basic plane in half.
  const name = user?.name?.trim();
  return (
    <div className="mx-auto flex w-full max-w-3xl flex-col gap-6 px-[calc(1rem-var(--frame-side,0px))] py-8 sm:px-8">
      <header>
        <h1 className="font-semibold text-2xl">{t("title")}</h1>
        <p className="mt-1 text-trovela-grey">{t("description")}</p>
      </header>
      {vehicleTask}
      {isPending && (
        <div className="flex flex-col gap-4 rounded-2xl bg-white p-6 shadow-xs">
          <Skeleton className="h-6 w-48" />
          <Skeleton className="h-5 w-72 max-w-full" />
          <Skeleton className="h-5 w-60 max-w-full" />
        </div>
      )}
      {!isPending && user && (
        <section className="flex flex-col gap-6 rounded-2xl bg-white p-6 shadow-xs">
          <div className="flex items-center gap-4">
            <span
              aria-hidden="true"
              className="flex size-14 shrink-0 items-center justify-center rounded-full bg-trovela-creme font-semibold text-xl"
            >
              {name ? [...name][0]?.toLocaleUpperCase() : "?"}
            </span>
            <div className="flex min-w-0 flex-col items-start gap-1">
              <h2 className="truncate font-semibold text-lg">{name || t("unknownName")}</h2>
              <Badge variant="success">{t("statuses.active")}</Badge>
            </div>
          </div>
          <dl className="grid gap-4 sm:grid-cols-2">
            <Fact icon={Mail} label={t("email")} value={user.email} />
            <Fact icon={Phone} label={t("phone")} value={user.phoneNumber && formatPhoneNumber(user.phoneNumber)} />
            {/* The platform does not tell drivers' licence numbers. */}
            <Fact icon={IdCard} label={t("license")} value={null} />
          </dl>
        </section>
      )}
    </div>
  );
}

type FactProps = { icon: LucideIcon; label: string; value: string | null | undefined };

/**
 * The icon is renamed because JSX takes a lower-case tag for an HTML element. An empty string is
 * shown as a dash just like null or undefined, so callers can pass on what they have.
 */
function Fact({ icon: Icon, label, value }: FactProps) {
  return (
    <div className="relative min-w-0 ps-7 text-sm">
      <dt className="text-trovela-grey">
        <Icon aria-hidden="true" className="absolute start-0 top-0.5 size-4" />
        {label}
      </dt>
      <dd className="break-words font-medium">{value || "—"}</dd>
    </div>
  );
}
