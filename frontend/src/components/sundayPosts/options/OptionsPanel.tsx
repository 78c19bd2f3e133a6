/*
 * Shows and edits the whole church's options for the posts, from the main switch down to the finer
 * choices. OptionsPanel waits for the settings in the store and gets one editing object from
 * useSundayPostsOptions, with the options, a change function and canChange, which it hands to the
 * sections. Their controls show what options holds and give the touched fields to change. The main
 * switch goes another way: it reads the store itself and acts through switchPosts or the posts'
 * dialog.
 */
import { SOCIAL_WRITING_STYLES } from '@cloud/postWriter';
import { LETTERING_LOOK_IDS, LOGO_CORNERS } from '@cloud/sundayPosts';
import type { ReactNode } from 'react';
import {
  Button,
  Checkbox,
  cn,
  DropdownSelect,
  ErrorState,
  LoadingState,
  SegmentedControl,
  SettingsPanelStack,
  SettingsRow,
  SettingsSection,
  ToggleSwitch,
} from '@/components/ui';
import { useServiceTimes } from '@/hooks/sundayPosts/useServiceTimes';
import { type PostsOptionsEditing, useSundayPostsOptions } from '@/hooks/sundayPosts/useSundayPostsOptions';
import { refreshSundayPosts } from '@/services/sundayPosts/loading/loadSundayPosts';
import { openSundayPosts } from '@/services/sundayPosts/openSundayPosts';
import { OWNER_ONLY_TEXT, switchPosts } from '@/services/sundayPosts/saving/switchPosts';
import { useAccountStore } from '@/stores/account/accountStore';
import { notify } from '@/stores/notifications/notify';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { LETTERING_LOOKS, POST_TYPES } from '@/utils/sundayPosts/picture/postPicture';
import { liftFromSaved, optionsLiftFields } from '@/utils/sundayPosts/picture/textLift';
import { serviceTimesInUse } from '@/utils/sundayPosts/times/serviceTimes';
import { SUNDAY_POSTS_NAME } from '@/utils/sundayPosts/wording/postLooks';
import { ServicesSection } from '../services/ServicesSection';
import { TextShadowChooser } from '../TextShadowChooser';
import { DaysAndTimeRow } from './DaysAndTimeRow';
import { HashtagsRow } from './HashtagsRow';
import { QuoteLineRow } from './QuoteLineRow';

/**
 * Looked up by the ids in SOCIAL_WRITING_STYLES, so a style added there needs a label here too.
 */
const WRITING_STYLE_LABELS = {
  warm: 'Warm and friendly',
  lighthearted: 'Lighthearted',
  reverent: 'Serious and reverent',
  short: 'Short and simple',
};
const LOGO_CORNER_LABELS = {
  'top-left': 'Top left',
  'top-right': 'Top right',
  'bottom-left': 'Bottom left',
  'bottom-right': 'Bottom right',
};
const POST_TYPE_LABELS = {
  verse: 'Bible verses',
  quote: 'Quotes from the sermon',
  song: 'Songs',
  takeaway: 'Sermon takeaways',
  recap: 'Service recaps',
  question: 'Questions for the week',
};
const TEXT_SIZES = [
  { value: 'smaller', label: 'Smaller' },
  { value: 'standard', label: 'Standard' },
  { value: 'larger', label: 'Larger' },
] as const;
/**
 * The values stay numbers and just the labels are text, so postsPerWeek reaches change without any
 * parsing.
 */
const POSTS_PER_WEEK = [1, 2, 3, 4, 5, 6, 7].map((value) => ({ value, label: String(value) }));
/**
 * Shares one dropdown with the corner ids, so it must differ from each id in LOGO_CORNERS.
 */
const LOGO_OFF = 'off';

/** Buttons of one choice, which the kit's control does not switch off by itself. */
function Choice({
  disabled,
  dataTour,
  children,
}: {
  disabled: boolean;
  dataTour?: string;
  children: ReactNode;
}) {
  // A disabled fieldset switches off the form controls inside it, as HTML defines. min-w-0 lifts
  // the browser's rule that a fieldset is no narrower than its content, which would keep it from
  // shrinking in the row.
  return (
    <fieldset disabled={disabled} data-tour={dataTour} className="min-w-0 disabled:opacity-50">
      {children}
    </fieldset>
  );
}

/** The posts' dialog begins with what the church has to agree to. */
function askToTurnOn(): void {
  // Settings are closed first so that the two dialogs don't stand open together.
  useUnifiedStore.getState().modals.closeSettings();
  openSundayPosts();
}

/**
 * Turning on and turning off use different controls. Someone who may change things sees a button
 * while posts are off and the toggle once they are on; anyone else sees a disabled toggle in
 * either state. The toggle can therefore be used just while it is on, which is why its onChange
 * ignores the new value and calls turnOff.
 */
function SwitchRow({ canChange }: { canChange: boolean }) {
  // Settings that aren't loaded count as off.
  const isOn = useSundayPostsStore((state) => state.settings?.enabled ?? false);

  // The toggle's checked state comes from the store, so it stays on while the question is open and
  // after a cancel.
  async function turnOff() {
    const isConfirmed = await notify.confirm({
      title: `Turn off ${SUNDAY_POSTS_NAME}?`,
      message:
        "Orvane stops making posts, and nothing more is sent. Posts that haven't gone out are deleted after 30 days.",
      confirmLabel: 'Turn off',
      danger: true,
    });
    // The posts' dialog is closed only after a yes and a truthy result from switchPosts. On a
    // cancel, switchPosts isn't called at all.
    if (isConfirmed && (await switchPosts(false)))
      useUnifiedStore.getState().modals.setSundayPostsOpen(false);
  }

  return (
    <SettingsRow
      label="Create posts"
      description="Orvane drafts posts after each service. Nothing is posted until you approve it."
      control={
        isOn || !canChange ? (
          <ToggleSwitch
            label="Create posts"
            checked={isOn}
            disabled={!canChange}
            dataTour="sundayposts.options-switch"
            onChange={() => void turnOff()}
          />
        ) : (
          <Button size="sm" variant="secondary" onClick={askToTurnOn}>
            Turn on
          </Button>
        )
      }
    />
  );
}

/**
 * Radio buttons drawn as sample pictures. Each input is stretched over its sample with its native
 * look removed, so clicks and keyboard use still go to a real radio. The shared name makes them
 * one group, and the has-checked and has-disabled classes style the card from the input's state.
 */
function LetteringPicker({ options, change, canChange }: PostsOptionsEditing) {
  return (
    <div
      role="radiogroup"
      aria-label="Lettering"
      data-tour="sundayposts.options-lettering"
      className="flex flex-wrap gap-2"
    >
      {LETTERING_LOOK_IDS.map((id) => {
        const { label, words } = LETTERING_LOOKS[id];
        // The sample is set in the look's own font. The family name is quoted in the style so that
        // a name with spaces or digits is valid CSS as it stands.
        const { fontFamily, fontWeight } = words;
        return (
          <label
            key={id}
            className={cn(
              'flex w-33 cursor-pointer flex-col gap-1.5 text-center text-caption text-secondary has-checked:font-semibold has-checked:text-primary',
              'has-disabled:cursor-not-allowed has-disabled:opacity-50',
            )}
          >
            <span className="relative grid h-18 place-items-center rounded-md border border-default bg-sample text-h3 text-white has-checked:border-accent has-checked:ring-1 has-checked:ring-accent">
              <input
                type="radio"
                name="sundayposts-lettering"
                checked={options.lettering === id}
                disabled={!canChange}
                onChange={() => change({ lettering: id })}
                className="absolute inset-0 cursor-[inherit] appearance-none rounded-md"
              />
              <span style={{ fontFamily: `"${fontFamily}"`, fontWeight }}>Hope holds</span>
            </span>
            {label}
          </label>
        );
      })}
    </div>
  );
}

/**
 * The logo list is disabled while the team has no logo, but it still shows the stored choice. The
 * email row depends on emailReminders being defined: undefined leaves the row out, while false
 * draws it with the toggle off.
 */
function YourPosts({ editing }: { editing: PostsOptionsEditing }) {
  const { options, change, canChange } = editing;
  // The selector gives a boolean, so it causes a new render when a logo comes or goes, not when
  // one logo replaces another.
  const hasLogo = useAccountStore((state) => Boolean(state.currentTeam?.logo));
  const { services } = useServiceTimes();
  // Counts different days, not services. Sunday morning and Sunday evening give a set of one and
  // no note; Sunday and Wednesday give two, and the row then explains that the total is split.
  const isShared = new Set(serviceTimesInUse(services).map(({ day }) => day)).size > 1;

  return (
    <SettingsSection title="Your posts">
      <SettingsRow
        label="Writing style"
        description="How the words under each picture sound."
        control={
          <DropdownSelect
            ariaLabel="Writing style"
            size="sm"
            value={options.writingStyle}
            options={SOCIAL_WRITING_STYLES.map((value) => ({ value, label: WRITING_STYLE_LABELS[value] }))}
            onChange={(writingStyle) => change({ writingStyle })}
            disabled={!canChange}
            dataTour="sundayposts.options-writing-style"
          />
        }
      />
      <SettingsRow label="Lettering" description="The look of the words on your pictures.">
        <LetteringPicker {...editing} />
      </SettingsRow>
      <SettingsRow
        label="Logo"
        description={
          hasLogo ? 'The corner of each picture that your logo stands in.' : 'Your church has no logo yet.'
        }
        control={
          <DropdownSelect
            ariaLabel="Logo"
            size="sm"
            value={options.logo.enabled ? options.logo.corner : LOGO_OFF}
            options={[
              { value: LOGO_OFF, label: 'Off' },
              ...LOGO_CORNERS.map((value) => ({ value, label: LOGO_CORNER_LABELS[value] })),
            ]}
            onChange={(value) => {
              // 'off' isn't a corner, so find gives undefined, enabled becomes false and the
              // stored corner is sent along unchanged. With 'top-left' stored, choosing 'off'
              // sends { enabled: false, corner: 'top-left' }, so the corner isn't lost. Choosing
              // 'bottom-right' sends that corner with enabled true, which also turns a hidden logo
              // on.
              const corner = LOGO_CORNERS.find((id) => id === value);
              change({ logo: { enabled: corner !== undefined, corner: corner ?? options.logo.corner } });
            }}
            disabled={!canChange || !hasLogo}
          />
        }
      />
      <SettingsRow
        label="Posts per week"
        description={isShared && 'One total for the week, split across your services.'}
        control={
          <Choice disabled={!canChange} dataTour="sundayposts.options-posts-per-week">
            <SegmentedControl
              ariaLabel="Posts per week"
              options={POSTS_PER_WEEK}
              value={options.postsPerWeek}
              onChange={(postsPerWeek) => change({ postsPerWeek })}
            />
          </Choice>
        }
      />
      {options.emailReminders !== undefined && (
        <SettingsRow
          label="Email reminders"
          description="Emails your church's owner and admins when posts are waiting for approval, an account needs reconnecting, or a new account is connected."
          control={
            <ToggleSwitch
              label="Email reminders"
              checked={options.emailReminders}
              onChange={(emailReminders) => change({ emailReminders })}
              disabled={!canChange}
              dataTour="sundayposts.options-email-reminders"
            />
          }
        />
      )}
    </SettingsSection>
  );
}

/**
 * The options here lie under options.more and go out through changeMore. The text shadow takes a
 * conversion each way: liftFromSaved reads the choice out of the fields of more, and
 * optionsLiftFields turns a new choice back into fields, so the two have to stay in step.
 */
function MoreOptions({ editing }: { editing: PostsOptionsEditing }) {
  const { options, change, canChange } = editing;
  const { more } = options;
  const disabled = !canChange;
  // Wraps just the touched fields: a new text size goes out as { more: { textSize: 'larger' } },
  // without the neighbouring options. Their values as last rendered are therefore not sent back
  // along with it.
  const changeMore = (changed: Partial<typeof more>) => change({ more: changed });

  return (
    <SettingsSection title="More options">
      <SettingsRow label="Kinds of posts" description="What your posts may be about.">
        <div className="grid grid-cols-2 gap-2">
          {POST_TYPES.map((type) => {
            // The new list is filtered from POST_TYPES, so it follows that order and not the order
            // of the clicks. With 'verse' and 'song' on, unticking 'song' gives ['verse'], and the
            // box for 'verse' is then locked.
            const isOn = more.postTypes.includes(type);
            return (
              <Checkbox
                key={type}
                label={POST_TYPE_LABELS[type]}
                checked={isOn}
                // One kind must be left.
                disabled={disabled || (isOn && more.postTypes.length === 1)}
                onChange={(checked) =>
                  changeMore({
                    postTypes: POST_TYPES.filter((id) =>
                      id === type ? checked : more.postTypes.includes(id),
                    ),
                  })
                }
              />
            );
          })}
        </div>
      </SettingsRow>
      <HashtagsRow
        hashtags={more.hashtags}
        onChange={(hashtags) => changeMore({ hashtags })}
        disabled={disabled}
      />
      <SettingsRow
        label="Sunday wrapped stories"
        description="A few tall pictures that look back on the service."
        control={
          <ToggleSwitch
            label="Sunday wrapped stories"
            checked={more.storySize}
            onChange={(storySize) => changeMore({ storySize })}
            disabled={disabled}
          />
        }
      />
      <SettingsRow
        label="Church name on pictures"
        description="A small line at the foot of each picture."
        control={
          <ToggleSwitch
            label="Church name on pictures"
            checked={more.churchNameLine}
            onChange={(churchNameLine) => changeMore({ churchNameLine })}
            disabled={disabled}
          />
        }
      />
      <QuoteLineRow
        quoteLine={more.quoteLine}
        onChange={(quoteLine) => changeMore({ quoteLine })}
        disabled={disabled}
      />
      <SettingsRow label="Text shadow" description="What keeps the words readable on a photo.">
        <TextShadowChooser
          value={liftFromSaved(more)}
          onChange={(lift) => changeMore(optionsLiftFields(lift))}
          ariaLabel="Text shadow"
          disabled={disabled}
        />
      </SettingsRow>
      <SettingsRow
        label="Text size"
        control={
          <Choice disabled={disabled}>
            <SegmentedControl
              ariaLabel="Text size"
              options={TEXT_SIZES}
              value={more.textSize}
              onChange={(textSize) => changeMore({ textSize })}
            />
          </Choice>
        }
      />
      <DaysAndTimeRow
        schedule={more.schedule}
        onChange={(schedule) => changeMore({ schedule })}
        disabled={disabled}
      />
    </SettingsSection>
  );
}

/** How the whole church's posts are written, drawn and planned. */
export function OptionsPanel() {
  // No selector is given, so the panel renders again on any change in this store.
  const { settings, loadError } = useSundayPostsStore();
  // Called before the early return because React needs the same hooks in the same order on each
  // render, with or without settings.
  const editing = useSundayPostsOptions();

  // Settings already held win over an error, so loadError appears just while there are no options
  // to show. Without settings and without an error, the panel counts as loading.
  if (!settings) {
    return loadError ? (
      <ErrorState title={loadError} onRetry={refreshSundayPosts} />
    ) : (
      <LoadingState label="Loading your options." />
    );
  }
  return (
    <SettingsPanelStack>
      {!editing.canChange && <p className="text-caption text-secondary">{OWNER_ONLY_TEXT}</p>}
      <SettingsSection
        title={SUNDAY_POSTS_NAME}
        description="These settings are for your whole church, on every computer and the phone app."
      >
        <SwitchRow canChange={editing.canChange} />
      </SettingsSection>
      <ServicesSection editing={editing} />
      <YourPosts editing={editing} />
      <MoreOptions editing={editing} />
    </SettingsPanelStack>
  );
}
