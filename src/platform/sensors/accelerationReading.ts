/** In units of gravity along the axes of the picture on the phone: x to the right, y up, z towards the viewer. */
export interface Acceleration {
  x: number
  y: number
  z: number
}

/** The sensor knows the phone, whose picture is turned when it lies in its holder. `rotation` as `screenRotation` has it. */
export const onScreen = (rotation: number, felt: Acceleration): Acceleration =>
  rotation < 90 ? felt : onScreen(rotation - 90, { ...felt, x: -felt.y, y: felt.x })
