/*
 * Lets a fleet pick vehicles and send one banner application for all of them. The outer component
 * owns the dialog frame, while Enrollment holds the selection and the request. Vehicles, kind and
 * existing applications become rows, the rows yield the offered ones and the current selection,
 * and the selection feeds both the checkboxes and the submit button. Searching and paging are
 * handed to the parent through callbacks. After a successful send the applications are read anew
 * before the dialog closes.
 */
import { createClient } from "@connectrpc/connect";
import { type ReactNode, useState } from "react";
import { DashboardLink, formatMoney, promotionsTransport, refusalText } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useUnsavedChanges } from "#app/runtime/records";
import {
  type BannerApplication,
  type BannerProgramTerms,
  PromotionService,
  type PromotionVehicleKind,
} from "#sdk/gen/promotions/v1/promotions_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn, Skeleton } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { SearchField } from "#ui/tables";
import { toast } from "#ui/toast";
import { type BannerVehicle, buildApplyForBannerRequest } from "../rules/banner-program";
import { BANNER_PROGRAM_KEY } from "../rules/constants";
import {
  BANNER_ENROLMENT_BATCH_LIMIT,
  type CandidateVehicle,
  enrollmentRows,
  enrollmentSelection,
  offeredRows,
} from "../rules/enrollment";
import { BannerEnrollmentVehicleRow } from "./banner-enrollment-vehicle-row";

/** Longer lists can be searched. */
const SEARCH_FROM = 8;

const promotions = createClient(PromotionService, promotionsTransport);

type BannerEnrollmentDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  vehicles: readonly CandidateVehicle[];
  terms: BannerProgramTerms | undefined;
  applications: readonly BannerApplication[];
  kind: PromotionVehicleKind;
  search: string;
  onSearch: (text: string) => void;
  isLoading: boolean;
  isError: boolean;
  /**
   * Paging is optional. Without hasMore no button for more is drawn, so a caller with a complete
   * list can leave all three out.
   */
  hasMore?: boolean;
  isLoadingMore?: boolean;
  onLoadMore?: () => unknown;
  /** Reads the applications anew. */
  onApplied: () => Promise<unknown>;
  vehiclesHref: string;
};

/** Applies for the banner with vehicles that have both photos. */
export function BannerEnrollmentDialog({ open, onOpenChange, ...content }: BannerEnrollmentDialogProps) {
  // The selection lives in Enrollment, beneath DialogContent, so it lasts as long as that content
  // stays mounted.
  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      <DialogContent className="max-w-lg">
        <Enrollment {...content} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  );
}

type EnrollmentProps = Omit<BannerEnrollmentDialogProps, "open" | "onOpenChange"> & { onClose: () => void };

function Enrollment({ vehicles, terms, applications, kind, search, onSearch, ...props }: EnrollmentProps) {
  const {
    isLoading,
    isError,
    hasMore = false,
    isLoadingMore = false,
    onLoadMore,
    onApplied,
    vehiclesHref,
    onClose,
  } = props;
  const t = useTranslations("bannerEnrollment");
  const tCommon = useTranslations("bannerProgramme");
  const locale = useLocale();
  // Stays undefined until the user ticks a row or types a search; enrollmentSelection gets that
  // undefined and can tell an untouched list from one where everything was unticked, which is an
  // empty array.
  const [chosen, setChosen] = useState<string[]>();

  // Both lists are kept because an empty offer has two meanings: rows without offers read as all
  // applied, no rows at all as no vehicles.
  const rows = enrollmentRows({ vehicles, kind, applications });
  const offered = offeredRows(rows);
  const selected = enrollmentSelection({ chosen, rows, kind, search });
  const count = selected.length;
  // A count equal to the limit may still be sent; one more disables the submit button and shows
  // the alert.
  const isOverLimit = count > BANNER_ENROLMENT_BATCH_LIMIT;

  // Takes the vehicles as an argument of mutate, so the request and the check after a missing
  // answer both work on the list as it was at the click.
  const apply = useChange({
    send: (named: readonly BannerVehicle[], attempt) => {
      const { request, headers } = buildApplyForBannerRequest(BANNER_PROGRAM_KEY, named, attempt);
      return promotions.applyForBanner(request, { headers });
    },
    // All vehicles are taken or none, so one that is there stands for all.
    ifUnanswered: {
      newIn: async () => {
        const request = { programKey: BANNER_PROGRAM_KEY, includeVehicleApplications: true };
        return (await promotions.getMyApplication(request)).applications;
      },
      // An application without a vehicle yields undefined here and so matches none of the named
      // ids.
      isIt: ({ vehicle }, named) => named.some(({ vehicleId }) => vehicleId === vehicle?.vehicleId),
    },
    // The dialog closes last: if onApplied rejects, neither the success toast nor onClose is
    // reached.
    onSuccess: async () => {
      await onApplied();
      toast.success(t("submitted"));
      onClose();
    },
    // A refusal that has its own text is shown with it; the general message covers a null or
    // undefined one.
    onError: (error) => {
      toast.error(refusalText(error) ?? tCommon("applyFailed"));
    },
  });

  // The first argument is fixed at false, so ticked boxes are not reported as unsaved; the running
  // request is.
  useUnsavedChanges(false, apply.isPending);

  // The order of the checks matters: an error wins over loading, and both win over rows, so the
  // empty hints appear only once loading has ended without an error.
  function list(): ReactNode {
    if (isError) {
      return (
        <p role="alert" className="text-destructive text-sm">
          {t("loadError")}
        </p>
      );
    }
    if (isLoading) {
      return (
        <div role="status" className="flex flex-col gap-2">
          <span className="sr-only">{t("loading")}</span>
          <Skeleton className="h-15" />
          <Skeleton className="h-15" />
        </div>
      );
    }
    if (offered.length > 0) {
      // Toggling starts from selected, not chosen, so the first click keeps what was preselected.
      // With chosen undefined and selected [a, b], unticking b stores [a].
      return offered.map(({ vehicle, missing }) => (
        <BannerEnrollmentVehicleRow
          key={vehicle.id}
          vehicle={vehicle}
          missing={missing}
          checked={selected.includes(vehicle.id)}
          disabled={apply.isPending}
          onToggle={(isChecked) =>
            setChosen(isChecked ? [...selected, vehicle.id] : selected.filter((id) => id !== vehicle.id))
          }
          vehiclesHref={vehiclesHref}
        />
      ));
    }
    // A search without hits gets its own hint, and the link for adding vehicles is held back,
    // since vehicles may exist outside the search.
    const hint = search ? t("empty") : rows.length > 0 ? t("allApplied") : t("noVehicles");
    return (
      <div className="flex flex-col items-center gap-3 py-6 text-sm text-trovela-grey">
        {hint}
        {!search && rows.length === 0 && (
          <DashboardLink href={vehiclesHref} className={cn(buttonVariants({ variant: "outline", size: "chat" }))}>
            {t("add")}
          </DashboardLink>
        )}
      </div>
    );
  }

  // Missing terms count as 0n, which switches the description from the amount to the plain
  // requirements. An empty currency falls back to EUR because || also catches "".
  const reward = terms?.rewardAmountCents ?? 0n;
  const submitLabel =
    count === 0 ? t("submitEmpty") : count === 1 ? t("submit_one", { count }) : t("submit_other", { count });
  // With 8 vehicles, no search text and no further page the search field is left out; a ninth
  // brings it in. An active search keeps it, or a short result would remove the field needed to
  // clear the text.
  return (
    <>
      <DialogHeader>
        <DialogTitle>{t("title")}</DialogTitle>
        <DialogDescription>
          {reward > 0n
            ? t("intro", { amount: formatMoney(reward, terms?.rewardCurrency || "EUR", locale) })
            : t("requirements")}
        </DialogDescription>
      </DialogHeader>
      {(search || hasMore || vehicles.length > SEARCH_FROM) && (
        <SearchField
          label={t("search")}
          value={search}
          onChange={(text) => {
            // What was chosen by itself is the user's own from now on.
            setChosen(selected);
            onSearch(text);
          }}
        />
      )}
      <div className="-mx-1 flex max-h-96 flex-col gap-2 overflow-y-auto px-1">
        {list()}
        {hasMore && (
          <Button variant="ghost" size="chat" disabled={isLoading || isLoadingMore} onClick={() => onLoadMore?.()}>
            {t("more")}
          </Button>
        )}
      </div>
      {isOverLimit && (
        <p role="alert" className="text-destructive text-sm">
          {t("limit")}
        </p>
      )}
      <DialogFooter>
        <Button variant="secondary" size="sm" disabled={apply.isPending} onClick={onClose}>
          {t("cancel")}
        </Button>
        <Button
          size="sm"
          disabled={isLoading || isError || apply.isPending || count === 0 || isOverLimit}
          onClick={() => apply.mutate(selected.map((vehicleId) => ({ kind, vehicleId })))}
        >
          {submitLabel}
        </Button>
      </DialogFooter>
    </>
  );
}
