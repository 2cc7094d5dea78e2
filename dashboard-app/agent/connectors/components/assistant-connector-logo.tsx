/*
 * Draws a provider's logo as inline SVG from a table of coloured paths.
 */
import type { AssistantConnectorProvider } from "../rules/assistant-connector";

/**
 * The record type requires an entry for each provider, so adding one to the list does not compile
 * until its mark is here. Paths use the 24 by 24 grid of the viewBox. Colours serve as React keys
 * and must differ within a mark.
 */
const MARKS: Record<AssistantConnectorProvider, readonly (readonly [color: string, path: string])[]> = {
  microsoft: [
    ["#f25022", "M2 2h9.5v9.5H2z"],
    ["#7fba00", "M12.5 2H22v9.5h-9.5z"],
    ["#00a4ef", "M2 12.5h9.5V22H2z"],
    ["#ffb900", "M12.5 12.5H22V22h-9.5z"],
  ],
  google: [
    ["#ea4335", "M12 2a10 10 0 0 1 6.8 2.7l-2.9 2.8A6 6 0 0 0 6.4 9.9L3.1 7.4A10 10 0 0 1 12 2z"],
    ["#fbbc05", "M3.1 7.4l3.3 2.5a6 6 0 0 0 0 4.2l-3.3 2.5a10 10 0 0 1 0-9.2z"],
    ["#34a853", "M3.1 16.6l3.3-2.5a6 6 0 0 0 9 2.9l3.1 2.4A10 10 0 0 1 3.1 16.6z"],
    ["#4285f4", "M12 10h9.8a10 10 0 0 1-3.3 9.4L15.4 17a4.6 4.6 0 0 0 2-3H12z"],
  ],
};

type AssistantConnectorLogoProps = { provider: AssistantConnectorProvider; className?: string };

/** The provider's mark; its name always stands beside it. */
export function AssistantConnectorLogo({ provider, className = "size-5" }: AssistantConnectorLogoProps) {
  return (
    <svg aria-hidden="true" viewBox="0 0 24 24" className={className}>
      {MARKS[provider].map(([color, path]) => (
        <path key={color} fill={color} d={path} />
      ))}
    </svg>
  );
}
