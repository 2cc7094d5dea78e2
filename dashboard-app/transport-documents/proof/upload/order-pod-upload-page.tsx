/*
 * Loads one stop, either through an adapter or by checking the token of a link, and shows the
 * notice, the spinner or the proof form that fits. The loaded link feeds the draft hook, and the
 * form appears only when that draft is ready. Submission ends here as a local flag that replaces
 * the form with a confirmation. The order of the early returns matters, since a stop that is
 * already proven arrives as an error.
 */
import { useQuery } from "@tanstack/react-query";
import { CircleCheck, MapPin, TriangleAlert } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import {
  isAlreadyProven,
  isLinkUsed,
  type ProofOfDeliveryUploadLink,
  verifyProofOfDeliveryUploadLink,
} from "../data/upload-links";
import { type ProofOfDeliverySubmission, uploadProofOfDelivery } from "../data/upload-proof";
import { usePodUploadDraft } from "../data/use-pod-upload-draft";
import { PodContactCard } from "./pod-contact-card";
import { StopProofForm } from "./stop-proof-form";

/** Where a stop comes from and its proof goes to, when no link stands for them. */
export type PodUploadAdapter = {
  /** Tells this stop from others. */
  key: readonly unknown[];
  load(): Promise<ProofOfDeliveryUploadLink>;
  /**
   * Handed to the form detached from the adapter, as is `isProven`, so an implementation must not
   * rely on `this`.
   */
  upload(submission: ProofOfDeliverySubmission): Promise<unknown>;
  /** Whether the stop has its proof, as the platform knows it now. */
  isProven(): Promise<boolean>;
};

export type OrderPodUploadPageProps = {
  token: string;
  /** Whose drafts these are. */
  scope?: string;
  adapter?: PodUploadAdapter | undefined;
  onBusyChange?: (isBusy: boolean) => void;
  /** Whether something has been entered that is kept nowhere but here. */
  onUnsavedChange?: (isUnsaved: boolean) => void;
  onCompleted?: () => Promise<unknown> | unknown;
  /** What a failed `load` of the adapter means. */
  loadError?: string;
  /**
   * The page passes this on to the form, which supplies the action; on the notices and the spinner
   * no footer is drawn.
   */
  footer: (action: ReactNode) => ReactNode;
};

/** Hands in the proof of one stop. */
export function OrderPodUploadPage({
  token,
  scope = "link",
  adapter,
  onBusyChange,
  onUnsavedChange,
  onCompleted,
  loadError,
  footer,
}: OrderPodUploadPageProps) {
  const t = useTranslations("orderPodUpload");
  const tCommon = useTranslations("common");
  // Set by the form after a successful submission. It is checked before anything else, so the
  // confirmation stays whatever the query says later.
  const [isSubmitted, setSubmitted] = useState(false);
  const {
    data: link,
    isPending,
    isError,
    error,
    isFetching,
    refetch,
  } = useQuery({
    queryKey: ["proof-upload", adapter?.key ?? token],
    // The adapter wins when both it and a token are given. With neither, the query is disabled and
    // would stay pending for good, which is why that case is caught below before the spinner.
    // Nothing is retried by itself; the retry button calls refetch.
    queryFn: () => (adapter ? adapter.load() : verifyProofOfDeliveryUploadLink(token)),
    enabled: Boolean(adapter || token),
    // What somebody is filling in stays as it is, also when everything on the page is read anew.
    staleTime: "static",
    gcTime: 0,
    retry: false,
    meta: { silent: true },
  });
  // Called before any early return, as hooks must be, so it also has to cope with a link that is
  // still undefined.
  const state = usePodUploadDraft(link, scope);
  // A draft that cannot be stored would be lost on leaving. After submission there is nothing left
  // to lose.
  const isUnsaved = !isSubmitted && state?.status === "unavailable";
  // An effect event reads the latest callback without being a dependency, so a parent that passes
  // a new function on each render does not set off the effect again.
  const tellUnsaved = useEffectEvent((isLost: boolean) => onUnsavedChange?.(isLost));
  // The cleanup reports false, so a parent that blocks leaving is released when this page
  // unmounts.
  useEffect(() => {
    tellUnsaved(isUnsaved);
    return () => tellUnsaved(false);
  }, [isUnsaved]);

  // Must come before the check of isError: a stop that already has its proof is good news for the
  // driver and would otherwise be shown as an invalid link.
  if (isSubmitted || isAlreadyProven(error)) {
    return (
      <Notice icon={<CircleCheck aria-hidden="true" className="size-8 text-green-text" />} title={t("submittedTitle")}>
        {t("submitted")}
      </Notice>
    );
  }
  // A link can load without an order context. The form has nothing to work on then, so it is
  // treated like an invalid one, but without a retry button because the query did not fail.
  const isUnusable = link !== undefined && !link.orderContext;
  if (isError || isUnusable || (!adapter && !token)) {
    const warning = <TriangleAlert aria-hidden="true" className="size-8 text-amber-text" />;
    return (
      <Notice icon={warning} title={loadError ?? t("invalidLinkTitle")}>
        {!loadError && t("invalidLink")}
        {isError && (
          <Button variant="outline" size="sm" disabled={isFetching} onClick={() => refetch()}>
            {tCommon("retry")}
          </Button>
        )}
      </Notice>
    );
  }
  // The query may be finished while the draft is still being read. Showing the form earlier would
  // let somebody type before the stored entries are there.
  if (isPending || !state?.ready) {
    return (
      <p role="status" className="flex items-center justify-center gap-2 p-10 text-trovela-grey">
        <Spinner className="size-5" />
        {t("verifying")}
      </p>
    );
  }
  return (
    <>
      <StopSummary link={link} />
      <StopProofForm
        link={link}
        draft={state.draft}
        status={state.status}
        keeper={state.keeper}
        upload={adapter?.upload ?? uploadProofOfDelivery}
        isProven={adapter?.isProven ?? (() => isLinkUsed(link.token))}
        isDriver={adapter !== undefined}
        onBusyChange={onBusyChange}
        onCompleted={onCompleted}
        onSubmitted={() => setSubmitted(true)}
        footer={footer}
      />
    </>
  );
}

function Notice({ icon, title, children }: { icon: ReactNode; title: string; children: ReactNode }) {
  return (
    <div role="status" className="flex flex-col items-center gap-3 p-10 text-center">
      {icon}
      <h2 className="font-semibold text-lg">{title}</h2>
      <div className="flex flex-col items-center gap-4 text-trovela-grey">{children}</div>
    </div>
  );
}

/** Where the driver is, what he is to mind there, and whom he can ask. */
function StopSummary({ link }: { link: ProofOfDeliveryUploadLink }) {
  const t = useTranslations("orderPodUpload");
  // The context is optional in the type, so an empty object stands in and each part below is shown
  // only if present.
  const { targetWaypoint: stop, fleetContact, shipment, orderReference } = link.orderContext ?? {};
  // Stops are counted from 0 in the data and from 1 on screen: index 0 reads as stop 1. Other
  // targets are named after the checkpoint of the link.
  const where =
    stop?.kind === "stop"
      ? t("atStop", { number: stop.waypointIndex + 1 })
      : t(link.checkpoint === "pickup" ? "atPickup" : "atDropoff");
  return (
    <section aria-label={where} className="mb-4 flex flex-col gap-3 rounded-xl border bg-white p-4 text-sm">
      <div className="flex gap-3">
        <MapPin aria-hidden="true" className="mt-0.5 size-5 shrink-0" />
        <div className="min-w-0">
          <p className="text-trovela-grey">
            {joinFacts([where, orderReference && t("orderReference", { orderId: orderReference })])}
          </p>
          {stop?.address && <p className="break-words font-semibold text-base">{stop.address}</p>}
          {stop?.handoffNote && <p className="whitespace-pre-line break-words">{stop.handoffNote}</p>}
          {shipment?.cargoDescription && (
            <p className="break-words text-trovela-grey">{`${t("shipmentTitle")}: ${shipment.cargoDescription}`}</p>
          )}
        </div>
      </div>
      {(stop?.contactName || stop?.contactPhone) && (
        <PodContactCard name={stop.contactName} role={t("stopContactRole")} phone={stop.contactPhone} />
      )}
      {fleetContact && (
        <PodContactCard
          name={fleetContact.name}
          role={t("fleetContactRole")}
          phone={fleetContact.phone}
          email={fleetContact.email}
          logoUrl={fleetContact.logoUrl}
        />
      )}
    </section>
  );
}
