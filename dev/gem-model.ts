/*
 * Builds a small glTF file in memory and gives its bytes. The facets come as triangles for a stone
 * of radius one, which are scaled while they are stored as the positions of a single primitive.
 * That primitive carries the blue material and a mapping to the red one, and its node is what the
 * optional animation turns. All data goes through one document and one buffer, so the writer at
 * the end has everything in one place.
 */
import { Document, NodeIO } from '@gltf-transform/core';
import { KHRDracoMeshCompression, KHRMaterialsVariants } from '@gltf-transform/extensions';

type Point = [x: number, y: number, z: number];

interface Gem {
  /** Metres from its axis to its rim. */
  radius?: number;
  /** Gives it the animation "Spin", of this length. */
  spinSeconds?: number;
  /** The encoder of "draco3dgltf", for a compressed file. */
  dracoEncoder?: unknown;
}

/**
 * At four triangles a side this makes 32 triangles and 96 corners, far below what the 16-bit
 * indices can count.
 */
const sides = 8;

/** A cut stone as a binary glTF file. It is blue, and has the material variant "Ruby". */
export function writeGem({ radius = 1, spinSeconds, dracoEncoder }: Gem = {}): Promise<Uint8Array> {
  const document = new Document();
  const buffer = document.createBuffer();
  const store = (
    type: 'SCALAR' | 'VEC3' | 'VEC4',
    array: Float32Array<ArrayBuffer> | Uint16Array<ArrayBuffer>,
  ) => document.createAccessor().setType(type).setArray(array).setBuffer(buffer);
  const paint = (red: number, green: number, blue: number) =>
    document
      .createMaterial()
      .setBaseColorFactor([red, green, blue, 1])
      .setMetallicFactor(0.6)
      .setRoughnessFactor(0.3);

  // Without normals, viewers shade each facet flat.
  const corners = listFacets().flat();
  const variants = document.createExtension(KHRMaterialsVariants);
  const ruby = variants
    .createMapping()
    .addVariant(variants.createVariant('Ruby'))
    .setMaterial(paint(0.8, 0.02, 0.05));
  // No corner is shared between triangles, so the indices merely count from 0 to 95. They are
  // still needed: glTF Transform leaves a primitive without indices out of Draco compression.
  const primitive = document
    .createPrimitive()
    .setAttribute(
      'POSITION',
      store(
        'VEC3',
        Float32Array.from(corners.flat(), (length) => length * radius),
      ),
    )
    .setIndices(store('SCALAR', Uint16Array.from(corners.keys())))
    .setMaterial(paint(0.03, 0.2, 0.8))
    .setExtension(variants.extensionName, variants.createMappingList().addMapping(ruby));
  const node = document.createNode('Gem').setMesh(document.createMesh().addPrimitive(primitive));
  document.getRoot().setDefaultScene(document.createScene().addChild(node));

  // A length of 0 gives no animation, just as a missing one does.
  if (spinSeconds) {
    const turns = [0, 0.25, 0.5, 0.75, 1];
    // Quaternions about the y axis hold the sine and cosine of half the angle, hence PI and not 2
    // * PI: a turn of 0.25 gives sin(45°) and cos(45°), which is 90°. The steps between are needed
    // because players interpolate along the shortest way, and the first and last rotation look the
    // same.
    const rotations = turns.flatMap((turn) => [
      0,
      Math.sin(turn * Math.PI),
      0,
      Math.cos(turn * Math.PI),
    ]);
    const sampler = document
      .createAnimationSampler()
      .setInput(
        store(
          'SCALAR',
          Float32Array.from(turns, (turn) => turn * spinSeconds),
        ),
      )
      .setOutput(store('VEC4', Float32Array.from(rotations)));
    const channel = document
      .createAnimationChannel()
      .setTargetNode(node)
      .setTargetPath('rotation')
      .setSampler(sampler);
    document.createAnimation('Spin').addSampler(sampler).addChannel(channel);
  }
  if (dracoEncoder) {
    document.createExtension(KHRDracoMeshCompression).setRequired(true);
  }
  return new NodeIO()
    .registerExtensions([KHRMaterialsVariants, KHRDracoMeshCompression])
    .registerDependencies({ 'draco3d.encoder': dracoEncoder })
    .writeBinary(document);
}

/**
 * Corners run counter-clockwise as seen from outside, which glTF takes for the front of a
 * triangle. Swapping two of them would make that facet vanish in viewers that cull back faces.
 */
function listFacets(): Point[][] {
  const around = (step: number, radius: number, y: number): Point => {
    const angle = (2 * Math.PI * step) / sides;
    return [radius * Math.sin(angle), y, radius * Math.cos(angle)];
  };
  const rim = (step: number) => around(step, 1, 0.3);
  // Half a step ahead of the rim, so each corner of the table lies between two corners of the rim.
  const table = (step: number) => around(step + 0.5, 0.6, 0.7);
  return Array.from({ length: sides }).flatMap((_, step): Point[][] => [
    [[0, 0.7, 0], table(step), table(step + 1)],
    [table(step), rim(step + 1), table(step + 1)],
    [table(step), rim(step), rim(step + 1)],
    [rim(step), [0, -0.8, 0], rim(step + 1)],
  ]);
}
