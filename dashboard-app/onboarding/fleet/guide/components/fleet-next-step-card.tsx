import type { NextStepItem } from "../rules/next-steps";
import { ProofDefaultsCard } from "./proof-defaults-card";
import { WorkingStyleCard } from "./working-style-card";

export type FleetNextStepCardProps = {
  step: NextStepItem;
  organizationId: string;
  /** How many get the proofs of the fleet's deliveries. */
  podDestinationCount: number;
  onBack: () => void;
  onDone: () => void;
  onOpenAll: () => void;
  onNavigate: () => void;
};

/** The few settings behind a next step, to be decided in passing. */
export const FleetNextStepCard = (props: FleetNextStepCardProps) =>
  props.step.id === "proof_defaults" ? <ProofDefaultsCard {...props} /> : <WorkingStyleCard {...props} />;
