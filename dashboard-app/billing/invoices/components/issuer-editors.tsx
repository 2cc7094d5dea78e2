import { type ComponentType, createContext, useContext } from "react";

export type IssuerEditorProps = {
  open: boolean;
  organizationId: string;
  onOpenChange: (isOpen: boolean) => void;
};

/** The drawers in which a company's details are changed. They belong to other areas, which build on this one. */
export type IssuerEditors = { Company?: ComponentType<IssuerEditorProps>; Tax?: ComponentType<IssuerEditorProps> };

export const IssuerEditorsContext = createContext<IssuerEditors>({});

export const useIssuerEditors = (): IssuerEditors => useContext(IssuerEditorsContext);
