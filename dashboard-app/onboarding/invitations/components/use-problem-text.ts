/*
 * Turns an invitation's problem into words: its own text, else the catalog's, with "generic" for
 * null.
 */
import { useTranslations } from "#ui/environment";
import type { InvitationProblem } from "../rules/invitation-problem";

export function useProblemText(): (problem: InvitationProblem | null) => string {
  const t = useTranslations("acceptInvitationPage.errors");
  return (problem) => (problem && "text" in problem ? problem.text : t(problem?.key ?? "generic"));
}
