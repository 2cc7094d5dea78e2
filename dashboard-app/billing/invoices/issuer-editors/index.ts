// For whoever provides the drawers: it must not load the invoices.
export * from "../components/issuer-editors";
