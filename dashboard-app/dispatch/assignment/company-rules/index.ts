export * from "../data/use-company-rules-block-toast";
export * from "../data/use-effective-company-rules";
