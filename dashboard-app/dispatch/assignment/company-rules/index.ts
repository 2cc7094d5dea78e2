export * from "../data/use-company-rules-block-toast";
