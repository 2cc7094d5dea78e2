/*
 * Gives a facility page its site picker and its menu for new orders. The picker reports the chosen
 * id to its parent, which passes the selected facility back in. The menu builds a link from the
 * facility, its primary pool and a direction, and goes there through the dashboard router. Neither
 * control keeps any state of its own.
 */
import { Plus } from "lucide-react";
import { facilityLabel, newOrderHref, primaryPool } from "#app/orders/facilities";
import { useDashboardRouter } from "#app/runtime";
import type { Facility } from "#sdk/gen/facilities/v1/facilities_pb";
import { useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "#ui/fields";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "#ui/overlays";
import { ToolbarButton } from "#ui/tables";

type FacilitySitePickerProps = {
  facilities: readonly Facility[];
  /**
   * Must be given even when the list is empty, since its label is shown in either case.
   */
  selected: Facility;
  onSelect: (facilityId: string) => void;
};

/**
 * With fewer than two sites there is nothing to choose, so the site's name becomes the page
 * heading. With more, a heading for screen readers takes that place and the name moves into the
 * select. The select may report null, which is ignored, so onSelect is called with an actual id.
 */
export function FacilitySitePicker({ facilities, selected, onSelect }: FacilitySitePickerProps) {
  const t = useTranslations("facilityOperations");
  if (facilities.length < 2) return <h1 className="font-semibold text-xl">{facilityLabel(selected)}</h1>;
  return (
    <>
      <h1 className="sr-only">{t("title")}</h1>
      <Select value={selected.id} onValueChange={(id: string | null) => id && onSelect(id)}>
        <SelectTrigger size="sm" aria-label={t("site")} className="w-auto min-w-0 font-semibold sm:min-w-56">
          <SelectValue>{facilityLabel(selected)}</SelectValue>
        </SelectTrigger>
        <SelectContent position="popper">
          {facilities.map((facility) => (
            <SelectItem key={facility.id} value={facility.id}>
              {facilityLabel(facility)}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </>
  );
}

/** Places an order that is loaded or unloaded at the site. */
export function FacilityNewOrderMenu({ facility }: { facility: Facility }) {
  const t = useTranslations("facilityOperations");
  const router = useDashboardRouter();
  // Can be missing, and then the trigger is disabled. The items still read pool?.id, because they
  // are described in the same render whether or not the menu can be opened.
  const pool = primaryPool(facility);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger disabled={!pool} render={<ToolbarButton isMain icon={Plus} label={t("newOrder")} />} />
      <DropdownMenuContent align="end">
        {(["pickup", "dropoff"] as const).map((direction) => (
          <DropdownMenuItem key={direction} onClick={() => router.push(newOrderHref(facility.id, pool?.id, direction))}>
            {t(direction === "pickup" ? "outboundPickup" : "inboundDelivery")}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
