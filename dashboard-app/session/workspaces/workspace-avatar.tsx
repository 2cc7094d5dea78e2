/*
 * Shows a workspace's picture, or the drawing for its kind when there is none to show.
 */
import { useRemotePicture } from "#app/runtime";
import { cn } from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage } from "#ui/media";
import { accountTypeIllustration } from "./account-type-illustration";
import type { DashboardWorkspace } from "./workspace";

type WorkspaceAvatarProps = {
  /**
   * Just these two fields, so a caller need not have a whole workspace.
   */
  workspace: Pick<DashboardWorkspace, "type" | "image">;
  className?: string;
  /** Width of the drawing that stands in for a missing picture. */
  iconSize: number;
};

export function WorkspaceAvatar({ workspace: { type, image }, className, iconSize }: WorkspaceAvatarProps) {
  // As long as this gives no source, the image is left out and the fallback stands alone.
  const source = useRemotePicture(image);
  return (
    <Avatar className={cn("bg-trovela-creme", className)}>
      {source && <AvatarImage src={source} />}
      <AvatarFallback>
        <img src={accountTypeIllustration(type)} alt="" width={iconSize} height={iconSize} />
      </AvatarFallback>
    </Avatar>
  );
}
