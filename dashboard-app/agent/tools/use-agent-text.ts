import { useCallback } from "react";
import { useTranslations } from "#ui/environment";
import type { AgentPhrase } from "./agent-phrase";

export type Say = (phrase: AgentPhrase) => string;

/** Says what rules have put together. What the agent names and no text knows, is called by its group's `unknown`. */
export function useAgentText(): Say {
  const t = useTranslations("fleetDispatch.aiAgent");
  return useCallback(
    (phrase) => {
      if (typeof phrase === "string") return phrase;
      const { key, params } = phrase;
      type Key = Parameters<typeof t.has>[0];
      const known = t.has(key as Key) ? key : key.replace(/[^.]+$/, "unknown");
      return (t as (name: string, values?: object) => string)(known, params);
    },
    [t],
  );
}
