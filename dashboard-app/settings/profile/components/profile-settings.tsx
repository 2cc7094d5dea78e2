/*
 * Connects the signed-in user's session data and account actions to the profile page. UserProfile
 * keeps two copies of the name: the one being edited and the one last stored. Their difference
 * drives the unsaved changes guard, and a successful save makes them equal again. It also owns the
 * dialogs for the password and for deleting the account, while those for email and phone belong to
 * ProfileSection.
 */
import { useState } from "react";
import { invalidateDashboardAuthSession, useDashboardPlatform, useSession } from "#app/runtime";
import { readTogether } from "#app/runtime/reading";
import { hasChanges, useUnsavedChanges } from "#app/runtime/records";
import { toSessionUser } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { toast } from "#ui/toast";
import { useAccountActions } from "../data/use-account-actions";
import { useIdentifierChanges } from "../data/use-identifier-changes";
import { useSaveProfileName } from "../data/use-save-profile-name";
import { profileNameParts } from "../rules/profile-name";
import { ChangePasswordDialog } from "./change-password-dialog";
import { DeleteAccountDialog } from "./delete-account-dialog";
import { ProfileSection } from "./profile-section";

/** The signed-in user's own profile. */
export function ProfileSettings() {
  const user = toSessionUser(useSession().data?.user);
  // Stands in for as long as the session yields no user.
  if (!user) return <Skeleton className="h-96 w-full rounded-2xl" />;
  // The key gives another user a new UserProfile, so no name typed for the previous one carries
  // over.
  return <UserProfile key={user.id} user={user} />;
}

type User = NonNullable<ReturnType<typeof toSessionUser>>;

function UserProfile({ user }: { user: User }) {
  const t = useTranslations("settingsPage.toast");
  const { capabilities } = useDashboardPlatform();
  const { accounts, passkeys, ...actions } = useAccountActions();
  const changes = useIdentifierChanges(user);
  const saveProfileName = useSaveProfileName();
  // Worked out once on mount. A session that is read again later, for example after a new photo,
  // does not overwrite what is being typed.
  const [name, setName] = useState(() =>
    profileNameParts({ first_name: user.firstName, last_name: user.lastName, name: user.name, email: user.email }),
  );
  // The name as last saved. It changes only after a successful save and is what edits are compared
  // with.
  const [stored, setStored] = useState(name);
  const [isSaving, setSaving] = useState(false);
  useUnsavedChanges(hasChanges(stored, name), isSaving);
  const [dialog, setDialog] = useState<"password" | "delete" | null>(null);
  const [opening, setOpening] = useState(0);
  // Raises the count for either dialog, but only the password dialog has it in its key, as in
  // "password-0" and then "password-1". It therefore starts empty each time, while the delete
  // dialog stays mounted.
  const open = (next: "password" | "delete") => {
    setOpening(opening + 1);
    setDialog(next);
  };
  const close = () => setDialog(null);

  async function saveName(): Promise<void> {
    setSaving(true);
    try {
      const saved = await saveProfileName(stored, name);
      // A refused name comes back as a result and is not thrown. Both copies stay as they are, so
      // the user can correct his text.
      if (!saved.ok) {
        toast.error(t(saved.reason === "missing" ? "nameRequired" : "nameTooLong"));
        return;
      }
      // Takes the parts that the save returned, which need not equal what was typed. Setting both
      // copies to them leaves no unsaved change.
      setName(saved.parts);
      setStored(saved.parts);
      toast.success(t("updateSuccess"));
    } catch (error) {
      console.error("Error updating name:", error);
      toast.error(t("updateFail"));
    } finally {
      // Also runs after the early return for a refused name, so the flag cannot stay set.
      setSaving(false);
    }
  }

  return (
    <>
      <ProfileSection
        avatarUrl={user.image ?? ""}
        onAvatarUpdated={() => invalidateDashboardAuthSession("session")}
        {...name}
        onUpdateFirstName={(firstName) => setName({ ...name, firstName })}
        onUpdateLastName={(lastName) => setName({ ...name, lastName })}
        onSaveName={saveName}
        email={user.email ?? ""}
        emailVerified={user.emailVerified}
        phone={user.phoneNumber ?? ""}
        phoneVerified={user.phoneNumberVerified}
        linkedAccounts={accounts.data ?? []}
        passkeys={passkeys.data ?? []}
        reading={readTogether({ accounts, passkeys })}
        canAddPasskeys={capabilities.passkeys}
        canLinkAccounts={capabilities.socialAccountLinking}
        onChangePassword={() => open("password")}
        onResetPassword={actions.resetPassword}
        onAddPasskey={actions.addPasskey}
        onDeletePasskey={actions.deletePasskey}
        onLinkSocial={actions.linkSocial}
        onUnlinkAccount={actions.unlinkAccount}
        onDeleteAccount={() => open("delete")}
        {...changes}
      />
      <ChangePasswordDialog key={`password-${opening}`} open={dialog === "password"} onClose={close} />
      <DeleteAccountDialog open={dialog === "delete"} onClose={close} />
    </>
  );
}
