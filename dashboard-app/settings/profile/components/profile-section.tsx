/*
 * Lays out the profile page: photo and name, the sign-in methods, and the deletion of the account,
 * plus the dialogs for a new email or phone. The name is controlled from outside, so each
 * keystroke goes up through the callbacks and comes back as a prop. Only the saving flag and the
 * choice of dialog are kept here. Props that are not taken out by name travel on together to
 * SignInMethods and both dialogs.
 */
import { type FormEvent, useState } from "react";
import { FleetTabHeader } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, Spinner, StandardInput } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import type { IdentifierChanges } from "../data/use-identifier-changes";
import { ChangeEmailDialog } from "./change-email-dialog";
import { ChangePhoneDialog } from "./change-phone-dialog";
import { ProfilePhotoField } from "./profile-photo-field";
import { SignInMethods, type SignInMethodsProps } from "./sign-in-methods";

/**
 * A field added here also has to be taken out in ProfileSection, or it ends up in the rest that is
 * spread into SignInMethods and the dialogs.
 */
type ProfileSectionProps = SignInMethodsProps &
  IdentifierChanges & {
    avatarUrl: string;
    onAvatarUpdated: (url: string) => void;
    firstName: string;
    lastName: string;
    onUpdateFirstName: (firstName: string) => void;
    onUpdateLastName: (lastName: string) => void;
    /**
     * Expected to deal with its own failures, because save clears its flag only after this has
     * resolved.
     */
    onSaveName: () => Promise<void>;
    onDeleteAccount: () => void;
  };

/** Who the user is, how he signs in, and the way to leave. */
export function ProfileSection({
  avatarUrl,
  onAvatarUpdated,
  firstName,
  lastName,
  onUpdateFirstName,
  onUpdateLastName,
  onSaveName,
  onDeleteAccount,
  ...methods
}: ProfileSectionProps) {
  const t = useTranslations("profile");
  const [isSaving, setSaving] = useState(false);
  // One value for both dialogs, so they can never be open together.
  const [dialog, setDialog] = useState<"email" | "phone" | null>(null);
  // Each dialog begins anew when it is opened.
  const [opening, setOpening] = useState(0);
  // The count is part of both dialog keys. The first opening turns "email-0" into "email-1", so
  // React mounts a new dialog and what was typed or reported last time is gone.
  const open = (next: "email" | "phone") => {
    setOpening(opening + 1);
    setDialog(next);
  };
  // Leaves the count alone, so a closing dialog stays mounted and is only replaced at the next
  // opening.
  const close = () => setDialog(null);

  async function save(event: FormEvent): Promise<void> {
    // Keeps the browser from sending the form itself and loading a new page.
    event.preventDefault();
    // A second submit during a save is dropped, so two saves started from this form do not
    // overlap.
    if (isSaving) return;
    setSaving(true);
    await onSaveName();
    setSaving(false);
  }

  return (
    <section className="flex flex-col parts-4">
      <FleetTabHeader title={t("title")} />
      <AdministrationSurface className="flex flex-col gap-6">
        <ProfilePhotoField
          avatarUrl={avatarUrl}
          firstName={firstName}
          lastName={lastName}
          onAvatarUpdated={onAvatarUpdated}
        />
        <form noValidate onSubmit={save} className="grid gap-4 @xl:grid-cols-2">
          <StandardInput
            size="sm"
            autoComplete="given-name"
            label={t("firstName")}
            value={firstName}
            onChange={({ target }) => onUpdateFirstName(target.value)}
          />
          <StandardInput
            size="sm"
            autoComplete="family-name"
            label={t("lastName")}
            value={lastName}
            onChange={({ target }) => onUpdateLastName(target.value)}
          />
          <Button type="submit" size="sm" disabled={isSaving} className="justify-self-start px-4">
            {isSaving && <Spinner className="size-4" />}
            {t(isSaving ? "saving" : "saveChanges")}
          </Button>
        </form>
      </AdministrationSurface>

      <AdministrationSurface className="flex flex-col gap-4 text-sm">
        <header>
          <h3 className="font-semibold text-lg">{t("loginIdentifiers")}</h3>
          <p className="text-trovela-grey">{t("loginIdentifiersHint")}</p>
        </header>
        <SignInMethods {...methods} onChangeEmail={() => open("email")} onChangePhone={() => open("phone")} />
      </AdministrationSurface>

      <AdministrationSurface className="flex flex-wrap items-center justify-between gap-4 text-sm">
        <div className="min-w-60 flex-1">
          <h3 className="font-semibold text-base">{t("dangerZone")}</h3>
          <p className="text-trovela-grey">{t("deleteAccountWarning")}</p>
        </div>
        <Button variant="outline" size="chat" className="text-destructive" onClick={onDeleteAccount}>
          {t("deleteAccount")}
        </Button>
      </AdministrationSurface>

      <ChangeEmailDialog key={`email-${opening}`} open={dialog === "email"} onClose={close} {...methods} />
      <ChangePhoneDialog key={`phone-${opening}`} open={dialog === "phone"} onClose={close} {...methods} />
    </section>
  );
}
