/*
 * Shows a dialog with facts about a member, combining what the room already knows with a reply
 * that is loaded when the dialog opens. Known values are displayed at once and give way to those
 * in the reply. Facts without a value show a loading placeholder until the reply arrives, and a
 * dash or a text for hidden values afterwards.
 */
import info from '@material-symbols/svg-400/rounded/info.svg';
import { type ReactNode, useEffect, useState } from 'react';
import { type TranslationKey, tr } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { loadMemberInformation } from '../../../session/members/moderation';
import { currentRoomName } from '../../../session/room_name';
import { decodeNickname } from '../../../text/decode_nickname';
import { firstOf, integerOf, type JsonObject, pickText } from '../../../text/lenient_json';
import { showDialog } from '../../../ui/dialogs';
import { LoadingLines } from '../../../ui/loading';
import { NoticeCard } from '../../../ui/notice_card';
import { countryName } from '../../shared/country_flag';
import { Flag } from '../../shared/flag';
import styles from './member_information.module.css';
import { MemberName } from './member_name';

/** Opens a dialog with the member's country, device and masked IP address. */
export function showMemberInformation(member: Member): void {
  void showDialog({
    label: tr('user_information'),
    content: (close) => <MemberInformation member={member} onClose={() => close()} />,
  });
}

interface MemberInformationProps {
  readonly member: Member;
  readonly onClose: () => void;
}

function MemberInformation({ member, onClose }: MemberInformationProps) {
  // Null means that the request is still running. An empty object means that it has ended without
  // details, so the two must not be confused.
  const [reply, setReply] = useState<JsonObject | null>(null);
  const details = reply ?? {};
  const { nameId } = member;
  useEffect(() => {
    let isOpen = true;
    // A missing reply becomes an empty object, which ends the waiting state and leaves the values
    // from the member list. A reply that arrives after closing, or after a change of `nameId`, is
    // dropped.
    void loadMemberInformation(nameId).then((received) => isOpen && setReply(received ?? {}));
    return () => {
      isOpen = false;
    };
  }, [nameId]);

  // With `||`, an empty text in the reply falls back to the member's own value, too.
  const countryCode = (pickText(details, 'countryCode') || member.countryId).toUpperCase();
  const countryAr = pickText(details, 'countryAr') || member.countryAr;
  const countryEn = pickText(details, 'countryEn') || member.countryEn;
  const country = countryName(countryCode, countryAr, countryEn);
  // The tier and the avatar URL are taken from the member list even after the reply. The rank uses
  // `??` instead of `||`, so that a rank of 0 in the reply counts and doesn't fall back to the old
  // one.
  const displayedMember = {
    nameId: member.nameId,
    nickname: decodeNickname(pickText(details, 'nickname'), member.nameId) || member.nickname,
    rank: integerOf(firstOf(details, 'rank', 'type') ?? member.rank),
    tier: member.tier,
    nameColorType: pickText(details, 'colorTp') || member.nameColorType,
    avatarIcon: pickText(details, 'icon') || member.avatarIcon,
    avatarUrl: member.avatarUrl,
  };
  // The address has no counterpart in the member list, so it waits for the reply even when the
  // other facts are already filled in.
  const unknown = reply ? '-' : <Waiting />;
  return (
    <NoticeCard
      actions={[{ label: tr('close'), run: onClose }]}
      icon={info}
      isSecret
      title={tr('user_information')}
    >
      <p>{tr('user_information_live_hint')}</p>
      <div className={styles.identity}>
        <MemberName member={displayedMember} />
        <span className={styles.online}>{tr('online')}</span>
      </div>
      <dl className={styles.facts}>
        <Fact label="connected_now_in">{currentRoomName()}</Fact>
        <Fact label="country">
          <Flag code={countryCode} country={`${countryAr} ${countryEn}`} /> {country || unknown}
        </Fact>
        <Fact label="device_type">
          {pickText(details, 'deviceLabel') || member.deviceType || unknown}
        </Fact>
        <Fact label="encrypted_ip">
          {reply ? pickText(details, 'ipMasked') || tr('hidden') : unknown}
        </Fact>
      </dl>
    </NoticeCard>
  );
}

const Waiting = () => (
  <span aria-busy="true" className={styles.waiting}>
    <LoadingLines />
  </span>
);

/**
 * The `bdi` element isolates the direction of the value, so that Latin text such as a device name
 * keeps its order within an Arabic page.
 */
function Fact({ label, children }: { label: TranslationKey; children: ReactNode }) {
  return (
    <div>
      <dt>{tr(label)}</dt>
      <dd>
        <bdi>{children}</bdi>
      </dd>
    </div>
  );
}
