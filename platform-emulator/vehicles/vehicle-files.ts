import { create } from "@bufbuild/protobuf";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import {
  type FleetVehicle,
  type FleetVehicleDamageCase,
  FleetVehicleDamageCaseSchema,
  FleetVehicleSchema,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";
import { fieldsOf } from "../store/fields-of";
import { drawVehiclePhoto } from "./drawn-photos";

type Files = Pick<Backend, "storage">;

/** The address under which a file is kept, without the signature that opens it for a while. */
export const storedFile = (url: string): string => url.split("?")[0] ?? "";

/** The same file with a fresh signature. Files of other places keep their address. */
export function openableFile({ storage }: Files, url: string): string {
  const id = storedFile(url).split("/").at(-1) ?? "";
  const drawn = storage.describe(id) ? undefined : drawVehiclePhoto(id);
  if (drawn) storage.write({ id, fileName: id, contentType: drawn.contentType }, drawn.bytes);
  return (id && storage.download(id)?.url) || url;
}

/** A vehicle as people get it: its pictures can be opened. */
export const withPictures = (files: Files, vehicle: FleetVehicle): FleetVehicle =>
  create(FleetVehicleSchema, {
    ...fieldsOf(vehicle),
    photoUrl: openableFile(files, vehicle.photoUrl),
    secondaryPhotoUrl: openableFile(files, vehicle.secondaryPhotoUrl),
  });

/** An order as one person reads it, with a picture of its vehicle that can be opened. */
export function withVehiclePhoto(files: Files, order: Order): Order {
  const vehicle = order.assignment?.vehicleSnapshot;
  if (vehicle) vehicle.photoUrl = openableFile(files, vehicle.photoUrl);
  return order;
}

export const withAttachments = (files: Files, damageCase: FleetVehicleDamageCase): FleetVehicleDamageCase =>
  create(FleetVehicleDamageCaseSchema, {
    ...fieldsOf(damageCase),
    attachments: damageCase.attachments.map((attachment) => ({
      ...attachment,
      fileUrl: openableFile(files, attachment.fileUrl),
    })),
  });
