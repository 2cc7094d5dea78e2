/** What the cards show of a vehicle type. */
export type VehicleTypeRecord = {
  id: string;
  name: string;
  iconPath?: string | undefined;
  iconUrl?: string | undefined;
  /** SVG markup. */
  svgIcon?: string | undefined;
  loadAreaLabel?: string | undefined;
  maxDimensions?: string | undefined;
  payloadLabel?: string | undefined;
  maxWeight?: string | undefined;
  /** How many pallets fit. */
  palletsLabel?: string | undefined;
  description?: string | undefined;
  loadExamples?: string | undefined;
  modelExamples?: string | undefined;
};

/** Which facts of a vehicle type are shown; `specs` are load area, payload and pallets. */
export type VehicleDetailFields = {
  description: boolean;
  specs: boolean;
  loadExamples: boolean;
  modelExamples: boolean;
};

export const VEHICLE_DETAIL_FIELDS: VehicleDetailFields = {
  description: true,
  specs: true,
  loadExamples: false,
  modelExamples: false,
};

export type VehicleTypeLabels = {
  info?: string;
  pallets?: string;
  palletsShort?: string;
  loadArea?: string;
  payload?: string;
  examples?: string;
  models?: string;
};

export function vehicleIconSource(vehicle: VehicleTypeRecord): string | undefined {
  const picture = vehicle.iconPath?.trim() || vehicle.iconUrl?.trim();
  if (picture) return picture;
  const markup = vehicle.svgIcon?.trim();
  return markup ? `data:image/svg+xml;utf8,${encodeURIComponent(markup)}` : undefined;
}

/** The facts that a card and its details have to show, after the switches. */
export function vehicleFacts(vehicle: VehicleTypeRecord, fields: VehicleDetailFields, labels: VehicleTypeLabels) {
  const pallets = fields.specs ? vehicle.palletsLabel : undefined;
  const shortPallets = labels.palletsShort || labels.pallets;
  return {
    loadArea: fields.specs ? vehicle.loadAreaLabel || vehicle.maxDimensions : undefined,
    payload: fields.specs ? vehicle.payloadLabel || vehicle.maxWeight : undefined,
    palletsOnCard: pallets && shortPallets ? `${pallets} ${shortPallets}` : undefined,
    palletsInDetails: pallets && labels.pallets ? `${pallets} ${labels.pallets}` : undefined,
    description: fields.description ? vehicle.description : undefined,
    loadExamples: fields.loadExamples ? vehicle.loadExamples : undefined,
    modelExamples: fields.modelExamples ? vehicle.modelExamples : undefined,
  };
}
