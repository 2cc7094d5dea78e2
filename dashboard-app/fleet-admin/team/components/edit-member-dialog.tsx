/*
 * Lets a viewer change one team member's role and, in a fleet, mark that the member drives as
 * well. Role and checkbox are local state until submit, when both go to the `save` mutation passed
 * in by the caller. That mutation's state also locks the controls and shows the error. The dialog
 * closes itself only after a successful save.
 */
import { useState } from "react";
import { toMemberDisplay } from "#app/fleet/people";
import { EditorDialog, useIsChanged } from "#app/runtime/records";
import { normalizeRoleList } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { Checkbox, SelectField } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { DialogClose, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import type { TeamMember, useMemberChange } from "../data/use-team-members";
import { memberRoleChoice } from "../rules/member-roles";

type EditMemberDialogProps = {
  open: boolean;
  member: TeamMember;
  viewerRoles: readonly string[];
  organizationType?: "fleet" | "business";
  /**
   * Owned by the caller, so its pending and error state can outlast this dialog.
   */
  save: ReturnType<typeof useMemberChange>["saveRole"];
  onClose: () => void;
};

/** Gives a member another role, and says whether he drives as well. */
export function EditMemberDialog({ open, member, viewerRoles, save, onClose, ...props }: EditMemberDialogProps) {
  const { organizationType = "fleet" } = props;
  const t = useTranslations("fleetManagement.team");
  const tRoles = useTranslations("fleetManagement.team.roles");
  // Supplies both the role to begin with and the roles on offer, worked out from the organization
  // type, the member's current role and the viewer's own roles. With fewer than two on offer the
  // select is disabled.
  const choice = memberRoleChoice(organizationType, member.role, viewerRoles);
  // `useState` takes its starting value on the first render only. If the same mounted dialog is
  // given another member, role and checkbox keep the previous one's values, so each member needs a
  // fresh mount, for instance through a key.
  const [role, setRole] = useState(choice.role);
  // A member's role can stand for several, so it is split into a list before looking for "driver".
  const [drives, setDrives] = useState(normalizeRoleList(member.role).includes("driver"));
  const isChanged = useIsChanged({ role, drives });
  const label = toMemberDisplay(member).label || t("unknown");

  function submit(): void {
    // Keeps a second submit from sending the change twice while the first is still under way.
    if (save.isPending) return;
    save.mutate(
      { member, role, drives },
      {
        // A failure skips this, so the dialog stays open with the choices intact and the alert
        // below them.
        onSuccess: () => {
          toast.success(t("edit.saved", { member: label }));
          onClose();
        },
      },
    );
  }

  return (
    <EditorDialog open={open} onClose={onClose} isChanged={isChanged} isSaving={save.isPending} className="max-w-md">
      <DialogHeader>
        <DialogTitle>{t("edit.title", { member: label })}</DialogTitle>
      </DialogHeader>
      <form
        className="flex flex-col gap-4 text-sm"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          submit();
        }}
      >
        <SelectField
          id="member-role"
          size="sm"
          label={t("edit.role")}
          value={role}
          options={choice.roles.map((value) => ({ value, label: tRoles(value) }))}
          disabled={save.isPending || choice.roles.length < 2}
          onValueChange={setRole}
        />
        {organizationType === "fleet" && role !== "driver" && (
          <label className="flex items-center gap-2">
            <Checkbox checked={drives} disabled={save.isPending} onCheckedChange={setDrives} />
            {t("edit.alsoDrives")}
          </label>
        )}
        {save.isError && (
          <p role="alert" className="text-destructive">
            {t("edit.failed")}
          </p>
        )}
        <DialogFooter>
          <DialogClose render={<Button variant="secondary" size="sm" disabled={save.isPending} />}>
            {t("edit.cancel")}
          </DialogClose>
          <Button type="submit" size="sm" className="px-4" disabled={save.isPending}>
            {save.isPending && <Spinner />}
            {t("edit.save")}
          </Button>
        </DialogFooter>
      </form>
    </EditorDialog>
  );
}
