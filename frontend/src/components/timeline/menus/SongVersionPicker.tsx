/*
 * Lets the operator pick a version of the song whose group id the modal slice holds, and swaps it
 * in on confirmation. The choice is kept locally until then. The open group decides whether the
 * modal is open, while its contents come from the last group seen, so they can outlast the
 * closing.
 */
import { ORIGINAL_VERSION_ID, songVersionsOf } from '@shared/song/versions';
import type { GroupV3 } from '@shared/timeline/group';
import { useState } from 'react';
import { VersionOrderStrip } from '@/components/songs/sections/VersionOrderStrip';
import { Modal, RadioChoiceList, useLastDefined } from '@/components/ui';
import { versionedSongOf } from '@/services/timeline/view/cardActions';
import { notifyWarning } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';

const versionIdOf = (group: GroupV3) => group.songMetadata?.versionId ?? ORIGINAL_VERSION_ID;

/** Asks which version of a song the service should play. */
export function SongVersionPicker() {
  const openGroup = useUnifiedStore(({ modals, timeline }) =>
    timeline.groups.get(modals.songVersionPickerGroupId ?? ''),
  );
  const group = useLastDefined(openGroup);
  // While this is undefined, the list shows the group's present version as checked.
  const [chosenId, setChosenId] = useState<string>();
  const song = group && versionedSongOf(group);
  if (!group || !song) return null;

  function close(): void {
    useUnifiedStore.getState().modals.closeSongVersionPicker();
    // Without this the next song would open with this song's choice.
    setChosenId(undefined);
  }

  async function confirm(shown: GroupV3): Promise<void> {
    // Closing resets the state, but chosenId here is still the value of the render that made this
    // function.
    close();
    // Picking nothing, or the present version, needs no swap.
    if (!chosenId || chosenId === versionIdOf(shown)) return;

    const outcome = await useUnifiedStore.getState().timeline.swapSongVersion(shown.id, chosenId);
    if (outcome === 'refused') notifyWarning('Couldn’t change the version. Try again.');
  }

  return (
    <Modal
      open={openGroup !== undefined}
      onClose={close}
      size="sm"
      title="Which version?"
      description={song.title}
      primaryAction={{ label: 'Use this version', onClick: () => void confirm(group) }}
    >
      <RadioChoiceList
        legend="Song versions"
        checkedId={chosenId ?? versionIdOf(group)}
        onChoose={setChosenId}
        choices={songVersionsOf(song).map(({ id, name }) => ({
          id,
          label: name,
          detail: <VersionOrderStrip song={song} versionId={id} />,
        }))}
        className="overflow-hidden rounded-lg border"
      />
    </Modal>
  );
}
