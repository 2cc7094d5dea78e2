/*
 * Shortens a route to its two ends and puts the stops between them behind a button with their
 * count. The same line component draws the ends, cut to one line, and the stops in the popover,
 * where the text may wrap. The numbers must agree across both places, so they all follow from the
 * filtered list of stops between.
 */
import { splitDisplayAddress, townOf } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { LateTrigger, loadPopover } from "#ui/overlays";

type RouteStop = { address: string; name?: string | undefined };

/** Both ends of a route in two lines. The stops between them are a number that opens their list. */
export function RouteStopsSummary({ stops }: { stops: readonly RouteStop[] }) {
  // Without stops both ends are undefined and nothing is drawn. With one stop both are the same
  // object, so the comparison below leaves out the second line.
  const first = stops[0];
  const last = stops.at(-1);
  // Stops without a usable address are neither counted nor listed. Of five stops with one blank in
  // the middle, two remain between, and the last stop gets number 4.
  const between = stops.slice(1, -1).filter(({ address }) => address && address !== "—");
  return (
    <div className="flex min-w-0 flex-col leading-4.5">
      {first && <RouteLine number={1} stop={first} />}
      {last && last !== first && (
        <div className="flex min-w-0 items-center gap-2">
          <RouteLine number={between.length + 2} stop={last} />
          {between.length > 0 && <IntermediateStops stops={between} />}
        </div>
      )}
    </div>
  );
}

type RouteLineProps = { number: number; stop: RouteStop; wraps?: boolean };

/** In one line its end gives way, but never the town. */
function RouteLine({ number, stop: { name, address }, wraps = false }: RouteLineProps) {
  // A wrapping line has room for the whole address, so it is not split and has no locality.
  // Otherwise the street may be truncated, while the town keeps its width.
  const { street, locality } = wraps ? { street: address } : splitDisplayAddress(address);
  // With a name, the name carries the weight and the address steps back; without one, the address
  // takes its place.
  const look = cn(name ? "text-trovela-grey" : "font-medium");
  return (
    <span
      title={wraps ? undefined : [name, address].filter(Boolean).join(", ")}
      className={cn("flex min-w-0 gap-1.5", wraps ? "items-start" : "items-center")}
    >
      <StopNumber>{number}</StopNumber>
      {/* Addresses are written from left to right in every language. */}
      <span dir="ltr" className="flex min-w-0 gap-1.5">
        <span className={cn(!wraps && "truncate")}>
          {name && <span className="font-medium">{name} </span>}
          <span className={look}>
            {street || "—"}
            {locality && ","}
          </span>
        </span>
        {locality && <span className={cn("shrink-0", look)}>{townOf(locality)}</span>}
      </span>
    </span>
  );
}

export function StopNumber({ children }: { children: number }) {
  return (
    <span className="flex size-4 shrink-0 items-center justify-center rounded-full bg-trovela-navy font-semibold text-[10px] text-white tabular-nums leading-none">
      {children}
    </span>
  );
}

/**
 * Expects the filtered stops. Number 1 is the first end, so the list starts at 2 and stops just
 * before the number of the last end.
 */
function IntermediateStops({ stops }: { stops: readonly RouteStop[] }) {
  const t = useTranslations("ordersList.route");
  return (
    <LateTrigger
      load={loadPopover}
      popup="dialog"
      button={{
        className:
          "h-4.5 shrink-0 whitespace-nowrap rounded-full bg-trovela-creme px-1.5 font-semibold text-caps tracking-normal outline-none hover:bg-trovela-creme-dark focus-visible:ring-2 focus-visible:ring-trovela-blue",
        children: t("moreStops", { count: stops.length }),
      }}
    >
      {({ Popover, PopoverContent, PopoverTitle, PopoverTrigger }, trigger) => (
        <Popover>
          <PopoverTrigger {...trigger} openOnHover delay={100} />
          <PopoverContent className="flex w-80 flex-col gap-2 text-sm">
            <PopoverTitle className="font-semibold">{t("intermediateStopsTitle")}</PopoverTitle>
            {stops.map((stop, position) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a route may come to one place twice.
              <RouteLine key={position} number={position + 2} stop={stop} wraps />
            ))}
          </PopoverContent>
        </Popover>
      )}
    </LateTrigger>
  );
}
