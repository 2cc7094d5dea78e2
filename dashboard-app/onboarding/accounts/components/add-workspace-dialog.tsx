/*
 * Offers the workspace types that can still be added, in groups, and hands the chosen one to the
 * caller. If a choice touches on what the user's organizations already allow, a second view steps
 * in between and explains the alternative. One piece of state decides which view is shown: null
 * means the list, a crossing means the explanation. A second flag holds the dialog open while a
 * request to drive in an existing fleet is running.
 */
import { ArrowLeft, Plus } from "lucide-react";
import { useState } from "react";
import { accountTypeIllustration } from "#app/session";
import type { OrganizationType } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Dialog, DialogContent, DialogTitle, DialogTrigger } from "#ui/overlays";
import { toast } from "#ui/toast";
import type { AccountOrganization } from "../rules/account-auto-selection";
import { addWorkspaceGroups, resolveWorkspaceCrossing, type WorkspaceCrossing } from "../rules/add-workspace";

export type AddWorkspaceDialogProps = {
  /** The types that can be added. */
  types: readonly OrganizationType[];
  /**
   * Blocks only the button that opens the dialog.
   */
  disabled?: boolean;
  onSelect: (type: OrganizationType) => void;
  className?: string;
  /**
   * Compared with the chosen type to find out whether a crossing has to be shown first.
   */
  organizations: readonly AccountOrganization[];
  /**
   * Its promise decides how the dialog goes on: fulfilled closes it, rejected leaves it open with
   * an error message.
   */
  onDriveInFleet?: (fleetId: string) => Promise<void>;
};

/** Adds a workspace, after a word on what the ones that the user has can do already. */
export function AddWorkspaceDialog({ types, disabled, className, organizations, ...on }: AddWorkspaceDialogProps) {
  const t = useTranslations("accountType");
  const [isOpen, setOpen] = useState(false);
  const [crossing, setCrossing] = useState<WorkspaceCrossing | null>(null);
  const [isConfirming, setConfirming] = useState(false);
  const groups = addWorkspaceGroups(types);
  // With nothing left to add, the button that opens the dialog disappears too.
  if (groups.length === 0) return null;

  function changeOpen(open: boolean) {
    // Escape or a click outside must not close the dialog before the outcome of the request is
    // known.
    if (isConfirming) return;
    setOpen(open);
    // Otherwise the next opening would start in the old explanation instead of the list.
    if (!open) setCrossing(null);
  }
  // The last step for a new workspace, reached from the list directly or from either explanation.
  // The dialog closes first, so the caller's work goes on without it.
  function select(type: OrganizationType) {
    changeOpen(false);
    on.onSelect(type);
  }
  // No crossing means that there is nothing to explain, and the type is selected at once.
  function choose(type: OrganizationType) {
    const found = resolveWorkspaceCrossing(type, organizations);
    if (found) setCrossing(found);
    else select(type);
  }
  async function driveInFleet(fleetId: string) {
    if (isConfirming) return;
    setConfirming(true);
    try {
      await on.onDriveInFleet?.(fleetId);
      // Reached only on success. A rejection skips both lines, so the explanation stays on screen
      // and the user can try again.
      setOpen(false);
      setCrossing(null);
    } catch {
      toast.error(t("crossing.driveInFleet.failed"));
    } finally {
      // Runs after success and failure alike. If the flag stayed set, the buttons would remain
      // disabled and `changeOpen` would refuse to close the dialog.
      setConfirming(false);
    }
  }

  return (
    <Dialog open={isOpen} onOpenChange={changeOpen}>
      <DialogTrigger render={<Button variant="ghost" size="sm" disabled={disabled} className={className} />}>
        <Plus aria-hidden="true" />
        {t("addAnother")}
      </DialogTrigger>
      <DialogContent>
        <DialogTitle>{t("addAnother")}</DialogTitle>
        {crossing ? (
          <CrossingView
            crossing={crossing}
            isConfirming={isConfirming}
            onBack={() => setCrossing(null)}
            onSelect={select}
            onDriveInFleet={driveInFleet}
          />
        ) : (
          groups.map((group) => (
            <section key={group.id} className="flex flex-col gap-1">
              <h3 className="mb-1 font-semibold text-sm text-trovela-grey">{t(`groups.${group.id}`)}</h3>
              {group.types.map((type) => (
                <button
                  key={type}
                  type="button"
                  onClick={() => choose(type)}
                  className="flex cursor-pointer items-center gap-3 rounded-lg p-3 text-start outline-none transition-colors hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
                >
                  <img src={accountTypeIllustration(type)} alt="" width={28} height={28} />
                  <span className="flex flex-col">
                    <span className="font-medium">{t(`${type}.title`)}</span>
                    <span className="text-sm text-trovela-grey">{t(`${type}.subtitle`)}</span>
                  </span>
                </button>
              ))}
            </section>
          ))
        )}
      </DialogContent>
    </Dialog>
  );
}

type CrossingViewProps = {
  crossing: WorkspaceCrossing;
  isConfirming: boolean;
  /**
   * Returns to the list of types; the dialog itself stays open.
   */
  onBack: () => void;
  onSelect: (type: OrganizationType) => void;
  onDriveInFleet: (fleetId: string) => void;
};

/**
 * Shows one of two explanations. For a fleet that the user already has, the main button confirms
 * driving in it, and the link below still adds a separate driver workspace. The other kind has a
 * single button, which adds a fleet.
 */
function CrossingView({ crossing, isConfirming, onBack, onSelect, onDriveInFleet }: CrossingViewProps) {
  const t = useTranslations("accountType");
  // Also narrows the type of `crossing`: `crossing.fleet` can be read only in the branches where
  // this is true. A fleet without a name is shown under the general title for fleets.
  const isDriving = crossing.kind === "drive-in-fleet";
  return (
    <>
      <button
        type="button"
        onClick={onBack}
        disabled={isConfirming}
        className="flex items-center gap-1 self-start rounded-sm text-sm text-trovela-grey outline-none hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50"
      >
        <ArrowLeft aria-hidden="true" className="size-4" />
        {t("crossing.back")}
      </button>
      <img src={accountTypeIllustration(isDriving ? "driver" : "fleet")} alt="" width={32} height={32} />
      {isDriving ? (
        <>
          <h3 className="font-semibold text-lg">{t("crossing.driveInFleet.title")}</h3>
          <p>{t("crossing.driveInFleet.body", { fleet: crossing.fleet.name || t("fleet.title") })}</p>
          <Button
            autoFocus
            size="sm"
            aria-busy={isConfirming}
            disabled={isConfirming}
            onClick={() => onDriveInFleet(crossing.fleet.id)}
          >
            {isConfirming ? t("crossing.driveInFleet.confirming") : t("crossing.driveInFleet.confirm")}
          </Button>
          <p className="text-sm text-trovela-grey">{t("crossing.driveInFleet.separateHint")}</p>
          <Button
            variant="link"
            size="auto"
            disabled={isConfirming}
            onClick={() => onSelect("driver")}
            className="self-start text-sm"
          >
            {t("crossing.driveInFleet.separate")}
          </Button>
        </>
      ) : (
        <>
          <h3 className="font-semibold text-lg">{t("crossing.newFleet.title")}</h3>
          <p>{t("crossing.newFleet.body")}</p>
          <Button autoFocus size="sm" onClick={() => onSelect("fleet")}>
            {t("crossing.newFleet.confirm")}
          </Button>
        </>
      )}
    </>
  );
}
