import { type AccessControl, createAccessControl } from "better-auth/plugins/access";
import { adminAc, defaultStatements, memberAc, ownerAc } from "better-auth/plugins/organization/access";

const access = createAccessControl(defaultStatements);

/** What can be allowed inside an organization at all. */
export const accessControl = access as unknown as AccessControl;

const memberAdministration = {
  member: ["create", "update", "delete"],
  invitation: ["create", "cancel"],
} as const;

const member = () => access.newRole({ ...memberAc.statements });

/** The roles of an organization's members and what each may do at the auth service. */
export const ORGANIZATION_ROLES = {
  owner: access.newRole({ ...ownerAc.statements, ...memberAdministration }),
  admin: access.newRole({ ...adminAc.statements, ...memberAdministration }),
  member: member(),
  operator: member(),
  business_manager: member(),
  facility_operator: member(),
  fleet_manager: access.newRole({
    ...memberAc.statements,
    organization: ["update"],
    member: ["create", "update"],
    invitation: ["create", "cancel"],
  }),
  fleet_dispatcher: access.newRole({ ...memberAc.statements, invitation: ["create", "cancel"] }),
  driver: access.newRole({}),
};

export type OrganizationRole = keyof typeof ORGANIZATION_ROLES;
