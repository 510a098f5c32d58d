/*
 * Models a toy rocket in code and returns it as a single GLB file. Outlines are turned around the
 * y axis into rings of points, which become meshes with one plain colour each. The meshes are then
 * placed, scaled and hung under one tilted node, so that the rocket moves as a whole.
 */
import { ColorUtils, Document, NodeIO, type vec3, type vec4 } from '@gltf-transform/core';
import { colors } from '../kit';

/** From the bottom upwards. */
type Outline = [radius: number, y: number][];

const coral = '#f2785c';
const sides = 32;

/** The hull's radius at a height. It ends in a point at 1.5. */
const hullAt = (y: number) => 0.5 * (1 - ((y + 0.1) / 1.6) ** 2);
/**
 * Eleven points along the curve. The maximum keeps rounding at the tip from giving a negative
 * radius.
 */
const hull = (from: number, to: number): Outline =>
  sample(10, (share) => from + (to - from) * share).map((y) => [Math.max(hullAt(y), 0), y]);
/**
 * Half a circle from the lower pole to the upper one. Turned, it is a ball of radius 1, so a scale
 * given to add is directly its half axes.
 */
const ball = sample(12, (share): Outline[0] => [
  Math.sin(share * Math.PI),
  -Math.cos(share * Math.PI),
]);

/** The rocket as a binary glTF file. All its parts are turned on a lathe, and some then squeezed. */
export function buildRocket(): Promise<Uint8Array> {
  const document = new Document();
  const buffer = document.createBuffer();
  const rocket = document.createNode('Rocket').setRotation(around(2, -0.3));
  document.getRoot().setDefaultScene(document.createScene().addChild(rocket));

  const store = (
    type: 'SCALAR' | 'VEC3',
    array: Float32Array<ArrayBuffer> | Uint16Array<ArrayBuffer>,
  ) => document.createAccessor().setType(type).setArray(array).setBuffer(buffer);
  // The array passed to hexToFactor supplies the alpha of 1. Both sides are drawn because the
  // nozzle is an open ring whose inside can be seen.
  const turn = (outline: Outline, color: string) => {
    const { positions, normals, indices } = lathe(outline);
    const material = document
      .createMaterial()
      .setBaseColorFactor(ColorUtils.hexToFactor<vec4>(parseInt(color.slice(1), 16), [0, 0, 0, 1]))
      .setMetallicFactor(0)
      .setRoughnessFactor(0.5)
      .setDoubleSided(true);
    const primitive = document
      .createPrimitive()
      .setAttribute('POSITION', store('VEC3', Float32Array.from(positions.flat())))
      .setAttribute('NORMAL', store('VEC3', Float32Array.from(normals.flat())))
      .setIndices(store('SCALAR', Uint16Array.from(indices)))
      .setMaterial(material);
    return document.createMesh().addPrimitive(primitive);
  };
  const add = (mesh: ReturnType<typeof turn>, place: vec3 = [0, 0, 0], scale: vec3 = [1, 1, 1]) => {
    const node = document.createNode().setMesh(mesh).setTranslation(place).setScale(scale);
    rocket.addChild(node);
    return node;
  };

  // The three hull pieces meet at 0.85 and -0.75, where the same formula gives both neighbours the
  // same radius.
  add(turn(hull(0.85, 1.5), coral));
  add(turn(hull(-0.75, 0.85), colors.cream));
  // The first point lies on the axis and closes the hull with a flat floor.
  add(turn([[0, -1], ...hull(-1, -0.75)], colors.teal));
  add(
    turn(
      [
        [0.3, -1.15],
        [0.22, -1],
      ],
      colors.line,
    ),
  );
  add(turn(ball, colors.gold), [0, -1.25, 0], [0.19, 0.42, 0.19]);
  add(turn(ball, colors.panel), [0, 0.25, 0.42], [0.25, 0.25, 0.11]);
  // The pane reaches z 0.57 and its rim 0.53, so it shows in front of it.
  add(turn(ball, colors.teal), [0, 0.25, 0.48], [0.17, 0.17, 0.09]);
  const fin = turn(ball, coral);
  // A third of a turn apart. The one at 90 degrees points to the back, which leaves the window
  // free between the other two.
  for (const angle of [-Math.PI / 6, Math.PI / 2, (7 * Math.PI) / 6]) {
    // The spoke turns around the rocket's axis and carries the fin's outward offset with it;
    // turning the fin itself would only spin it in place.
    const spoke = document.createNode().setRotation(around(1, angle));
    rocket.addChild(spoke);
    spoke.addChild(add(fin, [0.58, -0.85, 0], [0.22, 0.58, 0.06]).setRotation(around(2, 0.45)));
  }
  return new NodeIO().writeBinary(document);
}

function lathe(outline: Outline) {
  const [positions, normals]: vec3[][] = [[], []];
  const indices: number[] = [];
  outline.forEach(([radius, y], ring) => {
    const [below, above] = [outline[ring - 1] ?? outline[ring], outline[ring + 1] ?? outline[ring]];
    // The normal stands at right angles to the line between the neighbouring points: level for a
    // straight wall, tilted upwards where the radius shrinks. This needs outlines that run
    // upwards.
    const slope = Math.atan2(below[0] - above[0], above[1] - below[1]);
    for (let side = 0; side < sides; side++) {
      const [x, z] = [
        Math.sin((2 * Math.PI * side) / sides),
        Math.cos((2 * Math.PI * side) / sides),
      ];
      positions.push([radius * x, y, radius * z]);
      normals.push([Math.cos(slope) * x, Math.sin(slope), Math.cos(slope) * z]);
      const [here, next] = [side, (side + 1) % sides].map((step) => ring * sides + step);
      // Two triangles join each side to the ring below, counterclockwise seen from outside. The
      // last side wraps: in ring 1, side 31 gives 31, 0, 32 and 31, 32, 63.
      if (ring > 0) indices.push(here - sides, next - sides, next, here - sides, next, here);
    }
  });
  return { positions, normals, indices };
}

/** At even steps from 0 to 1. */
function sample<Value>(steps: number, valueAt: (share: number) => Value): Value[] {
  return Array.from({ length: steps + 1 }, (_, step) => valueAt(step / steps));
}

/** A rotation about the axis x (0), y (1) or z (2). */
function around(axis: number, angle: number): vec4 {
  // A quaternion in the order x, y, z, w, which takes half the angle.
  const rotation: vec4 = [0, 0, 0, Math.cos(angle / 2)];
  rotation[axis] = Math.sin(angle / 2);
  return rotation;
}
