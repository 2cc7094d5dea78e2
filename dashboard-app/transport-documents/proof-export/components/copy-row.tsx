/*
 * Shows a value in full with a button that writes it to the platform's clipboard. A toast confirms
 * a successful write; a rejected one is passed over in silence.
 */
import { Copy } from "lucide-react";
import { useDashboardPlatform } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { toast } from "#ui/toast";

/** A key or fingerprint that somebody takes to his server. */
export function CopyRow({ value, label }: { value: string; label: string }) {
  const t = useTranslations("podDestinations.destinations.sftp");
  const tConsignments = useTranslations("consignments");
  const { clipboard } = useDashboardPlatform();
  // The prefix chooses the wording: a value that begins with "ssh-" gets the key texts for button
  // and toast, while others use the given label and the general confirmation.
  const isKey = value.startsWith("ssh-");
  return (
    <div className="flex items-center gap-2 rounded-lg bg-trovela-surface p-2 ps-3">
      <code className="min-w-0 flex-1 break-all text-xs">{value}</code>
      <Button
        variant="ghost"
        size="icon"
        className="size-9"
        aria-label={isKey ? t("copy") : label}
        onClick={() =>
          clipboard.writeText(value).then(
            () => toast.success(isKey ? t("copied") : tConsignments("copied")),
            () => {},
          )
        }
      >
        <Copy aria-hidden="true" className="size-4" />
      </Button>
    </div>
  );
}
