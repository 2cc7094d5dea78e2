/*
 * Shows a company's logo at one of two sizes, with a building icon as the fallback, and asks for
 * the picture in the pixel size that the avatar takes up.
 */
import { Building2 } from "lucide-react";
import { resolveAvatarImageUrl, useRemotePicture } from "#app/runtime";
import { cn } from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage } from "#ui/media";

/**
 * `pixels` has to match the class: `size-9` is 36 pixels and `size-14` is 56 at the usual root
 * font size.
 */
const sizes = {
  sm: { pixels: 36, avatar: "size-9", icon: "size-4" },
  lg: { pixels: 56, avatar: "size-14", icon: "size-6" },
};

type OrgAvatarProps = {
  name: string;
  logoUrl?: string | null | undefined;
  size?: keyof typeof sizes;
  className?: string;
};

/** The logo of a company. */
export function OrgAvatar({ name, logoUrl, size = "sm", className }: OrgAvatarProps) {
  const { pixels, avatar, icon } = sizes[size];
  const logo = useRemotePicture(resolveAvatarImageUrl(logoUrl, pixels));
  return (
    <Avatar className={cn(avatar, className)}>
      {logo && <AvatarImage src={logo} alt={name} />}
      <AvatarFallback>
        <Building2 aria-hidden="true" className={icon} />
      </AvatarFallback>
    </Avatar>
  );
}
