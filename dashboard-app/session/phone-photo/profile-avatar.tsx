/*
 * Shows the remote picture with initials as the fallback; an empty address is passed on as null,
 * and two blank names give "TR".
 */
import { useRemotePicture } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Avatar, AvatarFallback, AvatarImage } from "#ui/media";

type ProfileAvatarProps = { avatarUrl: string; firstName: string; lastName: string };

/**
 * Spreading splits by code point, so a character made of a surrogate pair stays whole; a blank
 * name gives "".
 */
const firstLetter = (name: string) => [...name.trim()][0] ?? "";

/** The user's photo, or the letters of his name. */
export function ProfileAvatar({ avatarUrl, firstName, lastName }: ProfileAvatarProps) {
  const t = useTranslations("profile");
  const picture = useRemotePicture(avatarUrl || null);
  return (
    <Avatar className="size-16 bg-trovela-navy text-xl text-white">
      <AvatarImage src={picture} alt={t("profilePhoto")} />
      <AvatarFallback>{firstLetter(firstName) + firstLetter(lastName) || "TR"}</AvatarFallback>
    </Avatar>
  );
}
