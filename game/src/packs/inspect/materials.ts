// materials.ts: gives a pack's model the game's own materials where its author asked for them by name.

import { BufferAttribute, Color, type Material, type Mesh, Vector3 } from 'three';
import { textOf } from '../../core/fields';
import { QUV_MATS, quvMaterial } from '../../weapons/long-guns/mod-materials';
import type { PackReport } from '../report';
import { baseName, type PackModel } from './load';

const ASKED = 'quv_';
const UNSET = 0x888888; // for a material that has no colour

/** After scaling: the grain of wood runs through the whole model. */
export function quvMats({ scene, nodes }: PackModel, report: PackReport, where: string): void {
  const used = new Map<string, number>();
  const unknown = new Set<string>();
  const made = new Map<Material, Material>();
  scene.updateMatrixWorld(true);

  const swap = (mesh: Mesh, material: Material): Material => {
    const name = baseName(textOf(material.name)).toLowerCase();
    if (!name.startsWith(ASKED)) return material;
    const kind = name.slice(ASKED.length);
    const preset = made.get(material) ?? quvMaterial(kind, colourOf(material));
    if (!preset) {
      unknown.add(material.name);
      return material;
    }
    made.set(material, preset);
    used.set(kind, (used.get(kind) ?? 0) + 1);
    if (kind === 'wood') markGrain(mesh);
    return preset;
  };
  for (const mesh of nodes.flatMap(({ meshes }) => meshes)) {
    const { material } = mesh;
    mesh.material = Array.isArray(material) ? material.map((one) => swap(mesh, one)) : swap(mesh, material);
  }

  if (used.size) {
    const list = [...used].map(([kind, count]) => `${ASKED}${kind}×${count}`).join(' ');
    report.ok(`${where} 預設材質：${list}`, `${where} preset materials: ${list}`);
  }
  if (unknown.size) {
    const names = [...unknown].join(', ');
    const kinds = QUV_MATS.map((kind) => ASKED + kind).join(' / ');
    report.warn(
      `${where}：材質 ${names} 是 quv_ 開頭但不認得（可用 ${kinds}）`,
      `${where}: material ${names} starts with quv_ but is unknown (use ${kinds})`,
    );
  }
}

const colourOf = (material: Material): Color =>
  'color' in material && material.color instanceof Color ? material.color : new Color(UNSET);

/** Each corner's place in the gun as the wood's shader sees it: the muzzle towards -Z. */
function markGrain({ geometry, matrixWorld }: Mesh): void {
  if (geometry.hasAttribute('aWoodP')) return;
  const { position } = geometry.attributes;
  const places = new Float32Array(3 * position.count);
  for (let i = 0; i < position.count; i++) {
    const { x, y, z } = at.fromBufferAttribute(position, i).applyMatrix4(matrixWorld);
    places.set([z, y, -x], 3 * i);
  }
  geometry.setAttribute('aWoodP', new BufferAttribute(places, 3));
}

const at = new Vector3();
