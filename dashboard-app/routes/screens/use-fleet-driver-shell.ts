import { useMatch } from "@tanstack/react-router";

/** How the open page shows the fleet's driver pages; nothing elsewhere. */
export const useFleetDriverShell = () =>
  useMatch({
    from: "/$locale/_protected/fleet/driver",
    shouldThrow: false,
    select: ({ context }) => context.fleetDriverShell,
  });
