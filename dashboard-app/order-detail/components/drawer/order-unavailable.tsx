import { SearchX } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { DrawerTitle } from "#ui/overlays";
import { EmptyState, LoadFailure } from "#ui/tables";

type OrderUnavailableProps = { isMissing: boolean; onRetry: () => unknown; onClose: () => void };

/** Says in the drawer why there is no order to see. */
export function OrderUnavailable({ isMissing, onRetry, onClose }: OrderUnavailableProps) {
  const t = useTranslations("orderSheet");
  const close = (
    <Button size="sm" variant="secondary" onClick={onClose}>
      {t("footer.close")}
    </Button>
  );
  const title = (
    <DrawerTitle render={<span />}>{t(isMissing ? "unavailable.missing" : "unavailable.failed")}</DrawerTitle>
  );
  if (!isMissing) {
    return (
      <LoadFailure message={title} onRetry={onRetry} className="m-auto">
        {close}
      </LoadFailure>
    );
  }
  return (
    <div role="alert" className="m-auto px-6">
      <EmptyState icon={SearchX} title={title} description={t("unavailable.missingText")} action={close} />
    </div>
  );
}
