/**
 * Overlays for `useLateCode`: pages that show them from their start import them directly. Never load the door itself late:
 * then every overlay would come with the first page.
 */
export const loadAlertDialog = () => import("./alert-dialog");
export const loadBottomSheet = () => import("./bottom-sheet");
export const loadDesktopUpdatePrompt = () => import("./desktop-update-prompt");
export const loadDialog = () => import("./dialog");
export const loadDropdownMenu = () => import("./dropdown-menu");
export const loadPopover = () => import("./popover");
export const loadTooltip = () => import("./tooltip");

export const loadSideDrawer = async () => {
  const [drawer, { SideDrawerContent }] = await Promise.all([import("./drawer"), import("./side-drawer-content")]);
  return { ...drawer, SideDrawerContent };
};
