/*
 * Shows a label as a badge whose variant follows whether the tone is verified.
 */
import { Badge } from "#ui/foundation";

type ProfileStatusPillProps = { label: string; tone: "verified" | "unverified" };

export const ProfileStatusPill = ({ label, tone }: ProfileStatusPillProps) => (
  <Badge variant={tone === "verified" ? "success" : "warning"}>{label}</Badge>
);
