import { useTranslations } from "#ui/environment";
import { agentThreadAge } from "./thread-groups";

/** "5 min ago"; empty for a time that cannot be read. */
export function useAgentThreadAge(nowMs: number): (updatedAt: string) => string {
  const t = useTranslations("fleetDispatch.aiAgent.history.relative");
  return (updatedAt) => {
    const age = agentThreadAge(updatedAt, nowMs);
    return age ? t(age.unit, { count: age.count }) : "";
  };
}
