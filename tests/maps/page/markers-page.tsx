/*
 * Feeds a list of marker specs to useAdvancedMarkers and shows beside the map what the pointer did
 * to the driver. The map arrives through onLoad, and each press of the button raises the step from
 * which the list is built. The vehicle markers are made once and stand in a row outside the map.
 */
import { useEffect, useMemo, useRef, useState } from "react";
import { GoogleMapsProvider, GoogleMapView } from "#web-maps/google";
import {
  type AdvancedMarkerSpec,
  createVehicleMarkerElement,
  type MarkerClusterOptions,
  useAdvancedMarkers,
} from "#web-maps/markers";

const CENTER = { lat: 50.94, lng: 6.96 };
const CLUSTERS: MarkerClusterOptions = {
  radius: 40,
  maxZoom: 15,
  renderContent(count) {
    const element = document.createElement("b");
    element.textContent = `${count} orders`;
    return element;
  },
};

/**
 * Orders differ only in longitude. At zoom 12, "1" and "2" are about 3 pixels apart, and "3" is
 * about 114 pixels from "2".
 */
const order = (key: string, lng: number): AdvancedMarkerSpec => ({
  key,
  position: { lat: 50.95, lng },
  content: { type: "circle", label: key, bgColor: "#192338" },
  clustered: true,
});

/** Every kind of marker on one map; the button moves the driver and takes an order away. */
export function MarkersPage() {
  const [map, setMap] = useState<google.maps.Map>();
  const [step, setStep] = useState(0);
  // Holds "picked" after a click as well; the end of hovering empties it again.
  const [hovered, setHovered] = useState("");
  useAdvancedMarkers(
    map,
    useMemo(
      () => [
        {
          key: "driver",
          position: { lat: 50.93, lng: 6.93 + step * 0.02 },
          animatePosition: true,
          title: "Jonas Wiebe",
          onClick: () => setHovered("picked"),
          onHoverChange: (isHovered) => setHovered(isHovered ? "hovered" : ""),
          content: { type: "avatar", initials: "JW", ringColor: "#192338", headingDegrees: 45 + step * 90 },
        },
        {
          key: "arrow",
          position: CENTER,
          content: { type: "circle", label: "", bgColor: "#192338", headingDegrees: 90 },
        },
        order("1", 6.98),
        order("2", 6.981),
        ...(step === 0 ? [order("3", 7.02)] : []),
      ],
      [step],
    ),
    CLUSTERS,
  );
  const vehicles = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // The headings are 0, 45, 90 and 135 degrees, and the last vehicle is the one that is not
    // live.
    const elements = ["pkw", "transporter", "lkw", "special"].map((vehicleClass, index) =>
      createVehicleMarkerElement({ vehicleClass, headingDegrees: index * 45, live: index < 3 }),
    );
    // These are plain DOM elements, so they are put in through the ref after React has rendered
    // the div.
    vehicles.current?.replaceChildren(...elements);
  }, []);

  return (
    <GoogleMapsProvider apiKey="none">
      <button type="button" onClick={() => setStep(step + 1)}>
        Next
      </button>
      <output>{hovered}</output>
      <div ref={vehicles} style={{ display: "flex", gap: 16, height: 80 }} />
      <div style={{ height: 480 }}>
        <GoogleMapView center={CENTER} zoom={12} onLoad={setMap} />
      </div>
    </GoogleMapsProvider>
  );
}
