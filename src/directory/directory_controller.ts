import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import type { TranslationKey } from '../i18n/translations';
import { tr } from '../i18n/translations';
import { model } from '../model/model';
import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';
import { showFailure } from '../ui/snack_bars';
import { BackgroundParser } from './background_parser';
import { directoryResponses } from './directory_responses';
import { favoriteRooms } from './favorite_rooms';
import type { DirectoryResponses, ParsedDirectory } from './parse_directory';
import { FEATURED_NETWORK, filterRooms, type ListedRoom, listRooms } from './room_list';

/** How long a fetched directory is considered fresh when a page opens. */
const MAX_AGE_MS = 20_000;

interface Parser {
  read(texts: DirectoryResponses): Promise<ParsedDirectory>;
  close(): void;
}

/** Fetches the room directory, and applies the user's search and filters. */
export class DirectoryController {
  static readonly current = new DirectoryController();

  /** True until the first fetch has succeeded or failed. */
  loading = true;
  /** True during any fetch. */
  refreshing = false;
  /** Whether the last fetch failed, so that the displayed rooms may be outdated. */
  failed = false;
  busyOnly = false;
  favoritesOnly = false;
  search = '';
  /** The numbers of the user's favorite rooms. */
  favorites: ReadonlySet<string> = new Set();

  /**
   * The id of the network that the user has tapped; "" for all networks, null if the user hasn't
   * tapped any yet.
   */
  private tappedNetworkId: string | null = null;
  /** The id of the network that is selected until the user taps one. */
  private suggestedNetworkId = '';
  private justRefreshed = false;
  private currentFetch: Promise<boolean> | null = null;
  private fetchedAt = Number.NEGATIVE_INFINITY;
  private favoritesLoading: Promise<void> | null = null;

  constructor(private readonly createParser: () => Parser = () => new BackgroundParser()) {
    makeAutoObservable<this, 'createParser' | 'currentFetch' | 'fetchedAt' | 'favoritesLoading'>(
      this,
      {
        favorites: observableRef,
        createParser: false,
        currentFetch: false,
        fetchedAt: false,
        favoritesLoading: false,
      },
    );
  }

  /** Loads the data for a page that lists rooms. Doesn't fetch the directory again if it is still fresh. */
  async open(): Promise<void> {
    const favorites = this.loadFavorites();
    if (timeSince(platform.clock, this.fetchedAt) >= MAX_AGE_MS) await this.fetch();
    await favorites;
  }

  /**
   * Fetches the directory, even if it is still fresh. Resolves with false if that fails; the old
   * rooms are then kept.
   */
  async refreshAll(): Promise<boolean> {
    const succeeded = await this.fetch();
    if (succeeded) this.justRefreshed = true;
    return succeeded;
  }

  /** The text above the displayed rooms. */
  get discoveryStatus(): TranslationKey {
    if (this.selectedNetworkId === FEATURED_NETWORK) return 'home_discovery_featured';
    return this.justRefreshed ? 'home_discovery_refreshed' : 'home_discovery_ready';
  }

  /** All rooms of the directory, in display order. */
  get sortedRooms(): readonly ListedRoom[] {
    return listRooms(model.directory.rooms, model.directory.networks);
  }

  /** The search text and the active filters as one string, without the selected network; "" for none. */
  get filterKey(): string {
    const { search, busyOnly, favoritesOnly } = this;
    return [search, busyOnly && 'busy', favoritesOnly && 'favorites'].filter(Boolean).join();
  }

  /**
   * The id of the network whose rooms are shown; "" for all networks. The network suggested at the
   * start doesn't limit searches and filters.
   */
  get selectedNetworkId(): string {
    const id = this.tappedNetworkId ?? (this.filterKey ? '' : this.suggestedNetworkId);
    return this.hasNetwork(id) ? id : '';
  }

  /** The rooms that match all filters. */
  get filteredRooms(): readonly ListedRoom[] {
    return this.filterByNetwork(this.selectedNetworkId);
  }

  /** How many rooms outside the selected network match the search and filters; 0 if none are active. */
  get matchesInOtherNetworks(): number {
    return this.filterKey ? this.filterByNetwork('').length - this.filteredRooms.length : 0;
  }

  /** Whether any filter is active, apart from the search. */
  get hasFilters(): boolean {
    return this.selectedNetworkId !== '' || this.busyOnly || this.favoritesOnly;
  }

  /** Shows the rooms of one network. If it is already selected, shows all networks again. */
  selectNetwork(id: string): void {
    this.tappedNetworkId = id === this.selectedNetworkId ? '' : id;
    this.justRefreshed = false;
  }

  selectAllNetworks(): void {
    this.selectNetwork('');
  }

  toggleBusyOnly(): void {
    this.busyOnly = !this.busyOnly;
  }

  toggleFavoritesOnly(): void {
    this.favoritesOnly = !this.favoritesOnly;
  }

  setSearch(text: string): void {
    this.search = text.trimStart();
  }

  /** Resets all filters, but not the search. */
  clearFilters(): void {
    this.selectAllNetworks();
    this.busyOnly = false;
    this.favoritesOnly = false;
  }

  async toggleFavorite(roomNumber: string): Promise<void> {
    await this.loadFavorites();
    const favorites = new Set(this.favorites);
    if (!favorites.delete(roomNumber)) favorites.add(roomNumber);
    this.favorites = favorites;
    try {
      await favoriteRooms.save(favorites);
    } catch (error) {
      console.debug('[Favorites]', error);
      showFailure(tr('error'), tr('action_failed'));
    }
  }

  private async readFavorites(): Promise<void> {
    const favorites = await favoriteRooms.load();
    runInAction(() => {
      this.favorites = favorites;
    });
  }

  private loadFavorites(): Promise<void> {
    this.favoritesLoading ??= this.readFavorites().then(() =>
      favoriteRooms.onChangeElsewhere(() => void this.readFavorites()),
    );
    return this.favoritesLoading;
  }

  /** Concurrent calls share a single fetch. */
  private fetch(): Promise<boolean> {
    this.currentFetch ??= this.fetchDirectory();
    return this.currentFetch;
  }

  private async fetchDirectory(): Promise<boolean> {
    this.refreshing = true;
    const parser = this.createParser();
    try {
      this.applyDirectory(await parser.read(await directoryResponses.fetch()));
      return true;
    } catch (error) {
      console.debug('[Directory]', error);
      this.failed = true;
      return false;
    } finally {
      parser.close();
      this.finishFetch();
    }
  }

  private applyDirectory({ networks, rooms }: ParsedDirectory): void {
    const isFirst = this.fetchedAt === Number.NEGATIVE_INFINITY;
    // If only the networks failed to load, keeps the known ones.
    model.directory.update(networks.length > 0 ? networks : model.directory.networks, rooms);
    this.fetchedAt = platform.clock.now();
    this.failed = false;
    if (isFirst && this.hasNetwork(FEATURED_NETWORK)) this.suggestedNetworkId = FEATURED_NETWORK;
  }

  private filterByNetwork(networkId: string): readonly ListedRoom[] {
    const { sortedRooms, busyOnly, search } = this;
    const favorites = this.favoritesOnly ? this.favorites : null;
    return filterRooms(sortedRooms, { networkId, busyOnly, favorites, search });
  }

  private hasNetwork(id: string): boolean {
    const { regularNetworks, featuredRooms } = model.directory;
    return (
      regularNetworks.some((network) => network.id === id) &&
      (id !== FEATURED_NETWORK || featuredRooms.length > 0)
    );
  }

  private finishFetch(): void {
    this.currentFetch = null;
    this.refreshing = false;
    this.loading = false;
  }
}
