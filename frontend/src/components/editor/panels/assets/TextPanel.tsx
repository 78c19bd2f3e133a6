/*
 * Lists the content roles a new text can have, with a shortcut for plain text on top. Both the
 * shortcut and the role list end in `addText`, which receives the role. The list is given the
 * preset type that belongs to the store's current category.
 */
import { Plus } from 'lucide-react';
import { Icon, InlineNotice } from '@/components/ui';
import { addText } from '@/services/editor/commands/nodeCommands';
import { useEditorStore } from '@/stores/editor/editorStore';
import { presetTypeForCategory } from '@/utils/editor/document/presetType';
import { RoleList } from '../../text/RoleList';
import { AssetScroller } from './AssetGroup';

export function TextPanel() {
  // The mapping happens inside the selector, so the panel follows a change of category without
  // holding a copy of it.
  const presetType = useEditorStore((state) => presetTypeForCategory(state.category));

  // `RoleList` gets `addText` directly and supplies the role itself. The quick button needs its
  // arrow function, as otherwise the click event would arrive in place of the role.
  return (
    <AssetScroller className="gap-3">
      <p className="text-caption text-secondary">Choose a content role for your text</p>

      <button
        type="button"
        data-tour="preseteditor.text-quick-add"
        onClick={() => addText('plain-text')}
        className="flex items-center gap-2.5 rounded-md border border-focus/30 bg-accent-soft p-2.5 text-left transition-colors hover:border-focus"
      >
        <span className="grid size-7 place-items-center rounded-sm bg-accent text-on-color">
          <Icon icon={Plus} size="sm" />
        </span>
        <span>
          <span className="block text-control font-medium">Quick Add: Plain Text</span>
          <span className="block text-caption text-secondary">Generic text box (most common)</span>
        </span>
      </button>

      <div className="-mx-1">
        <RoleList presetType={presetType} onSelect={addText} moreRolesTour="preseteditor.text-more-roles" />
      </div>

      <InlineNotice>
        <b className="font-semibold text-primary">Tip:</b> Content roles help the system understand your
        text's purpose. Verse and Song roles auto-fill during presentation. Copyright info is hidden from live
        stream by default.
      </InlineNotice>
    </AssetScroller>
  );
}
