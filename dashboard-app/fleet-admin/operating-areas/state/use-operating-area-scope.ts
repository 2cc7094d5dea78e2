import { useRef, useState } from "react";
import type { OperatingArea, OperatingPlace } from "../rules/operating-areas";

export type AreaScope = "germany" | "europe" | "places";

/** Switches an area between a whole region and single places, which come back with the switch. */
export function useOperatingAreaScope(area: OperatingArea, onChange: (area: OperatingArea) => void) {
  const [isPlacesChosen, setPlacesChosen] = useState(false);
  const remembered = useRef<OperatingPlace[]>([]);
  const scope: AreaScope | undefined = area.scope || (area.places.length > 0 || isPlacesChosen ? "places" : undefined);
  return {
    scope,
    select(next: AreaScope) {
      if (next === scope) return;
      if (scope === "places") remembered.current = area.places;
      setPlacesChosen(next === "places");
      onChange(next === "places" ? { scope: "", places: remembered.current } : { scope: next, places: [] });
    },
    /** The places stay the choice while their list is empty. */
    keepPlacesSelected: () => setPlacesChosen(true),
  };
}
