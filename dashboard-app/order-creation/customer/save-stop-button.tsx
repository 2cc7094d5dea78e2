/*
 * Offers a button that saves one stop to the directory and reports the resulting records through
 * `onSaved`. It moves from idle to saving to saved, and a failure takes it back to idle so that it
 * can be pressed again. Once saved, it stays disabled for as long as it is mounted.
 */
import { BookUser } from "lucide-react";
import { useState } from "react";
import { useUnsavedChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import type { StopCrmContext } from "../rules/order-stop";
import { type StopToSave, useSaveStopToCrm } from "./crm-directory";

type SaveStopButtonProps = {
  organizationId: string;
  stop: StopToSave;
  /** Gets the records that the stop has now. */
  onSaved: (records: StopCrmContext) => void;
};

/** Keeps a stop in the directory: whose it is, whom to ask there, and where it lies. */
export function SaveStopButton({ organizationId, stop, onSaved }: SaveStopButtonProps) {
  const t = useTranslations("deliveryModal");
  const saveStop = useSaveStopToCrm(organizationId);
  const [state, setState] = useState<"idle" | "saving" | "saved">("idle");
  // There is no draft to lose here, hence the constant false; only a running save is reported.
  useUnsavedChanges(false, state === "saving");
  // A linked account, a company or a contact name is enough. Names of blanks alone don't count,
  // and the button needs an address besides.
  const isNamed = Boolean(stop.crm.crmAccountId || stop.company.trim() || stop.contact.name.trim());

  async function save(): Promise<void> {
    setState("saving");
    try {
      onSaved(await saveStop(stop));
      setState("saved");
      toast.success(t("savedToCrm"));
    } catch {
      setState("idle");
      toast.error(t("saveToCrmFailed"));
    }
  }

  return (
    <Button
      variant="ghost"
      size="sm"
      className="me-auto"
      disabled={!isNamed || stop.place.address.trim() === "" || state !== "idle"}
      onClick={save}
    >
      {state === "saving" ? <Spinner className="size-4" /> : <BookUser aria-hidden="true" />}
      {t("saveToCrm")}
    </Button>
  );
}
