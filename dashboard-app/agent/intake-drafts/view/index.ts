export * from "../components/agent-intake-drafts";
