/*
 * Lets the user replace the profile photo by phone. Opening remembers the present address in
 * replaced, which shows the panel and starts the watch for a different one. An arrival ends the
 * watch, hands the new address to the parent, refreshes the onboarding status and shows a toast.
 * The parent owns avatarUrl; this component holds only the address being replaced.
 */
import { Camera, Smartphone } from "lucide-react";
import { useState } from "react";
import { buildPhoneCaptureLink, useRefreshOnboardingStatus, useSession } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { toast } from "#ui/toast";
import { PhonePhotoHandoffPanel } from "./phone-photo-handoff-panel";
import { ProfileAvatar } from "./profile-avatar";
import { useProfilePhotoArrival } from "./use-profile-photo-arrival";

export type ProfilePhotoProps = {
  avatarUrl: string;
  firstName: string;
  lastName: string;
  onAvatarUpdated: (url: string) => void;
};

type ProfilePhotoPhoneCaptureProps = ProfilePhotoProps & {
  /** Begins with the way to take a photo, for somebody who needs one to go on. */
  initiallyOpen?: boolean;
  /**
   * Hides the panel and pauses the watch but leaves replaced as it is, so a wait goes on once this
   * is lifted.
   */
  disabled?: boolean;
};

/** The user's photo, taken anew with the camera of his phone. */
export function ProfilePhotoPhoneCapture({
  onAvatarUpdated,
  initiallyOpen = false,
  disabled = false,
  ...picture
}: ProfilePhotoPhoneCaptureProps) {
  const t = useTranslations("profile");
  // Empty until the session is there; until then nothing can be opened, as the link needs the id.
  const userId = useSession().data?.user.id ?? "";
  const refreshStatus = useRefreshOnboardingStatus();
  // Trimmed because the watch trims the address it reads; otherwise "a.jpg " and "a.jpg" would
  // pass for two photos.
  const current = picture.avatarUrl.trim();
  // The photo that the next one takes the place of; null while nobody waits for one.
  const [replaced, setReplaced] = useState(initiallyOpen ? current : null);
  // Compared with null, not by truthiness: a user without a photo waits with replaced as "".
  const isActive = replaced !== null && !disabled && userId !== "";
  const open = () => setReplaced(current);

  // The fallback "" only fills the argument while nobody waits, as isActive is false then.
  useProfilePhotoArrival(isActive, replaced ?? "", (url) => {
    // Back to null first, which closes the panel and stops the checks. With initiallyOpen the
    // panel stays closed too, since that prop sets only the first state.
    setReplaced(null);
    onAvatarUpdated(url);
    refreshStatus();
    toast.success(t("phonePhoto.updated"));
  });

  const avatar = <ProfileAvatar {...picture} />;
  return (
    <div className="flex flex-col gap-4">
      <div className="flex items-center gap-4">
        {disabled || !userId ? (
          avatar
        ) : (
          <button
            type="button"
            aria-label={t("phonePhoto.open")}
            onClick={open}
            className="relative flex rounded-full outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2"
          >
            {avatar}
            <span className="absolute end-0 bottom-0 rounded-full bg-white p-1 text-trovela-navy shadow-xs">
              <Camera aria-hidden="true" className="size-4" />
            </span>
          </button>
        )}
        <div className="min-w-0 text-sm">
          <p className="font-medium">{t("profilePhoto")}</p>
          {!disabled && <p className="text-trovela-grey">{t("phonePhoto.hint")}</p>}
        </div>
      </div>
      {isActive && (
        <PhonePhotoHandoffPanel
          link={buildPhoneCaptureLink(userId)}
          copy={{
            title: t("phonePhoto.title"),
            body: t("phonePhoto.body"),
            noApp: t("phonePhoto.noApp"),
            waiting: t("phonePhoto.waiting"),
            openInApp: t("phonePhoto.openInApp"),
            cancel: t("phonePhoto.cancel"),
          }}
          onCancel={initiallyOpen ? undefined : () => setReplaced(null)}
        />
      )}
      {!isActive && !disabled && (
        <Button variant="outline" size="chat" className="self-start" disabled={!userId} onClick={open}>
          <Smartphone aria-hidden="true" />
          {t("phonePhoto.open")}
        </Button>
      )}
    </div>
  );
}
