/*
 * Replaces a tour's content after a failed reading and splits the failures with `isGone`: a tour
 * that is gone gets an explanation and a way to close, while other errors also offer another
 * attempt.
 */
import { SearchX } from "lucide-react";
import { isGone } from "#app/runtime/queries";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { DrawerTitle } from "#ui/overlays";
import { EmptyState, LoadFailure } from "#ui/tables";

type TourUnavailableProps = { error: Parameters<typeof isGone>[0]; onRetry: () => unknown; onClose: () => void };

/** Stands in a drawer whose tour could not be read, or is no longer there. */
export function TourUnavailable({ error, onRetry, onClose }: TourUnavailableProps) {
  const t = useTranslations("tourSheet");
  const isMissing = isGone(error);
  // One title serves both outcomes, so the drawer keeps a `DrawerTitle` either way. Rendered as a
  // span, it can sit inside the message of either one.
  const title = (
    <DrawerTitle render={<span />}>{t(isMissing ? "unavailable.missing" : "unavailable.failed")}</DrawerTitle>
  );
  const close = (
    <Button size="sm" variant="secondary" onClick={onClose}>
      {t("close")}
    </Button>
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
