/*
 * Takes an invitation token either to the inviting fleet's booking page or through a claim made
 * here. A token of the wrong shape skips the lookup. For the rest, the redirect component asks for
 * the invitation's details, replaces the address when a booking page can take over, and otherwise
 * falls back to the claim page. That page leaves the work to the claim hook and draws one view for
 * its current status. The ways out to sign in or to set up a business carry this page's own path,
 * so that the visitor can come back and the claim can run again.
 */
import { CircleCheck, CircleX, Handshake, TriangleAlert } from "lucide-react";
import { type ReactNode, useEffect, useState } from "react";
import { publicBookingPageUrl, validateBookingPageSlug } from "#app/customers/booking-pages";
import { getFleetCustomerClaimInfo } from "#app/order-creation/fleet-links";
import { buildHostedLoginUrl, useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, Spinner } from "#ui/foundation";
import { Logo } from "#ui/media";
import { toast } from "#ui/toast";
import { carrierDashboardPath, claimPath, isFleetCustomerClaimToken } from "./fleet-customer-claim";
import { useFleetCustomerClaim } from "./use-fleet-customer-claim";

type ClaimProps = { token: string };

/** Where the link in a fleet's invitation leads: to the fleet's booking page, if it has one, which goes on from there. */
export const ClaimLinkRoute = ({ token }: ClaimProps) => <ClaimRedirect key={token} token={token} />;

function ClaimRedirect({ token }: ClaimProps) {
  const t = useTranslations("fleetCustomerClaim");
  const { locale } = useDashboardLocation();
  const { replace } = useDashboardRouter();
  // React reads this initial value only on mount. The key on the token in the route above forces a
  // new mount for another token, so the check runs again for it. A malformed token starts out as
  // true, and no lookup is sent.
  const [staysHere, setStaysHere] = useState(!isFleetCustomerClaimToken(token));

  useEffect(() => {
    if (staysHere) return;
    // Belongs to one pass of the effect. The cleanup sets it, so an answer that arrives after the
    // visitor has left, or after the locale or token has changed, neither navigates nor sets
    // state.
    let isLeft = false;
    findBookingPage(locale, token).then((address) => {
      if (isLeft) return;
      // Replacing instead of pushing keeps this address from staying behind as a step in the
      // history, where going back would only send the visitor forward again.
      if (address) replace(address);
      else setStaysHere(true);
    });
    return () => {
      isLeft = true;
    };
  }, [locale, token, staysHere, replace]);

  if (staysHere) return <ClaimLinkPage token={token} />;
  return (
    <ClaimFrame>
      <Waiting>{t("checking")}</Waiting>
    </ClaimFrame>
  );
}

/** The booking page of whoever has sent a valid invitation, with the invitation. */
async function findBookingPage(locale: string, token: string): Promise<string | undefined> {
  // Every failure in here ends as undefined, including an address that the URL constructor
  // rejects. The caller relies on this: it has no catch, and a rejected promise would leave the
  // visitor on the waiting view.
  try {
    const { valid, expired, bookingPageSlug } = await getFleetCustomerClaimInfo(token);
    // Invalid and expired invitations stay on this page, which has a message for each. A slug that
    // fails validation counts as no booking page, so no address is built from it.
    if (!valid || expired || !validateBookingPageSlug(bookingPageSlug).ok) return undefined;
    const page = new URL(publicBookingPageUrl(locale, bookingPageSlug));
    // The parameter is set through the URL object, which escapes the token and keeps any other
    // parameters of the address.
    page.searchParams.set("invite", token);
    return page.href;
  } catch {
    // The page here asks again, and says what is wrong.
    return undefined;
  }
}

/** Connects a business with the fleet that has invited it. */
export function ClaimLinkPage({ token }: ClaimProps) {
  const t = useTranslations("fleetCustomerClaim");
  const { locale } = useDashboardLocation();
  const router = useDashboardRouter();
  // Whoever opens the link wants to connect, so the hook runs as active: a missing session or
  // business leads to a request to act and not to the silent pending status.
  const { status, claim, retry } = useFleetCustomerClaim({
    token,
    active: true,
    // Runs after the hook has set its success status, so the success view below shows only until
    // the dashboard has opened.
    onAccepted({ fleetOrganizationId }) {
      toast.success(t("toast.linked"));
      router.push(carrierDashboardPath(fleetOrganizationId));
    },
  });
  // An empty name falls back as well as a missing one, so the texts have a name to show even
  // before the claim has loaded.
  const fleet = claim?.fleetName || t("fallbackFleetName");
  const email = claim?.maskedEmail ?? "";
  // With the locale "de" and the token "fcl_v1_a" this is "/de/claim/fcl_v1_a". Signing in and
  // setting up a business both get it as the place to return to.
  const returnTo = claimPath(locale, token);

  const content = () => {
    switch (status) {
      case "checking":
        return <Waiting>{t("checking")}</Waiting>;
      case "accepting":
        return <Waiting>{t("accepting", { fleet })}</Waiting>;
      // The status doubles as the first part of the message key, as in "expired.title", so
      // renaming either status also means renaming its translations.
      case "invalid":
      case "expired":
        return (
          <Message icon={<TriangleAlert className="size-10 text-amber-text" />} title={t(`${status}.title`)}>
            {t(`${status}.description`)}
          </Message>
        );
      case "requires-auth":
        return (
          <>
            <Message
              icon={<Handshake className="size-10 text-trovela-blue" />}
              title={t("requiresAuth.title", { fleet })}
            >
              {t("requiresAuth.description", { fleet, email })}
            </Message>
            <a
              href={buildHostedLoginUrl(returnTo, { app: "dashboard", locale })}
              className={buttonVariants({ size: "sm", className: "px-4" })}
            >
              {t("requiresAuth.cta")}
            </a>
          </>
        );
      // The return path is escaped once more as a whole, because it travels as a single query
      // value: "/de/claim/fcl_v1_a" becomes "%2Fde%2Fclaim%2Ffcl_v1_a".
      case "requires-business":
        return (
          <>
            <Message icon={<Handshake className="size-10 text-trovela-blue" />} title={t("requiresBusiness.title")}>
              {t("requiresBusiness.description", { fleet })}
            </Message>
            <Button
              size="sm"
              className="px-4"
              onClick={() => router.push(`/onboarding/business?returnTo=${encodeURIComponent(returnTo)}`)}
            >
              {t("requiresBusiness.cta")}
            </Button>
          </>
        );
      case "success":
        return (
          <Message icon={<CircleCheck className="size-10 text-green-text" />} title={t("success.title", { fleet })}>
            {t("success.description")}
          </Message>
        );
      case "email-mismatch":
        return (
          <Message icon={<TriangleAlert className="size-10 text-amber-text" />} title={t("emailMismatch.title")}>
            {t("emailMismatch.description", { email })}
          </Message>
        );
      // Retrying repeats the whole run, from loading the invitation to accepting it, and not just
      // the step that failed.
      case "error":
        return (
          <>
            <Message icon={<CircleX className="size-10 text-red-text" />} title={t("error.title")}>
              {t("error.description")}
            </Message>
            <Button variant="outline" size="sm" className="px-4" onClick={retry}>
              {t("error.retry")}
            </Button>
          </>
        );
      // The hook reports this only when it is not active, which does not happen on this page. The
      // case keeps the switch complete over all statuses.
      case "pending":
        return null;
    }
  };
  return <ClaimFrame>{content()}</ClaimFrame>;
}

const ClaimFrame = ({ children }: { children: ReactNode }) => (
  <div className="flex min-h-dvh flex-col items-center justify-center gap-6 bg-trovela-creme px-4 py-10">
    <Logo />
    <main className="flex w-full max-w-lg flex-col items-center gap-5 rounded-2xl bg-white p-8 text-center shadow-xs">
      {children}
    </main>
  </div>
);

const Waiting = ({ children }: { children: ReactNode }) => (
  <p role="status" className="flex items-center gap-3 text-trovela-grey">
    <Spinner className="size-5" />
    {children}
  </p>
);

type MessageProps = { icon: ReactNode; title: string; children: ReactNode };

const Message = ({ icon, title, children }: MessageProps) => (
  <div role="status" className="flex flex-col items-center gap-4">
    <span aria-hidden="true">{icon}</span>
    <h1 className="font-semibold text-2xl">{title}</h1>
    <p className="text-sm text-trovela-grey">{children}</p>
  </div>
);
