/*
 * Draws the header of the open private conversation from the name in `model.room`, and sends its
 * two buttons to the `conversations` of the room context. The peer is looked up among the members
 * by that name. If none is found, the header says that the peer has left and shows neither image
 * nor typing note.
 */
import back from '@material-symbols/svg-400/rounded/chevron_left.svg';
import close from '@material-symbols/svg-400/rounded/close.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../../i18n/translations';
import { model } from '../../../../model/model';
import { KestroV2RoomBridge } from '../../../../session/kestro_v2_room_bridge';
import { CustomFilesImage } from '../../../../ui/custom_files_image';
import { Icon } from '../../../../ui/icon';
import { useRoom } from '../../room_context';
import styles from './private_conversation_header.module.css';

/** Whose conversation this is, and what they are doing. */
export const PrivateConversationHeader = observer(() => {
  const { conversations } = useRoom();
  const { PrvOpenName: name, members } = model.room;
  // Called for its effect alone. It has to stay in the render, because an observer tracks only
  // what is read while rendering.
  members.watched();
  const peer = members.findByNickname(name);
  // The check comes first because without a peer there is no id to convert to a number.
  const isTyping =
    peer !== undefined && KestroV2RoomBridge.privateTypingForNameId(Number(peer.USnameId));
  return (
    <header className={styles.header}>
      <button
        aria-label={tr('private_inbox_title')}
        onClick={() => conversations.openPrivateInbox()}
        type="button"
      >
        <Icon src={back} />
      </button>
      <h2>
        <small>{tr('private')}</small> <bdi>{name}</bdi>
      </h2>
      {peer && peer.USclr_type !== '0' && (
        <CustomFilesImage code={peer.USclr_type} height={16} width={16} />
      )}
      <span className={peer ? styles.typing : styles.left} role="status">
        {!peer && tr('room_presence_left')}
        {isTyping && tr('typing_now')}
      </span>
      <button
        aria-label={tr('close_private_session')}
        onClick={() => conversations.closeCurrentPrivateSession()}
        type="button"
      >
        <Icon size={20} src={close} />
      </button>
    </header>
  );
});
