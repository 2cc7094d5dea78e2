import { useRemotePicture } from "#app/runtime";
import { cn } from "#ui/foundation";
import { SafeImage } from "#ui/media";

type BannerProofPhotoProps = {
  url: string;
  alt: string;
  width: number;
  height: number;
  className?: string;
};

/** A photo from the platform's storage; nothing where there is none. */
export function BannerProofPhoto({ url, className, ...picture }: BannerProofPhotoProps) {
  const source = useRemotePicture(url || null);
  return source ? <SafeImage {...picture} src={source} className={cn("object-cover", className)} /> : null;
}
