import { useOnboardingStatus } from "#app/runtime";
import { ProfilePhotoPhoneCapture, type ProfilePhotoProps } from "#app/session/phone-photo";
import { ProfilePhotoUploader } from "./profile-photo-uploader";

/** The user's photo. Whoever drives or works for a fleet takes it with the driver app, others choose a file. */
export function ProfilePhotoField(props: ProfilePhotoProps) {
  const { data: status } = useOnboardingStatus();
  const hasDriverApp = status?.organizations.some(({ type }) => type === "fleet" || type === "driver");
  if (hasDriverApp === false) return <ProfilePhotoUploader {...props} />;
  return <ProfilePhotoPhoneCapture {...props} disabled={!hasDriverApp} />;
}
