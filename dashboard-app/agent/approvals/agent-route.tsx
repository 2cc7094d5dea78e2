import { Fragment } from "react";

export type AgentRouteStops = { pickup: string; stops: readonly string[]; dropoff: string };

/** A route in one line: where from, over what, where to. */
export function AgentRoute({ pickup, stops, dropoff }: AgentRouteStops) {
  return (
    <p className="text-trovela-grey">
      {[pickup, ...stops, dropoff].map((place, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a route may come by the same place twice.
        <Fragment key={index}>
          {index > 0 && " → "}
          {place}
        </Fragment>
      ))}
    </p>
  );
}
