import { when } from 'mobx';
import { tr, withColon } from '../../i18n/translations';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import { type JsonObject, pickText, textOf } from '../../text/lenient_json';
import { restartApp } from '../../ui/back';
import { showDialog } from '../../ui/dialogs';
import { NoticeCard } from '../../ui/notice_card';
import { mayCloseAll } from '../../ui/unsaved';
import { WrittenText } from '../../ui/written_text';
import { persistedStay } from '../persistence/persisted_stay';
import { persistedPlace } from './persisted_place';

/** Those that a browser opens; it knows no app stores by their own kinds of address. */
const LINK_PROTOCOLS = ['https:', 'http:'];

/** One prompt at a time. */
let isPrompting = false;

/** The first of the keys that holds a link which can be opened here, "" without one. */
function firstLink(data: JsonObject, ...keys: readonly string[]): string {
  const isOpenable = (link: string) =>
    URL.canParse(link) && LINK_PROTOCOLS.includes(new URL(link).protocol);
  return keys.map((key) => textOf(data[key])).find(isOpenable) ?? '';
}

/** The versions as lines under their labels; the development version only where it differs. */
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

/** Offers a newer version. Resolves when the user has decided; at once when nothing is shown. */
export async function showAvailableUpdate(offer: JsonObject): Promise<void> {
  const builds = ['currentBuild', 'stableBuild', 'devBuild'].map((key) => textOf(offer[key]));
  const signature = builds.join('|');
  // Offered again only when it has changed: who has said no is not asked at every connection.
  if (signature === model.answeredUpdate || isPrompting) return;
  const link = firstLink(
    offer,
    'downloadPageUrl',
    'googlePlayUrl',
    'huaweiStoreUrl',
    'directNewUrl',
    'directOldUrl',
  );
  // Where the device keeps nothing, a new start would take them out of the room: the next one is soon enough.
  if (!link && model.room.endsWithPage) return;

  const title = tr('update_available_title');
  const text = [
    textOf(offer.message) || tr('update_available_body'),
    ...versionLines(offer, tr('stable_version_label'), tr('development_version_label')),
  ].join('\n');
  const wanted = await prompt(() =>
    showDialog<boolean>({
      label: title,
      isUnasked: true,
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
  if (!wanted) return;
  if (link) platform.phone.openLink(link);
  else void restartInRoom();
}

/** Only from the room or its door does a new start lead back there; and who isn't let in reads why, and tries again. */
async function restartInRoom(): Promise<void> {
  const isFirstEntry = !model.room.isStaying;
  await when(() => model.room.isStaying);
  // After a first entry only the login form is open, which has been submitted.
  if (!isFirstEntry && !(await mayCloseAll())) return;
  // The user may have been removed from the room while the question was open.
  if (!model.room.isStaying) return;
  await persistedPlace.keep();
  if (await persistedStay.flush()) await restartApp();
}

/** Tells that this version may not enter any more. The user cannot close the notice. */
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
  // A page brings its newest version itself, whatever else the server names.
  await prompt(() =>
    showDialog({
      label: title,
      isUnasked: true,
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
