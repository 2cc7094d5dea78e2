/** What people outside the fleet see of a plate: the town, and the last two digits. */
export const maskPlate = (plate: string) => plate.replace(/^([^-\s]+-)\S+ \d*?(\d{1,2})([EH]?)$/, "$1•• $2$3");
