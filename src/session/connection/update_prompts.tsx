import { when } from 'mobx';
import { tr, withColon } from '../../i18n/translations';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import { type JsonObject, pickText, textOf } from '../../text/lenient_json';
import { restartApp } from '../../ui/back';
import { showDialog } from '../../ui/dialogs';
import { NoticeCard } from '../../ui/notice_card';
import { confirmCloseAll } from '../../ui/unsaved_input';
import { WrittenText } from '../../ui/written_text';
import { persistedStay } from '../persistence/persisted_stay';
import { persistedTab } from './persisted_tab';

/** Browsers can't open app store links such as "market://". */
const LINK_PROTOCOLS = ['https:', 'http:'];

/** Only one prompt is shown at a time. */
let isPrompting = false;

/** The first link in these fields that can be opened here; "" if there is none. */
function firstLink(data: JsonObject, ...keys: readonly string[]): string {
  const isOpenable = (link: string) =>
    URL.canParse(link) && LINK_PROTOCOLS.includes(new URL(link).protocol);
  return keys.map((key) => textOf(data[key])).find(isOpenable) ?? '';
}

/** The versions as labeled lines. The development version is omitted if it is the same as the stable one. */
function versionLines(data: JsonObject, stableLabel: string, developmentLabel: string): string[] {
  const stable = pickText(data, 'stableVersion', 'stableBuild');
  const development = pickText(data, 'devVersion', 'devBuild');
  return [
    ...(stable ? [`${withColon(stableLabel)} ${stable}`] : []),
    ...(development && development !== stable
      ? [`${withColon(developmentLabel)} ${development}`]
      : []),
  ];
}

async function prompt<Answer>(show: () => Promise<Answer>): Promise<Answer> {
  isPrompting = true;
  try {
    return await show();
  } finally {
    isPrompting = false;
  }
}

/** Offers a newer version. Resolves when the user has decided, or immediately if nothing is shown. */
export async function showAvailableUpdate(offer: JsonObject): Promise<void> {
  const builds = ['currentBuild', 'stableBuild', 'devBuild'].map((key) => textOf(offer[key]));
  const signature = builds.join('|');
  // A user who has declined an offer is asked again only when the offer changes, not on every connection.
  if (signature === model.answeredUpdate || isPrompting) return;
  const link = firstLink(
    offer,
    'downloadPageUrl',
    'googlePlayUrl',
    'huaweiStoreUrl',
    'directNewUrl',
    'directOldUrl',
  );
  // If the device can't store anything, the user would be out of the room after a restart. They get the new
  // version the next time they open the app.
  if (!link && model.room.endsWithPage) return;

  const title = tr('update_available_title');
  const text = [
    textOf(offer.message) || tr('update_available_body'),
    ...versionLines(offer, tr('stable_version_label'), tr('development_version_label')),
  ].join('\n');
  const isAccepted = await prompt(() =>
    showDialog<boolean>({
      label: title,
      isUnprompted: true,
      content: (close) => (
        <NoticeCard
          actions={[
            { label: tr('update_later'), run: () => close(false) },
            { label: tr('update_now'), run: () => close(true) },
          ]}
          title={title}
        >
          <p>
            <WrittenText text={text} />
          </p>
        </NoticeCard>
      ),
    }),
  );
  model.answeredUpdate = signature;
  if (!isAccepted) return;
  if (link) platform.phone.openLink(link);
  else void restartInRoom();
}

/**
 * Restarts the app once the user is in the room or at its door, since a restart can't restore anything
 * else. A user who isn't let in can read the reason and try again.
 */
async function restartInRoom(): Promise<void> {
  const isFirstEntry = !model.room.isStaying;
  await when(() => model.room.isStaying);
  // During a first entry, only the login form is open, and it has already been submitted.
  if (!isFirstEntry && !(await confirmCloseAll())) return;
  // The user may have been removed from the room while the confirmation was open.
  if (!model.room.isStaying) return;
  await persistedTab.save();
  if (await persistedStay.flush()) await restartApp();
}

/** Explains that this version is no longer accepted. The user can't close the dialog. */
export async function showRequiredUpdate(failure: JsonObject): Promise<void> {
  if (isPrompting) return;
  const title = tr('update_required_title');
  const text = [
    tr('update_required_body'),
    ...versionLines(failure, tr('update_required_stable'), tr('update_required_development')),
  ].join('\n');
  const link = firstLink(failure, 'storeUrl', 'downloadUrl');
  const download = {
    label: tr('update_required_download'),
    run: () => platform.phone.openLink(link),
  };
  // A restart always loads the newest version, whether or not the server sends a link.
  await prompt(() =>
    showDialog({
      label: title,
      isUnprompted: true,
      backCloses: false,
      content: () => (
        <NoticeCard
          actions={[...(link ? [download] : []), { label: tr('update_restart'), run: restartApp }]}
          title={title}
        >
          <p>
            <WrittenText text={text} />
          </p>
        </NoticeCard>
      ),
    }),
  );
}
