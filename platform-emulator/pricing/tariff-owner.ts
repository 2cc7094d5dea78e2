/** Under this name stand the standard prices that every fleet can choose. */
export const PLATFORM_TARIFF_OWNER = "platform";
