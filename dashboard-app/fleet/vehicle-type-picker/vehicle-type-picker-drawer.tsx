/*
 * Shows vehicle types in a side drawer, grouped by category, for a single or a multiple choice.
 * The opener owns both the open state and the selection; each row passes its id to onSelect, and
 * the new choice comes back through selectedId or selectedIds. A multiple choice also gets a
 * footer with the count, a way to clear it and a button that closes the drawer.
 */
import { X } from "lucide-react";
import type { ReactNode } from "react";
import { groupVehicleTypeCards, type VehicleTypeCard } from "#app/fleet/vehicle-types";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn } from "#ui/foundation";
import {
  DRAWER_HEADER_OFFSET_CLASS,
  DRAWER_PANEL_CLASS,
  Drawer,
  DrawerClose,
  DrawerDescription,
  DrawerTitle,
  SideDrawerContent,
  type SideDrawerContentProps,
} from "#ui/overlays";
import { VehicleTypeOption } from "./vehicle-type-option";

/**
 * The union at the end lets a caller pass either selectedId or selectedIds, not both. Which one is
 * there decides the mode.
 */
export type VehicleTypePickerDrawerProps = {
  open: boolean;
  /**
   * Choosing a row does not call this. A single choice has no footer either, so an opener that
   * wants the drawer to close after a choice sets open itself.
   */
  onOpenChange: (open: boolean) => void;
  options: readonly VehicleTypeCard[];
  /** Adds a type to the choice or takes it out; of a single choice it names the new one. */
  onSelect: (id: string) => void;
  /**
   * Its button shows only in a multiple choice with at least one type selected.
   */
  onClearSelection?: () => void;
  side?: NonNullable<SideDrawerContentProps["side"]>;
  title: ReactNode;
  subtitle?: ReactNode;
  closeLabel: string;
  /** Leaves the dashboard's header free on large screens. */
  offsetDashboardHeader?: boolean;
} & ({ selectedId: string; selectedIds?: never } | { selectedIds: readonly string[]; selectedId?: never });

/**
 * The swipe direction for each side. The names agree except for a drawer at the bottom, which goes
 * "down".
 */
const swipes = { right: "right", left: "left", bottom: "down" } as const;

/** Chooses one vehicle type or several, by category. */
export function VehicleTypePickerDrawer({
  open,
  onOpenChange,
  options,
  selectedId,
  selectedIds,
  onSelect,
  onClearSelection,
  side = "right",
  title,
  subtitle,
  closeLabel,
  offsetDashboardHeader = true,
}: VehicleTypePickerDrawerProps) {
  const t = useTranslations("vehicleTypeCatalog");
  // Tests for undefined and not for length, so an empty list is still a multiple choice with
  // nothing selected yet.
  const isMultiple = selectedIds !== undefined;
  // Puts a single id into a list so that the rows can ask both modes the same way. An id that no
  // option has marks no row.
  const chosen = selectedIds ?? [selectedId];
  // A single choice without a subtitle has no visible header. The title then stays for screen
  // readers only, and the list gets extra space on top because the close button floats over that
  // corner.
  const showsHeader = isMultiple || Boolean(subtitle);
  return (
    <Drawer open={open} onOpenChange={onOpenChange} swipeDirection={swipes[side]}>
      <SideDrawerContent
        side={side}
        showBackdrop
        viewportClassName={offsetDashboardHeader ? DRAWER_HEADER_OFFSET_CLASS : undefined}
        className={cn("max-w-[36rem]", offsetDashboardHeader ? DRAWER_PANEL_CLASS : "border-0 p-0")}
      >
        <header className={cn(showsHeader && "border-trovela-creme border-b px-6 py-5 pe-14")}>
          <DrawerTitle className={cn("text-xl", !showsHeader && "sr-only")}>{title}</DrawerTitle>
          {subtitle && <DrawerDescription className="mt-1">{subtitle}</DrawerDescription>}
          <DrawerClose
            aria-label={closeLabel}
            className={cn(buttonVariants({ variant: "ghost", size: "icon" }), "absolute end-3 top-3 size-10")}
          >
            <X aria-hidden="true" className="size-5" />
          </DrawerClose>
        </header>
        <div className={cn("thin-scrollbar min-h-0 flex-1 overflow-y-auto px-3 py-4", !showsHeader && "pt-14")}>
          {groupVehicleTypeCards(options).map(({ category, vehicleTypes }) => (
            <section key={category} className="mb-5 flex flex-col gap-1">
              <h3 className="px-3 font-semibold text-caps text-trovela-grey uppercase">
                {t(`categories.${category}`)}
              </h3>
              {vehicleTypes.map((type) => (
                <VehicleTypeOption
                  key={type.id}
                  type={type}
                  selected={chosen.includes(type.id)}
                  multiple={isMultiple}
                  onSelect={onSelect}
                />
              ))}
            </section>
          ))}
        </div>
        {isMultiple && (
          <footer className="flex items-center gap-3 border-trovela-creme border-t px-6 py-4 text-sm">
            <span role="status" className="me-auto text-trovela-grey">
              {t("selectedCount", { count: selectedIds.length })}
            </span>
            {onClearSelection && selectedIds.length > 0 && (
              <Button variant="ghost" size="chat" onClick={onClearSelection}>
                {t("clearSelection")}
              </Button>
            )}
            <Button size="chat" onClick={() => onOpenChange(false)}>
              {t("done")}
            </Button>
          </footer>
        )}
      </SideDrawerContent>
    </Drawer>
  );
}
