/*
 * Shows one organization's payout terms in a drawer, with content that follows the loaded payout
 * data. A failed load offers a retry, terms not yet accepted offer the acceptance, and accepted
 * terms show how far that acceptance has got. The client that comes with the data is also the one
 * the acceptance is sent through.
 */
import { usePayoutDestinations } from "#app/billing/payout-destinations";
import { hasFailedToLoad, openSupportEmail, useDashboardPlatform } from "#app/runtime";
import { openSupportWidget } from "#app/runtime/support-widget";
import { ReadinessAlert } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelHeader } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { usePlatformTermsAcceptance } from "../data/use-platform-terms-acceptance";
import { platformTermsState } from "../rules/platform-terms";
import { PlatformTermsAcceptance } from "./platform-terms-acceptance";

type PlatformTermsDrawerProps = { organizationId: string; open: boolean; onOpenChange: (isOpen: boolean) => void };

/** Shows whether an organization has accepted the payout terms, and lets it. */
export function PlatformTermsDrawer({ organizationId, open, onOpenChange }: PlatformTermsDrawerProps) {
  const t = useTranslations("payoutTerms");
  const tBank = useTranslations("payoutBank");
  const tCommon = useTranslations("common");
  const { capabilities } = useDashboardPlatform();
  const payouts = usePayoutDestinations(organizationId, open);
  const { data, client } = payouts;
  const { accept, pending, issue } = usePlatformTermsAcceptance(organizationId, client);

  // The order of the checks matters: `data` may be read only after the failure and loading cases,
  // and `platformTermsState` is asked only once the terms are accepted.
  function content() {
    if (hasFailedToLoad(payouts)) {
      return <LoadFailure inline message={tBank("termsUpdate.unavailable")} onRetry={payouts.refetch} />;
    }
    if (!data) return <p role="status">{tCommon("loading")}</p>;
    if (!data.platformTermsAccepted) {
      const version = data.platformTermsVersion;
      // The version is sent as it was loaded, untrimmed, because the acceptance hook later
      // compares it exactly with the loaded one. No callback goes along, so the drawer stays open
      // after acceptance.
      const onAccept = () => accept(version);
      return <PlatformTermsAcceptance copy="sheet" {...{ version, issue, pending, onAccept }} />;
    }
    const { kind } = platformTermsState(data);
    // A kind other than `needs_attention` and `updating` reads as accepted here, so a new kind
    // needs a branch of its own.
    if (kind !== "needs_attention") {
      return <p role="status">{kind === "updating" ? t("detail.updating") : t("sheet.accepted")}</p>;
    }
    return (
      <ReadinessAlert title={t("detail.needsAttention")}>
        <Button
          variant="outline"
          size="chat"
          onClick={() => (capabilities.supportChat ? openSupportWidget() : openSupportEmail().catch(() => {}))}
        >
          {tCommon("contactSupport")}
        </Button>
      </ReadinessAlert>
    );
  }

  return (
    <Drawer open={open} onOpenChange={(isOpen) => onOpenChange(isOpen)}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader
          title={data?.platformTermsAccepted ? t("title") : t("sheet.title")}
          closeLabel={tCommon("close")}
        />
        <DrawerPanelBody className="text-sm">{content()}</DrawerPanelBody>
      </DrawerPanel>
    </Drawer>
  );
}
