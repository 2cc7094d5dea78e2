/*
 * Opens a drawer that previews what a contract change costs and lets the user confirm it. The
 * change itself drives everything: it opens the drawer and is handed to the preview query. The
 * body shows failure, loading or rows from that query, and confirming stays disabled until its
 * data is there. Making the change is left to the parent, which reports progress and errors back
 * through props.
 */
import { TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import {
  formatTmsDate,
  type TmsContractChange,
  type TmsPriceList,
  useTmsChangePreview,
} from "#app/plans-payments/contract";
import { hasFailedToLoad } from "#app/runtime/queries";
import { FleetCompanyDetailRow } from "#app/verification/legal-forms";
import type { PreviewTmsContractChangeResponse } from "#sdk/gen/payments/v1/fleet_billing_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { TMS_ALERT_CLASS } from "./styles";
import { TmsPreviewTotal } from "./tms-preview-total";

/**
 * Called only with loaded data, so custom rows need no loading or error state of their own.
 */
type PreviewRows = (preview: PreviewTmsContractChangeResponse) => ReactNode;

export type TmsChangePreviewDrawerProps = {
  organizationId: string;
  /** The drawer is open while there is one. */
  change: TmsContractChange | null;
  priceList: TmsPriceList;
  title: string;
  description?: string | undefined;
  /** Takes the place of the usual rows. */
  rows?: PreviewRows | undefined;
  confirmLabel: string;
  /**
   * While true, both footer buttons and the close button are disabled and the drawer is told that
   * it is saving.
   */
  pending: boolean;
  /**
   * Appears below the preview, which stays visible, so the user can confirm again.
   */
  error?: string | undefined;
  onConfirm: () => void;
  /**
   * Called only with false from here. The parent has to set the change to null in response, or the
   * drawer stays open.
   */
  onOpenChange: (isOpen: boolean) => void;
};

/** Shows what a change of the contract would cost before it is made. */
export function TmsChangePreviewDrawer({ change, pending, error, ...props }: TmsChangePreviewDrawerProps) {
  const t = useTranslations("common");
  // Called even while the change is null, because hooks must run in the same order on every
  // render.
  const preview = useTmsChangePreview(props.organizationId, change);
  // Only closing is passed on: for true the expression stops at isOpen, since opening is decided
  // by the change alone.
  return (
    <Drawer open={change !== null} onOpenChange={(isOpen) => isOpen || props.onOpenChange(false)} isSaving={pending}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader title={props.title} closeLabel={t("close")} closeDisabled={pending} />
        <DrawerPanelBody className="flex flex-col gap-4">
          {props.description && <p className="text-sm text-trovela-grey">{props.description}</p>}
          {change && <TmsChangePreviewBody query={preview} priceList={props.priceList} rows={props.rows} />}
          {error && (
            <p role="alert" className={TMS_ALERT_CLASS}>
              <TriangleAlert aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
              {error}
            </p>
          )}
        </DrawerPanelBody>
        <DrawerPanelFooter>
          <Button size="sm" disabled={pending || !preview.data} onClick={props.onConfirm}>
            {pending && <Spinner className="size-4" />}
            {props.confirmLabel}
          </Button>
          <Button variant="outline" size="sm" disabled={pending} onClick={() => props.onOpenChange(false)}>
            {t("close")}
          </Button>
        </DrawerPanelFooter>
      </DrawerPanel>
    </Drawer>
  );
}

type PreviewBodyProps = {
  query: ReturnType<typeof useTmsChangePreview>;
  priceList: TmsPriceList;
  /**
   * Required here though it may be undefined, so that the drawer cannot forget to pass it on.
   */
  rows: PreviewRows | undefined;
};

function TmsChangePreviewBody({ query, priceList, rows }: PreviewBodyProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.preview");
  // Checked before the data, since a failed query without data would otherwise show the skeleton
  // and offer no way to retry.
  if (hasFailedToLoad(query)) return <LoadFailure inline message={t("failed")} onRetry={query.refetch} />;
  if (!query.data) return <Skeleton className="h-32 w-full rounded-lg" />;
  // Custom and usual rows share this description list, which also draws the lines between them, so
  // custom rows should be direct children and not sit in a wrapper.
  return (
    <dl className="[&>*+*]:border-trovela-creme [&>*+*]:border-t">
      {rows ? rows(query.data) : <TmsChangePreviewRows preview={query.data} priceList={priceList} />}
    </dl>
  );
}

type PreviewRowsProps = { preview: PreviewTmsContractChangeResponse; priceList: TmsPriceList };

function TmsChangePreviewRows({ preview, priceList }: PreviewRowsProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.preview");
  const locale = useLocale();
  // Both may be absent: without a date the first row keeps its label but has no value, and without
  // a full month the last row is dropped.
  const { effectiveAt, fullMonth } = preview;
  return (
    <>
      <FleetCompanyDetailRow label={t("effectiveAt")}>
        {effectiveAt && formatTmsDate(effectiveAt, locale, "long")}
      </FleetCompanyDetailRow>
      <TmsThisMonthRow preview={preview} priceList={priceList} />
      {fullMonth && (
        <FleetCompanyDetailRow label={t("fullMonth")}>
          <TmsPreviewTotal preview={fullMonth} priceList={priceList} label={t("fullMonth")} />
        </FleetCompanyDetailRow>
      )}
    </>
  );
}

/** What the running month comes to with the change. */
export function TmsThisMonthRow({ preview: { thisMonth }, priceList }: PreviewRowsProps) {
  // Exported so that custom rows can include it. Unlike the full month, a missing running month
  // keeps its row and says that nothing is billed.
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.preview");
  return (
    <FleetCompanyDetailRow label={t("thisMonth")}>
      {thisMonth ? (
        <TmsPreviewTotal preview={thisMonth} priceList={priceList} label={t("thisMonth")} />
      ) : (
        t("nothingBilled")
      )}
    </FleetCompanyDetailRow>
  );
}
