/*
 * Replaces the user's photo with a picked file. The file is converted to JPEG, uploaded to a
 * requested URL and saved on the account, and then the session is read again before the caller
 * hears of the new image. The order matters: the URL request needs the type and size of the
 * converted photo, and the account should only point to an image that has been uploaded. While
 * this runs, a local preview stands in for the avatar and isUploading blocks a second start.
 */
import { Camera } from "lucide-react";
import { useRef, useState } from "react";
import { authClient, readAuthSession, useDashboardPlatform, useRefreshOnboardingStatus } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import type { ProfilePhotoProps } from "#app/session/phone-photo";
import { ProfileAvatar } from "#app/session/phone-photo";
import { requestAvatarUploadUrl } from "#app/session/user";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import { convertImageToJpeg, uploadAvatarFile } from "../data/avatar-file";

/**
 * Serves both the file picker and the check in upload, since browsers treat accept as a hint and
 * let users pick other files.
 */
const PHOTO_TYPES = ["image/png", "image/jpeg", "image/webp", "image/gif"];

/** The user's photo, replaced by a file. Only browsers can send one. */
export function ProfilePhotoUploader({ onAvatarUpdated, ...picture }: ProfilePhotoProps) {
  const t = useTranslations("profile");
  const tToast = useTranslations("settingsPage.toast");
  const canUpload = useDashboardPlatform().capabilities.directImageUploads;
  const refreshStatus = useRefreshOnboardingStatus();
  const input = useRef<HTMLInputElement>(null);
  const [isUploading, setUploading] = useState(false);
  const [preview, setPreview] = useState("");
  // Platforms without direct uploads keep the avatar button disabled, and upload checks the same
  // flag again.
  const isBlocked = isUploading || !canUpload;
  const { mutateAsync: savePhoto } = useChange({
    async send(image: string) {
      // The client reports a failure in its result, so it is thrown to make the change reject.
      const { error } = await authClient.updateUser({ image });
      if (error) throw error;
    },
    async ifUnanswered(image) {
      const { data, error } = await readAuthSession();
      if (error) throw error;
      // Compares the session with the image that was sent: null when it is already stored there,
      // undefined when it is not.
      return data?.user.image === image ? null : undefined;
    },
  });
  // The real file input is hidden, so the avatar and the button both open it through this click.
  const choose = () => input.current?.click();

  async function upload(file: File | undefined): Promise<void> {
    if (!file || isBlocked) return;
    // A file without a type passes, because browsers leave it blank when they cannot tell. The
    // conversion then has to cope with it, and its failure ends in the catch below.
    if (file.type && !PHOTO_TYPES.includes(file.type.toLowerCase())) {
      toast.error(t("photoTypeError"));
      return;
    }
    // Names the message for the stage that is running. It has to be advanced before the first call
    // of each stage, or the toast would blame the previous one.
    let failure: "photoUploadError" | "photoSaveError" | "photoSessionRefreshError" = "photoUploadError";
    let shown = "";
    setUploading(true);
    try {
      const photo = await convertImageToJpeg(file);
      shown = URL.createObjectURL(photo);
      setPreview(shown);
      const { uploadUrl, imageUrlLarge: image } = await requestAvatarUploadUrl({
        contentType: photo.type,
        contentLength: photo.size,
      });
      await uploadAvatarFile(uploadUrl, photo);

      // The file is uploaded by now, so an error from here on is about the account and no longer
      // about the transfer.
      failure = "photoSaveError";
      await savePhoto(image);
      await refreshStatus();

      failure = "photoSessionRefreshError";
      const session = await readAuthSession();
      if (session.error) throw session.error;
      // Reached only when the session was read without an error, so the caller never hears of an
      // image after a failed step.
      onAvatarUpdated(image);
      toast.success(tToast("updateSuccess"));
    } catch (error) {
      console.error("Error updating profile photo:", error);
      toast.error(t(failure));
    } finally {
      setPreview("");
      // Runs after success and failure alike, because an object URL keeps its photo in memory
      // until it is revoked.
      URL.revokeObjectURL(shown);
      setUploading(false);
    }
  }

  return (
    <div className="flex flex-col items-start gap-4">
      <div className="flex items-center gap-4">
        <button
          type="button"
          aria-label={t("profilePhoto")}
          disabled={isBlocked}
          onClick={choose}
          className="group relative flex rounded-full outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2"
        >
          <ProfileAvatar {...picture} avatarUrl={preview || picture.avatarUrl} />
          {canUpload && (
            <span
              aria-hidden="true"
              className="absolute inset-0 flex items-center justify-center rounded-full bg-black/50 text-white opacity-0 transition-opacity group-hover:opacity-100 group-disabled:opacity-100"
            >
              {isUploading ? <Spinner className="size-5" /> : <Camera className="size-5" />}
            </span>
          )}
        </button>
        <div className="min-w-0 text-sm">
          <p className="font-medium">{t("profilePhoto")}</p>
          <p role={canUpload ? undefined : "status"} className="text-trovela-grey">
            {t(canUpload ? "profilePhotoHint" : "photoWebOnly")}
          </p>
        </div>
      </div>
      {canUpload && (
        <Button variant="outline" size="chat" disabled={isUploading} onClick={choose}>
          {isUploading && <Spinner className="size-4" />}
          {t(isUploading ? "uploadingPhoto" : "changePhoto")}
        </Button>
      )}
      <input
        ref={input}
        type="file"
        hidden
        accept={PHOTO_TYPES.join(",")}
        onChange={({ currentTarget }) => {
          // The file is taken from the list before the input is emptied below, so the running
          // upload keeps it.
          upload(currentTarget.files?.[0]);
          // Else picking the same file again would change nothing.
          currentTarget.value = "";
        }}
      />
    </div>
  );
}
