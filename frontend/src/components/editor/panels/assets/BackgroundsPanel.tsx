/*
 * Lets the user choose a background from media or colors, with a theme dropdown above either
 * choice. The source and the search text are state of this component, so a query survives a switch
 * to Color and back. One hidden file input serves both the Upload button and the media grid
 * through `openChooser`, and the chosen files go to `uploadMedia`.
 */
import { Upload } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button, SearchField, SegmentedControl } from '@/components/ui';
import { uploadMedia } from '@/services/editor/uploadMedia';
import { useEditorStore } from '@/stores/editor/editorStore';
import { ThemeDropdown } from '../../color/ThemeDropdown';
import { EditorMediaGrid } from '../media/EditorMediaGrid';
import { ColorBackgrounds } from './ColorBackgrounds';

/**
 * These values are compared as plain strings below: `media` shows the search, upload and grid, and
 * anything else shows the colors.
 */
const BACKGROUND_SOURCE_TABS = [
  { value: 'media', label: 'Media' },
  { value: 'color', label: 'Color' },
];

export function BackgroundsPanel() {
  const themeId = useEditorStore((state) => state.themeId);
  const chooserRef = useRef<HTMLInputElement>(null);
  const [source, setSource] = useState('media');
  const [search, setSearch] = useState('');

  // The file input is mounted only while the source is `media`, so the ref is null on the Color
  // tab and the optional call then does nothing.
  const openChooser = () => chooserRef.current?.click();

  return (
    <>
      <div className="flex flex-col gap-3 border-b p-3">
        <SegmentedControl
          fullWidth
          semantics="tabs"
          ariaLabel="Background sources"
          dataTour="preseteditor.backgrounds-tabs"
          options={BACKGROUND_SOURCE_TABS}
          value={source}
          onChange={setSource}
        />

        {source === 'media' && (
          <div className="flex gap-2">
            <SearchField
              size="sm"
              placeholder="Search media..."
              data-tour="preseteditor.backgrounds-search"
              value={search}
              onChange={setSearch}
              className="flex-1"
            />
            <Button
              size="sm"
              variant="secondary"
              icon={Upload}
              title="Upload image or video"
              data-tour="preseteditor.backgrounds-upload"
              onClick={openChooser}
            >
              Upload
            </Button>
            <input
              ref={chooserRef}
              hidden
              multiple
              type="file"
              accept="image/*,video/*"
              onChange={({ target }) => {
                // The files are copied into an array first, because clearing the input on the next
                // line also drops its selection. The upload is not awaited, so the input is ready
                // again at once.
                void uploadMedia([...(target.files ?? [])]);
                // Without this reset, choosing the same file twice in a row would fire no `change`
                // event the second time.
                target.value = '';
              }}
            />
          </div>
        )}

        <ThemeDropdown
          activeThemeId={themeId}
          onSelect={(chosen) => useEditorStore.setState({ themeId: chosen })}
        />
      </div>

      {source === 'media' ? (
        <EditorMediaGrid searchQuery={search} onUploadClick={openChooser} />
      ) : (
        <ColorBackgrounds />
      )}
    </>
  );
}
