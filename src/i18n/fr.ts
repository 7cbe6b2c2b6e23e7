import type { TranslationKey } from './en';

/** Without a French text: French readers get the English one. */
type Untranslated = 'err_name_deleted' | 'err_name_disabled';

/**
 * Record over the reduced key set makes the compiler reject both a missing key and an unknown one.
 * A key newly added to TranslationKey therefore breaks the build until it gets a French text here
 * or joins Untranslated; translating err_name_disabled means also removing it from that union.
 * Keep tokens spelled exactly, though they may move within a sentence: with slot 2 and total 5
 * filled in, mic_slot_position reads "Canal 2 sur 5". Keys match character for character, so
 * 'Users ' with its trailing space and users are separate entries, and trimming that space would
 * break the match.
 */
export const fr: Record<Exclude<TranslationKey, Untranslated>, string> = {
  // account_
  account_coming_soon: 'Cette fonction arrive bientôt',
  account_created_signed_in: 'Votre compte est créé et vous êtes connecté',
  account_disabled: 'Ce compte est désactivé',
  account_identity_note:
    'C’est l’identité de votre compte. Elle est distincte de vos noms dans les salons.',
  account_information: 'Informations du compte',
  account_my_rooms: 'Mes salons',
  account_my_roots: 'Mes roots',
  account_name: 'Nom du compte',
  account_payment: 'Paiement',
  account_server_authority_note:
    'Le compte et les sessions sont gérés par le serveur Kestro. Les noms de chat protégés sont gérés dans Mes noms.',
  account_services: 'Mes services',
  account_sessions: 'Appareils et sessions',

  // app_
  app_biometric_auth_failed: 'Échec de la vérification biométrique',
  app_biometric_disable: 'Désactiver le déverrouillage biométrique',
  app_biometric_disable_confirm:
    'Le PIN à 6 chiffres restera la méthode de déverrouillage sur cet appareil. Continuer ?',
  app_biometric_disabled_done: 'Déverrouillage biométrique désactivé',
  app_biometric_enable_reason:
    'Confirmez votre identité pour activer le déverrouillage biométrique de Kestro.',
  app_biometric_enabled_done: 'Déverrouillage biométrique activé',
  app_biometric_enabled_label: 'Déverrouillage biométrique activé',
  app_biometric_not_available:
    'Aucune empreinte ni aucun visage n’est enregistré sur cet appareil.',
  app_biometric_setup: 'Activer le déverrouillage biométrique',
  app_biometric_unlock: 'Déverrouiller par empreinte ou visage',
  app_biometric_unlock_reason: 'Confirmez votre identité pour déverrouiller Kestro.',
  app_exit_confirm: 'Oui, quitter',
  app_exit_message: 'Voulez-vous quitter l’application ?',
  app_exit_title: 'Confirmer la sortie',
  app_name: 'Kestro Chat',
  app_pin_change: 'Changer le PIN',
  app_pin_confirm: 'Confirmer le PIN',
  app_pin_disable: 'Désactiver le PIN de l’application',
  app_pin_disable_confirm:
    'Kestro s’ouvrira directement après redémarrage tant que la session est active. Continuer ?',
  app_pin_disabled_done: 'PIN de l’application désactivé',
  app_pin_enabled_done: 'PIN de l’application activé',
  app_pin_enabled_label: 'PIN de l’application activé',
  app_pin_mismatch: 'Les deux PIN ne correspondent pas',
  app_pin_new: 'Nouveau PIN',
  app_pin_setup: 'Activer le PIN de l’application',
  app_pin_setup_desc:
    'Choisissez un PIN à 6 chiffres pour protéger votre session lors de la réouverture de Kestro.',
  app_pin_six_digits: 'Le PIN doit comporter 6 chiffres',
  app_unlock_biometric_or_pin:
    'Utilisez votre empreinte, votre visage ou votre PIN pour continuer.',
  app_unlock_guest_desc:
    'La session du compte et le verrouillage par PIN seront supprimés de cet appareil.',
  app_unlock_guest_title: 'Continuer en tant qu’invité ?',
  app_unlock_subtitle: 'Saisissez votre PIN à 6 chiffres pour continuer.',
  app_unlock_title: 'Déverrouiller Kestro',
  app_unlock_wrong_pin: 'PIN incorrect',

  // audio_
  audio_controls: 'Commandes audio',
  audio_controls_subtitle: 'Choisissez la sortie audio et resynchronisez la voix du salon. • @mode',
  audio_mode: 'Mode audio',
  audio_mute: 'Couper le son',
  audio_muted_short: 'Son coupé',
  audio_unmuted_short: 'Son activé',

  // call_
  call_active: 'Connecté',
  call_camera_off: 'Couper la caméra',
  call_camera_on: 'Activer la caméra',
  call_connecting: 'Connexion…',
  call_end: 'Terminer',
  call_maximize: 'Agrandir l’appel',
  call_media_permission_required:
    'Veuillez autoriser l’accès au micro/à la caméra pour poursuivre l’appel',
  call_mic: 'Micro',
  call_minimize: 'Réduire l’appel',
  call_muted: 'Micro coupé',
  call_reconnecting: 'Reconnexion de l’appel…',
  call_ringing: 'Ça sonne…',
  call_screen_share: 'Partager l’écran',
  call_silent: 'Silencieux',
  call_sound: 'Son',
  call_start_failed: 'Impossible de lancer l’appel',
  call_stop_screen_share: 'Arrêter le partage',
  call_switch_camera: 'Changer de caméra',

  // camera_
  camera_accept: 'Accepter',
  camera_action_failed: 'L’action caméra a échoué via V2',
  camera_admins_only: 'Caméra réservée aux modérateurs',
  camera_admins_only_msg: 'La caméra est réservée aux modérateurs',
  camera_audience_empty: 'Aucun spectateur ni demande en attente pour le moment',
  camera_audience_summary: '@viewers connectés • @requests demandes',
  camera_audience_title: 'Spectateurs de la caméra',
  camera_available: 'Caméra disponible',
  camera_blocked: 'Caméra bloquée',
  camera_connecting: 'Connexion de la vidéo…',
  camera_controls: 'Commandes de la caméra',
  camera_default_size: 'Taille par défaut',
  camera_diagnostics: 'Diagnostic de la caméra',
  camera_diagnostics_copied: 'Diagnostic de la caméra copié',
  camera_diagnostics_subtitle: 'Copier l’état de la caméra pour l’assistance',
  camera_disabled: 'Caméra désactivée',
  camera_disabled_owner_only: 'La caméra est désactivée sauf pour le propriétaire 10',
  camera_drag_hint: 'Faites glisser l’en-tête pour déplacer',
  camera_enabled: 'Caméra activée',
  camera_enabled_short: 'Caméra activée',
  camera_is_off: 'La caméra est éteinte',
  camera_live_member: 'La caméra de ce membre est en direct.',
  camera_maximized: 'Agrandie',
  camera_members_and_admins: 'Caméra pour les membres et modérateurs',
  camera_members_only: 'La caméra est réservée aux membres et modérateurs',
  camera_mute: 'Couper la caméra',
  camera_muted_short: 'Caméra bloquée',
  camera_no_permission: 'Vous n’êtes pas autorisé à utiliser la caméra',
  camera_off_member: 'Ce membre n’a pas de caméra active pour le moment.',
  camera_off_short: 'Caméra éteinte',
  camera_on_short: 'Caméra allumée',
  camera_owner_hidden_hint: 'Votre caméra est allumée, mais les autres ne la voient pas',
  camera_owner_private: 'Votre caméra est privée',
  camera_pending_requests: 'Demandes en attente',
  camera_permission_ok: 'L’accès à la caméra est autorisé',
  camera_permission_required: "Veuillez d'abord autoriser l'accès à la caméra",
  camera_public_visible_hint: 'Les autres voient que votre caméra est en direct',
  camera_reject: 'Refuser',
  camera_remove_viewer: 'Retirer',
  camera_request_wants_watch: 'Veut voir votre caméra',
  camera_requests: 'demandes',
  camera_requires_rank1: 'Nécessite le rang 1 ou plus',
  camera_requires_rank2: 'Nécessite le rang 2 ou plus',
  camera_state: 'État de la caméra',
  camera_stopped: 'Caméra arrêtée',
  camera_unavailable: 'Caméra indisponible',
  camera_unmuted_short: 'Caméra autorisée',
  camera_viewers_now: 'spectateurs',
  camera_viewing_now: 'Regarde en ce moment',
  camera_watch_live: 'Visionnage en direct',
  camera_watch_request_accepted: 'Visionnage de la caméra accepté',
  camera_watch_request_body: '@name veut voir la caméra.',
  camera_watch_request_closed: 'Visionnage de la caméra fermé',
  camera_watch_request_pending: 'Demande de caméra envoyée',
  camera_watch_request_rejected: 'Visionnage de la caméra refusé',
  camera_watch_request_title: 'Demande de visionnage caméra',

  // choose_
  choose_language_continue: 'Continuer',
  choose_language_subtitle:
    'Votre choix sera enregistré et pourra être modifié plus tard dans les paramètres personnels.',
  choose_language_title: 'Choisissez la langue de l’application',
  choose_server_name: 'Choisir un nom protégé de mon compte',
  choose_start_mode: 'Choisissez comment commencer',

  // close_
  close_camera_panel: 'Fermer le panneau caméra',
  close_camera_panel_keep_running: 'Fermer le panneau en gardant la caméra allumée',
  close_camera_panel_subtitle: 'Masquer le panneau caméra dans le salon',
  close_camera_watch: 'Fermer le visionnage',
  close_private_session: 'Fermer cette conversation privée',

  // copy_
  copy_moderation_snapshot: 'Copier le résumé de modération',
  copy_name: 'Copier le nom',
  copy_room_number: 'Copier le numéro du salon',
  copy_room_number_subtitle: 'Copier le numéro pour le partager',
  copy_text: 'Copier le texte',

  // door_
  door_request_accepted: 'Demande acceptée : @name',
  door_request_added: 'Nouvelle demande de @name',
  door_request_expired: 'La demande d’entrée a expiré ou n’est plus valable',
  door_request_rejected: 'Demande refusée : @name',
  door_requests: 'Demandes d’entrée',
  door_requests_count: '@count demande(s) en attente',
  door_requests_empty: 'Aucune demande d’entrée en attente pour le moment.',
  door_requests_subtitle: 'Acceptez ou refusez les demandes d’entrée en attente.',

  // drawer_
  drawer_about_us: 'À propos de nous',
  drawer_logout: 'Quitter',
  drawer_personal_settings: 'Paramètres personnels',
  drawer_refresh_done: 'Liste des salons actualisée',
  drawer_refresh_missing: 'L’écran des salons n’est pas encore chargé',
  drawer_refresh_rooms: 'Actualiser la liste des salons',
  drawer_search_room: 'Rechercher un salon',

  // edit_
  edit_profile: 'Modifier le profil',
  edit_profile_add_moment: 'Ajouter un moment',
  edit_profile_add_photo: 'Ajouter une photo',
  edit_profile_add_story: 'Ajouter une story',
  edit_profile_background_title: 'Arrière-plan',
  edit_profile_background_upload_limit: 'L’envoi d’un arrière-plan est réservé à Vip_Gold et plus',
  edit_profile_change_avatar: 'Changer la photo de profil',
  edit_profile_change_cover: 'Changer la photo de couverture',
  edit_profile_choose_background_count: 'Choisir un arrière-plan (@count)',
  edit_profile_choose_image: 'Choisir une image',
  edit_profile_edit: 'Modifier',
  edit_profile_entry_fx_hint:
    'Choisissez un seul effet. Votre choix sera enregistré en touchant « Enregistrer ».',
  edit_profile_entry_fx_title: 'Entrée premium',
  edit_profile_moment_text_optional: 'Texte du moment (facultatif)',
  edit_profile_my_moments: 'Mes moments',
  edit_profile_no_active_story: 'Aucune story active',
  edit_profile_no_background: 'Aucun arrière-plan sélectionné',
  edit_profile_no_image_selected: 'Aucune image sélectionnée',
  edit_profile_photos_count: 'Photos : @count',
  edit_profile_pick_background: 'Choisir un arrière-plan',
  edit_profile_publish_moment: 'Publier le moment',
  edit_profile_publish_story: 'Publier la story',
  edit_profile_remove_avatar: 'Supprimer la photo de profil',
  edit_profile_remove_cover: 'Supprimer la photo de couverture',
  edit_profile_save_hint: 'Touchez Enregistrer ci-dessous pour appliquer vos modifications',
  edit_profile_story_24h: 'Stories des dernières 24 heures',
  edit_profile_story_caption_optional: 'Légende (facultatif)',
  edit_profile_title: 'Modifier le profil',
  edit_profile_upload_background: 'Envoyer un arrière-plan',

  // emoji_
  emoji_assetless_notice: 'Impossible de charger les groupes d’emojis pour le moment.',
  emoji_classic_group_hint: 'Touchez une émoticône pour l’ajouter à votre message',
  emoji_classic_group_title: 'Groupe classique @idx',
  emoji_classic_hint: 'Émoticônes animées classiques',
  emoji_group_empty: 'Aucun emoji dans ce groupe',
  emoji_recent_clear: 'Effacer les récents',
  emoji_recent_count: '@count récents',
  emoji_recent_tab: 'Récents',

  // err_
  err_admin_password_wrong: 'Le mot de passe administrateur est incorrect',
  err_already_in_room: 'Vous êtes déjà dans cette salle',
  err_app_blocked: 'Vous avez été bloqué de l’utilisation de l’application',
  err_country_banned: 'Votre pays est interdit d’entrée dans cette salle',
  err_device_banned: 'Cet appareil ou ce logiciel est bloqué',
  err_device_bound_to_other: 'Cette adhésion est liée à un autre appareil.',
  err_device_first_visit: "C'est votre première visite, veuillez réessayer plus tard",
  err_device_pending_review: 'Cet appareil est actuellement en cours de vérification',
  err_device_rejected: 'Cet appareil a été refusé par la modération',
  err_first_time_retry:
    'Cher utilisateur, il semble que ce soit votre première entrée. Veuillez réessayer bientôt',
  err_ip_blocked: 'Cette adresse IP est bloquée',
  err_master_password_required: 'Le mot de passe master est requis.',
  err_name_active_elsewhere: 'Ce nom est actuellement connecté depuis un autre appareil.',
  err_name_expired: 'Ce nom protégé a expiré.',
  err_name_invalid: 'Il y a une erreur dans le nom',
  err_name_not_found: 'Nom protégé introuvable.',
  err_name_password_invalid: 'Le mot de passe du nom protégé est incorrect.',
  err_name_password_required: 'Ce nom est protégé. Veuillez saisir le mot de passe du nom.',
  err_name_protected: 'Ce nom est protégé et enregistré chez nous',
  err_name_taken_in_room: 'Ce nom est déjà dans la salle',
  err_no_moderators_to_approve:
    'Aucun modérateur n’est disponible pour approuver votre demande d’entrée',
  err_room_banned: 'Vous êtes banni dans cette salle',
  err_room_entry_rejected: "Votre demande d'entrée dans la salle a été refusée",
  err_room_expired: 'Cette salle a expiré',
  err_room_full: 'La salle est pleine',
  err_room_kicked: 'Vous avez été retiré de la salle',
  err_room_locked: 'La salle est verrouillée',
  err_room_password_wrong: 'Le mot de passe de la salle est incorrect',
  err_session_replaced: 'Ce nom a été connecté depuis un autre appareil',
  err_update_required: 'Une nouvelle version est disponible, veuillez mettre à jour pour continuer',

  // files_
  files_type_badge_1: 'Enregistré',
  files_type_badge_2: 'VIP',
  files_type_badge_3: 'VIP Bronze',
  files_type_badge_4: 'VIP Argent',
  files_type_badge_5: 'VIP Or',
  files_type_badge_6: 'VIP Diamant',
  files_type_badge_7: 'VIP Propriétaire',

  // game_
  game_column_full: 'Cette colonne est pleine',
  game_connect4_hint:
    'Déposez le bloc dans la bonne colonne. 3 couleurs identiques ou plus disparaissent à l’horizontale ou à la verticale.',
  game_jigsaw_hint: 'Rangez les nombres de 1 à 8 et laissez la case vide à la fin de la grille.',
  game_jigsaw_win: 'Bravo ! Vous avez terminé le puzzle en @moves coups',
  game_maze_hint: 'Avancez jusqu’au drapeau vert en évitant les murs sombres.',
  game_maze_win: "Vous avez atteint l'arrivée en @moves pas",

  // gift_
  gift_notice_label: 'Cadeau',
  gift_open_private_first: 'Ouvrez d’abord un chat privé avec un nom enregistré',
  gift_pending: 'Envoi du cadeau…',
  gift_sent_to_name: 'Cadeau envoyé à @name',
  gift_v2_hint: 'Le cadeau est envoyé par le système d’événements V2 du salon.',

  // google_
  google_signin_deferred: 'La connexion avec Google est suspendue et reviendra plus tard.',
  google_signin_failed: 'Échec de la connexion avec Google',
  google_signin_later: 'La connexion avec Google sera disponible plus tard',
  google_signin_not_configured: 'La connexion avec Google n’est pas disponible pour le moment',
  google_signin_platform_unsupported:
    'La connexion avec Google n’est pas prise en charge sur cet appareil',
  google_signin_success: 'Connecté avec Google',

  // mic_
  mic_mode: 'Mode micro : @mode',
  mic_name: 'Micro : @name',
  mic_permission_required: "Veuillez d'abord autoriser l'accès au microphone",
  mic_slot_position: 'Canal @slot sur @total',
  mic_speakers_count: '@count intervenants actifs',

  // open_
  open_direct_message_with: 'Ouvrir un message direct avec @name.',
  open_my_kestro: 'Ouvrir My Kestro',

  // otp_
  otp_account_auto_note: 'Si l’e-mail est nouveau, un compte Kestro est créé après vérification.',
  otp_sent_to: 'Nous avons envoyé un code à @email',

  // pm_
  pm_accept_all: 'Accepter tous les messages',
  pm_accept_all_subtitle: 'Tout le monde peut vous écrire',
  pm_accept_staff: 'Accepter uniquement les membres et modérateurs',
  pm_accept_staff_subtitle: 'Limiter les expéditeurs aux utilisateurs autorisés',
  pm_reject_all: 'Refuser tous les messages privés',
  pm_reject_all_subtitle: 'Vous ne recevrez pas de messages privés',

  // private_
  private_inbox_unread_count: '@count conversations privées non lues',
  private_message_hint: 'Message privé à @name…',
  private_notice_hint: 'Écrivez une note privée à @name...',
  private_notice_target: 'Envoyer en privé à @name',

  // profile_
  profile_bio_default:
    'Bienvenue sur Kestro Chat — salons, voix, interaction et une identité plus forte ✨',
  profile_days_left: '@days jours restants',
  profile_expired_days_ago: 'Expiré depuis @days jours',
  profile_expiry_bad_format: 'Format de date inconnu : @date',
  profile_expiry_warning_days: 'Alerte : @days jours restants',
  profile_no_stories: 'Aucune story pour le moment',
  profile_saved_title: 'Terminé',
  profile_stat_photos: 'Photos',
  profile_type_label: 'Type de profil : @type',

  // public_
  public_alert_title: '.. Alerte publique ..',

  // queue_
  queue_count_label: '@count en file',
  queue_position_waiting: 'Position @position • en attente de validation du modérateur',
  queue_turn_status: 'Votre tour est @position',

  // rank_
  rank_label: 'Rang @rank',

  // report_
  report_on_user: 'Signalement sur @name : @text',

  // role_
  role_unknown: 'Rang @rank',

  // room_
  room_actions_subtitle: 'Actions rapides pour ce salon et votre session actuelle. • @mode',
  room_connection_lost_reconnecting: 'Votre connexion a été interrompue. Tentative de reconnexion…',
  room_connection_lost_title: 'Connexion interrompue',
  room_default_title: 'Salon Kestro',
  room_entry_error_generic: 'Impossible d’entrer dans la salle pour le moment',
  room_entry_error_timeout: 'Le délai de connexion à la salle a expiré. Veuillez réessayer.',
  room_entry_waiting_timeout:
    "Votre demande d'entrée n'a pas encore été approuvée. Veuillez réessayer plus tard.",
  room_name_or_number_empty: 'Le nom ou le numéro du salon est vide',
  room_number: 'Salon #@room',
  room_reconnect_attempt: 'Tentative de reconnexion',
  room_reconnect_cancel: 'Annuler la connexion',
  room_reconnect_keep_session: 'Reconnexion en conservant votre session de salon…',
  room_reconnect_trying: 'Tentative de reconnexion…',
  room_reconnected_notice: 'Reconnecté',
  room_session_current_speaker: 'Intervenant actuel : @name',
  room_status_connected: 'Connecté',
  room_status_connecting: 'Connexion',
  room_status_connection_issue: 'Problème de connexion',
  room_status_discovering: 'Découverte',
  room_status_idle: 'Inactif',
  room_status_live: 'En direct',
  room_status_reconnecting: 'Reconnexion',
  room_status_syncing: 'Synchronisation',
  room_summary: 'Salon #@room • @count en ligne • @mode',

  // send_
  send_vdd_to_name: 'Envoyer un Emoji audio à @name',

  // server_
  server_name_selected: 'Nom protégé sélectionné #@id',
  server_reply: 'Réponse du serveur',

  // service_
  service_server_authority_note:
    'Les achats et l’activation des services sont autorisés uniquement par le serveur Kestro ; rien n’est débité ou accordé localement.',

  // services_
  services_days_left: 'Encore @count jours',
  services_server_note:
    'Ces données proviennent directement du serveur Kestro et des tables réelles, pas de compteurs locaux.',

  // settings_
  settings_appearance: 'Apparence',
  settings_apply_color: 'Appliquer la couleur',
  settings_audio: 'Audio',
  settings_audio_default: 'Réglage système par défaut',
  settings_audio_default_subtitle:
    'Laisser WebRTC et l’appareil choisir le traitement audio normal',
  settings_audio_music: 'Mode musique',
  settings_audio_music_subtitle: 'Conserver le signal du micro naturel sans traitement vocal',
  settings_audio_processing_section: 'Traitement du microphone',
  settings_audio_voice: 'Mode voix',
  settings_audio_voice_subtitle:
    'Annulation d’écho, réduction du bruit et gain automatique pour la parole',
  settings_auto_accept_camera_watch: 'Accepter automatiquement le visionnage caméra',
  settings_auto_accept_camera_watch_subtitle:
    'Accepter automatiquement les demandes de visionnage lorsque votre caméra est disponible',
  settings_auto_scroll: 'Suivre automatiquement les nouveaux messages',
  settings_auto_scroll_subtitle:
    'Faire défiler seulement si vous êtes déjà près du bas de la conversation',
  settings_auto_welcome_enable: 'Activer l’accueil automatique',
  settings_auto_welcome_enable_subtitle:
    'Coller automatiquement le nom copié dans le message d’accueil',
  settings_auto_welcome_section: 'Accueil automatique',
  settings_battery_already_allowed: 'La protection batterie est déjà autorisée pour Kestro',
  settings_battery_protection: 'Protection batterie en arrière-plan',
  settings_battery_protection_subtitle:
    'Permettre à Kestro de garder le salon connecté lorsque l’écran est éteint',
  settings_battery_request_failed: 'Impossible d’ouvrir les paramètres batterie',
  settings_battery_request_opened:
    'Confirmez l’exception batterie Kestro dans les paramètres Android',
  settings_behavior: 'Comportement',
  settings_calls_section: 'Appels et état du téléphone',
  settings_camera_permission: 'Autorisation caméra',
  settings_camera_permission_subtitle:
    'Requise uniquement pour démarrer la caméra ou un appel vidéo',
  settings_camera_ready: 'Accès caméra prêt',
  settings_color_picker_title: 'Choisissez la couleur du texte (HSV)',
  settings_connection_permissions_section: 'Connexion et autorisations',
  settings_custom_color: 'Couleur personnalisée',
  settings_deny_calls: 'Refuser les appels entrants',
  settings_deny_calls_subtitle: 'Désactiver les appels entrants dans l’application',
  settings_deny_video_calls: 'Refuser uniquement les appels vidéo',
  settings_deny_video_calls_subtitle:
    'Autoriser les appels audio tout en refusant les appels vidéo entrants',
  settings_display_section: 'Affichage et comportement du salon',
  settings_font_size: 'Taille du texte',
  settings_general_section: 'Général',
  settings_hide_chat_media: 'Masquer les médias du chat',
  settings_hide_chat_media_subtitle:
    'Masquer images, vidéos et médias VDD dans la chronologie du chat',
  settings_hide_mic_controls_on_acquire: 'Masquer les réglages du micro à la prise de parole',
  settings_hide_mic_controls_on_acquire_subtitle:
    'Ne pas ouvrir automatiquement les réglages flottants lorsque vous prenez le micro',
  settings_hide_profile_images: 'Masquer les photos de profil',
  settings_hide_profile_images_subtitle:
    'Utiliser les icônes Kestro au lieu des photos dans les noms et messages',
  settings_language_section: 'Choisir la langue',
  settings_mention_notifications: 'Alertes de mention du nom',
  settings_mention_notifications_subtitle:
    'Vous avertir lorsque quelqu’un écrit votre nom dans le chat public',
  settings_microphone_permission: 'Autorisation microphone',
  settings_microphone_permission_subtitle:
    'Requise uniquement pour le micro du salon et les appels audio/vidéo',
  settings_microphone_ready: 'Accès microphone prêt',
  settings_mute_name_mentions_subtitle: 'Votre @nom ne sera pas mis en évidence',
  settings_open_battery_settings: 'Paramètres batterie Android',
  settings_open_battery_settings_subtitle:
    'Vérifier manuellement les paramètres d’optimisation batterie',
  settings_other_reset_emojis: 'Réinitialiser les emojis',
  settings_other_reset_emojis_hint: 'Réinitialiser la rangée des émoticônes récentes',
  settings_other_section: 'Autres paramètres',
  settings_personal_subtitle: 'Apparence, confidentialité, audio et comportement',
  settings_personal_title: 'Paramètres personnels',
  settings_preview_message: 'Aperçu de votre écriture dans le salon',
  settings_privacy: 'Confidentialité',
  settings_private_badges: 'Badge des privés non lus',
  settings_private_badges_subtitle: 'Afficher le compteur des messages privés non lus',
  settings_private_messages_section: 'Messages privés',
  settings_private_notifications: 'Notifications des messages privés',
  settings_private_notifications_subtitle:
    'Afficher une notification appareil pour les messages privés si nécessaire',
  settings_private_sounds: 'Son des messages privés',
  settings_private_sounds_subtitle: 'Jouer le son classique Kestro pour les messages privés',
  settings_reset_confirm: 'Réinitialiser les paramètres personnels aux valeurs Kestro par défaut ?',
  settings_reset_done_message: 'Tous les paramètres ont été restaurés par défaut',
  settings_reset_done_title: 'Paramètres réinitialisés',
  settings_room_sounds: 'Sons du salon',
  settings_room_sounds_subtitle: 'Autoriser les alertes et sons classiques Kestro dans le salon',
  settings_room_wake_lock: 'Garder l’écran actif dans les salons',
  settings_room_wake_lock_subtitle: 'Empêcher la mise en veille de l’écran dans un salon Kestro',
  settings_saved_message: 'Paramètres enregistrés avec succès',
  settings_show_join_leave: 'Afficher les lignes d’entrée et de sortie',
  settings_show_join_leave_subtitle: 'Afficher les messages système d’entrée et de sortie du salon',
  settings_show_message_time: 'Afficher l’heure des messages',
  settings_show_message_time_subtitle: 'Afficher l’heure des messages publics et privés',
  settings_show_system_messages: 'Afficher les messages système',
  settings_show_system_messages_subtitle:
    'Afficher les alertes salon/système tout en gardant l’accueil et l’effacement essentiels',
  settings_show_user_status: 'Afficher le statut utilisateur',
  settings_show_user_status_subtitle: 'Afficher la ligne de statut personnel sous les noms',
  settings_vibration: 'Vibration',
  settings_vibration_subtitle: 'Vibrer pour les alertes activées, comme les mentions de votre nom',
  settings_vip_entry_sound: 'Son d’entrée VIP',
  settings_vip_entry_sound_subtitle: 'Jouer l’alerte classique pour les effets d’entrée VIP',
  settings_welcome_message_hint: 'Écrivez le message d’accueil ici',
  settings_writing_hint: 'Votre mise en forme est utilisée dans les messages publics et privés.',
  settings_writing_section: 'Écriture',

  // system_
  system_executed_by: 'Par @name',
  system_mic_time_expired_for: 'Temps du micro terminé pour @name',
  system_mic_time_renewed_for: 'Temps du micro renouvelé pour @name',
  system_mic_time_unlimited_for: 'Temps du micro ouvert pour @name',

  // update_
  update_available_body:
    'Une version plus récente de Kestro est disponible. Voulez-vous la mettre à jour maintenant ?',
  update_available_title: 'Mise à jour disponible',
  update_later: 'Non, continuer',
  update_now: 'Oui, mettre à jour',

  // users_
  users_count_label: 'En ligne : @count',

  // waiting_
  waiting_approval_message:
    "Votre demande d'entrée a été envoyée aux modérateurs de la salle. Veuillez attendre leur approbation.",
  waiting_approval_title: "En attente d'approbation",

  // Single words and phrases
  Guest: 'Invité',
  'Logging in...': 'Connexion…',
  Login: 'Entrer',
  Member: 'Membre',
  Nickname: 'Surnom',
  'No Rooms Data': 'Aucune donnée de salles',
  'Password name': 'Mot de passe du nom',
  'Password room': 'Mot de passe de la salle',
  'Re Connect': 'Reconnexion',
  Registered: 'Enregistré',
  Required: 'Requis',
  'Rooms ': 'Salles ',
  'Too short': 'Trop court',
  'Users ': 'Utilisateurs ',
  ar: 'arabe',
  cancel: 'Annuler',
  coins: 'crédits',
  en: 'anglais',
  error: 'Erreur',
  fr: 'français',
  reconnect: 'Se reconnecter',
  reset: 'Réinitialiser',
  retrying: 'Rechargement...',
  room: 'salon',
  save: 'Enregistrer',
  users: 'Utilisateurs',

  // Everything else, by first letter
  admin_alert_title: '.. Alerte aux modérateurs ..',

  cancel_entry: 'Annuler l’entrée',
  connect_to_room: 'Entrée dans la salle',
  connecting_to_room_message:
    'Préparation de votre entrée dans la salle... Vous pouvez annuler à tout moment.',

  development_version_label: 'Version de développement',

  enter_room: 'Entrer',
  entry_failed: 'Échec de l’entrée',

  font_bold: 'Gras',
  font_italic: 'Italique',

  guest_kestro: 'Invité Kestro',

  ignored_user_msg: '@name a été ajouté à vos utilisateurs ignorés',
  info_room_entry_request_sent:
    "La salle est verrouillée et votre demande d'entrée a été envoyée aux modérateurs.",

  mention_user: 'Mentionner @name',
  messages_loaded_count: '@count messages chargés',

  notice_from_named: 'De @name',

  pick_text_color: 'Choisir la couleur du texte',

  reset_settings: 'Réinitialiser',
  retry_now: 'Réessayer maintenant',

  searching_for_matches: 'Recherche de correspondances : "@q"',
  secure_connection_failed: 'Impossible d’entrer dans la salle pour le moment',
  stable_version_label: 'Version stable',

  unignored_user_msg: '@name est de nouveau visible',

  version_label: 'Version : @version',

  your_queue_turn: 'Votre tour @position',
};
