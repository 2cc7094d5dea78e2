/*
 * Shows the user's photo and, for those with a fleet or driver organization, a way to take a new
 * one on the phone. Opening it shows the handoff panel and switches on usePhotoArrival at the same
 * time. When a photo arrives, the panel closes, the caller gets the new URL and the onboarding
 * status is refreshed. Everybody else sees the bare avatar, unless initiallyOpen is set.
 */
import { Camera, Smartphone } from "lucide-react";
import { useState } from "react";
import {
  buildPhoneCaptureLink,
  useOnboardingStatus,
  useRefreshOnboardingStatus,
  useRemotePicture,
  useSession,
} from "#app/runtime";
import { PhonePhotoHandoffPanel } from "#app/settings/phone-photo";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage, initials } from "#ui/media";
import { toast } from "#ui/toast";
import { usePhotoArrival } from "../data/use-photo-arrival";

type ProfilePhotoProps = {
  avatarUrl: string;
  firstName: string;
  lastName: string;
  onAvatarUpdated: (url: string) => void;
  /** Begins with the way to take a photo, also for somebody who is only about to become a driver. */
  initiallyOpen?: boolean;
};

/** The user's photo. Whoever drives or works for a fleet takes a new one with the camera of the phone. */
export function ProfilePhoto({
  avatarUrl,
  firstName,
  lastName,
  onAvatarUpdated,
  initiallyOpen = false,
}: ProfilePhotoProps) {
  const t = useTranslations("profile");
  const picture = useRemotePicture(avatarUrl || null);
  // Stays empty while the session has no user. Without an id there is no link to build, so neither
  // the panel nor the waiting starts.
  const userId = useSession().data?.user.id ?? "";
  const { data: status } = useOnboardingStatus();
  const refreshStatus = useRefreshOnboardingStatus();
  // The prop counts only on the first render; changing it later neither opens nor closes the
  // panel.
  const [isOpen, setOpen] = useState(initiallyOpen);
  // An unloaded status counts as no, so the button appears only once a matching organization is
  // known.
  const drives = status?.organizations.some(({ type }) => type === "fleet" || type === "driver") ?? false;
  const hasDriverApp = initiallyOpen || drives;

  // Stands above the early return because React needs the same hooks in every render. The first
  // argument makes it wait only while the panel is open and the user is known, so cancelling the
  // panel also ends the waiting.
  usePhotoArrival(isOpen && userId !== "", avatarUrl.trim(), (url) => {
    setOpen(false);
    onAvatarUpdated(url);
    refreshStatus();
    toast.success(t("phonePhoto.updated"));
  });

  const avatar = (
    <Avatar className="size-18 bg-trovela-navy text-2xl text-white">
      <AvatarImage src={picture} alt={t("profilePhoto")} />
      <AvatarFallback>{initials(`${firstName} ${lastName}`) || "TR"}</AvatarFallback>
    </Avatar>
  );
  // The camera button and the panel need both the driver app and a user id; lacking either, the
  // picture is all there is.
  if (!hasDriverApp || !userId) return avatar;
  return (
    <div className="flex flex-col gap-4">
      <div className="flex items-center gap-4">
        <button
          type="button"
          aria-label={t("phonePhoto.open")}
          onClick={() => setOpen(true)}
          className="relative rounded-full outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2"
        >
          {avatar}
          <span className="absolute end-0 bottom-0 rounded-full bg-white p-1 text-trovela-navy shadow-xs">
            <Camera aria-hidden="true" className="size-4" />
          </span>
        </button>
        <div className="min-w-0 text-sm">
          <p className="font-medium">{t("profilePhoto")}</p>
          <p className="text-trovela-grey">{t("phonePhoto.hint")}</p>
        </div>
      </div>
      {isOpen ? (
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
          onCancel={() => setOpen(false)}
        />
      ) : (
        <Button variant="outline" size="chat" className="self-start" onClick={() => setOpen(true)}>
          <Smartphone aria-hidden="true" />
          {t("phonePhoto.open")}
        </Button>
      )}
    </div>
  );
}
