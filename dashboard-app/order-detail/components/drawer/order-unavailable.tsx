import { SearchX } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { DrawerTitle } from "#ui/overlays";
import { EmptyState, LoadFailure } from "#ui/tables";

type OrderUnavailableProps = {
  /** `lost`: he has seen it, and it is no longer his. */
  reason: "failed" | "missing" | "lost";
  onRetry: () => unknown;
  onClose: () => void;
};

/** Says in the drawer why there is no order to see. */
export function OrderUnavailable({ reason, onRetry, onClose }: OrderUnavailableProps) {
  const t = useTranslations("orderSheet");
  const close = (
    <Button size="sm" variant="secondary" onClick={onClose}>
      {t("footer.close")}
    </Button>
  );
  const title = <DrawerTitle render={<span />}>{t(`unavailable.${reason}`)}</DrawerTitle>;
  if (reason === "failed") {
    return (
      <LoadFailure message={title} onRetry={onRetry} className="m-auto">
        {close}
      </LoadFailure>
    );
  }
  return (
    <div role="alert" className="m-auto px-6">
      <EmptyState icon={SearchX} title={title} description={t(`unavailable.${reason}Text`)} action={close} />
    </div>
  );
}
