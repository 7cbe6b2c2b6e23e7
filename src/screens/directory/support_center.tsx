/*
 * Loads the support contacts when the panel appears, turns them into channels and lists them as
 * buttons that open a link outside the app. The panel has three states: loading, failed with a
 * retry, and loaded, where the list may be empty. Loading and retrying share one function, and the
 * title and close button stay visible in each state.
 */
import chat from '@material-symbols/svg-400/rounded/chat_bubble.svg';
import globe from '@material-symbols/svg-400/rounded/globe.svg';
import mail from '@material-symbols/svg-400/rounded/mail.svg';
import openExternal from '@material-symbols/svg-400/rounded/open_in_new.svg';
import camera from '@material-symbols/svg-400/rounded/photo_camera.svg';
import send from '@material-symbols/svg-400/rounded/send.svg';
import support from '@material-symbols/svg-400/rounded/support_agent.svg';
import { useCallback, useEffect, useState } from 'react';
import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { supportContacts } from '../../remote/support_contacts';
import { Icon } from '../../ui/icon';
import { LoadingOrRetry } from '../../ui/loading_or_retry';
import styles from './support_center.module.css';
import { type ChannelName, type SupportChannel, supportChannels } from './support_channels';

/**
 * The Record type requires an icon for each channel name, so a new contact field doesn't compile
 * until it has one here.
 */
const ICONS: Readonly<Record<ChannelName, string>> = {
  email: mail,
  whatsapp: chat,
  telegram: send,
  facebook: globe,
  instagram: camera,
};

/** Lists the ways to contact support. */
export function SupportCenter({ title, onClose }: { title: string; onClose: () => void }) {
  // Null means that nothing has been loaded yet. An empty array means that the contacts have
  // arrived but none gave a link, which shows a text instead of the loading view.
  const [channels, setChannels] = useState<readonly SupportChannel[] | null>(null);
  const [hasFailed, setHasFailed] = useState(false);
  // Runs on mount and again on each retry. The empty dependency list keeps its identity stable, so
  // the effect below doesn't load again after every render.
  const load = useCallback(async () => {
    // Clearing the failure first switches the view from the retry back to loading, because
    // isLoading is derived from this flag.
    setHasFailed(false);
    const contacts = await supportContacts.load();
    if (contacts) setChannels(supportChannels(contacts));
    else setHasFailed(true);
  }, []);
  // React takes an effect's return value as its cleanup function, so void discards the promise.
  useEffect(() => void load(), [load]);
  return (
    <div className={styles.center}>
      <header>
        <span className={styles.emblem}>
          <Icon size={24} src={support} />
        </span>
        <h2>{title}</h2>
      </header>
      {channels ? (
        <Channels channels={channels} />
      ) : (
        <LoadingOrRetry
          isLoading={!hasFailed}
          onRetry={load}
          errorMessage={tr('account_no_answer')}
        />
      )}
      <button className={styles.close} onClick={onClose} type="button">
        {tr('close')}
      </button>
    </div>
  );
}

/**
 * The channel name can serve as the key because supportChannels returns at most one entry per
 * name.
 */
function Channels({ channels }: { channels: readonly SupportChannel[] }) {
  if (channels.length === 0) {
    return <p className={styles.empty}>{tr('support_no_channels')}</p>;
  }
  return (
    <ul className={styles.channels}>
      {channels.map(({ name, value, uri }) => (
        <li key={name}>
          <button onClick={() => platform.phone.openLink(uri)} type="button">
            {/* Symbols of other services aren't mirrored. */}
            <span className={styles.serviceIcon} dir="ltr">
              <Icon src={ICONS[name]} />
            </span>
            <span className={styles.text}>
              <strong>{titleOf(name)}</strong>
              <span dir="ltr">{value}</span>
            </span>
            <span className={styles.externalIcon}>
              <Icon size={18} src={openExternal} />
            </span>
          </button>
        </li>
      ))}
    </ul>
  );
}

/**
 * Service names are the same in every language, so only email is translated. The check also
 * narrows the type to the four keys of the object, which makes the lookup always give a string.
 */
function titleOf(name: ChannelName): string {
  if (name !== 'email')
    return {
      whatsapp: 'WhatsApp',
      telegram: 'Telegram',
      facebook: 'Facebook',
      instagram: 'Instagram',
    }[name];
  return tr('email');
}
