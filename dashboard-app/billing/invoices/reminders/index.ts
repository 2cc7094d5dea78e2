// For whoever proposes a reminder: the e-mail as the customer would get it.
export * from "../components/reminder-preview";
