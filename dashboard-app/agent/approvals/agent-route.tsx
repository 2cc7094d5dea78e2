import { Fragment, useState } from "react";
import { useTranslations } from "#ui/environment";

export type AgentRouteStops = { pickup: string; stops: readonly string[]; dropoff: string };

const MAX_STOPS_SHOWN = 3;

/** A route in one line: where from, over what, where to. Many stops in between show when asked for. */
export function AgentRoute({ pickup, stops, dropoff }: AgentRouteStops) {
  const t = useTranslations("ordersList.route");
  const [isOpen, setOpen] = useState(false);
  const more = !isOpen && stops.length > MAX_STOPS_SHOWN && (
    <button type="button" className="underline" onClick={() => setOpen(true)}>
      {t("moreStops", { count: stops.length })}
    </button>
  );
  return (
    <p className="text-trovela-grey">
      {[pickup, ...(more ? [more] : stops), dropoff].map((place, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a route may come by the same place twice.
        <Fragment key={index}>
          {index > 0 && " → "}
          {place}
        </Fragment>
      ))}
    </p>
  );
}
