/** A folder of the preset library. A preset may be in any number of them. */
export interface PresetGroup {
  id: string;
  name: string;
  color: string;
  icon: string;
  parentId?: string;
  position: number;
  createdAt: number;
  modifiedAt: number;
  /** Members that are not in the trash. */
  presetCount: number;
  children: PresetGroup[];
}

export interface PresetGroupFields {
  id?: string;
  name?: string;
  color?: string;
  icon?: string;
  /** Null is the top level. */
  parentId?: string | null;
  position?: number;
}

/** The older view of a top-level group. */
export interface PresetCollection extends Omit<PresetGroup, 'createdAt' | 'modifiedAt' | 'children'> {
  type: 'collection';
  createdAt: string;
  updatedAt: string;
}
