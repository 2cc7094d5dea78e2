export * from "../components/agent-intake-drafts";
export * from "../components/intake-draft-review";
