/*
 * Shows an address field beside a map with three stops and keeps the state that both need. What is
 * picked in the field is written out as JSON, where a test can read it. The button starts the
 * placing of the second stop, and the map answers through the callbacks in stopPin.
 */
import { useCallback, useMemo, useState } from "react";
import { AddressAutocomplete, MapContainer, type PickedAddress } from "#app/runtime";
import { useLocale } from "#ui/environment";
import { Button } from "#ui/foundation";
import type { OrderMapStop } from "#web-maps/order-map";

const STOPS: OrderMapStop[] = [
  { id: "a", type: "pickup", address: "Luxemburger Straße 318", latitude: 50.909, longitude: 6.925 },
  { id: "b", type: "stop", address: "Köln", latitude: 50.9867, longitude: 6.9578, locationPrecision: "area" },
  { id: "c", type: "dropoff", address: "Dillenburger Straße 71", latitude: 50.945, longitude: 7.03 },
];

/** An address field and the map of an order, as order forms put them together. */
export function MapsPage() {
  const [address, setAddress] = useState("");
  const [picked, setPicked] = useState<PickedAddress>();
  const [stops, setStops] = useState(STOPS);
  const [stopId, setStopId] = useState<string>();
  // The button stays disabled until the map reports through onSupportChange that a stop can be
  // placed.
  const [canPlace, setCanPlace] = useState(false);
  const place = useCallback((id: string, spot: Partial<OrderMapStop>) => {
    // The precision is written last, so a placed stop is a "point" whatever the spot says: stop
    // "b" starts as an "area" and loses that here.
    setStops((before) =>
      before.map((stop) => (stop.id === id ? { ...stop, ...spot, locationPrecision: "point" } : stop)),
    );
    setStopId(undefined);
  }, []);
  // The object stays the same until stopId changes, so typing an address does not hand the map a
  // new one.
  const stopPin = useMemo(
    () => ({ stopId, onPlace: place, onCancel: () => setStopId(undefined), onSupportChange: setCanPlace }),
    [stopId, place],
  );
  return (
    <main style={{ display: "grid", gridTemplateColumns: "1fr 1fr", height: "100vh" }}>
      <form style={{ padding: 24, display: "grid", gap: 16, alignContent: "start" }}>
        <AddressAutocomplete
          label="Address"
          language={useLocale()}
          country="de"
          value={address}
          onChange={setAddress}
          onPick={setPicked}
        />
        <output data-testid="picked">{picked && JSON.stringify(picked)}</output>
        <Button type="button" disabled={!canPlace} onClick={() => setStopId("b")}>
          Place stop 2
        </Button>
        <ol>
          {stops.map(({ id, address: text }) => (
            <li key={id}>{text}</li>
          ))}
        </ol>
      </form>
      <MapContainer stops={stops} stopPin={stopPin} />
    </main>
  );
}
