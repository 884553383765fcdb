import { HttpFailure, ignoreNotFound, isUnanswered } from '@/common/api/http';
import { IMAGE_SIZES } from '@/common/config/media';
import type { Id } from '@/common/api/odata';
import { askBeforeClosing } from '@/common/lib/hold-page';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { service } from '@/common/lib/service';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { closePoint, tellPoint } from '@/common/systems/editor/open-points';
import { ImagesService } from '@/common/api/images';
import { readAlert } from '@/common/ui/alert-text';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { notePlace } from '@/common/ui/leaving';
import { type Choice, Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { mdiDeleteOutline } from '@quasar/extras/mdi-v7';
import { computed, reactive, ref } from 'vue';
import { PHOTO_SOURCES, takePhoto } from './take-photo';

const Photos = ImagesService.ControlSystems;
/** Photos that take longer than this, in ms, stay folded until the user opens them. */
const LATE = 400;

interface Unsent {
  readonly photo: Blob;
  readonly why: string;
  /** The upload got no answer, so the photo may be stored. */
  readonly isDoubtful: boolean;
}
/**
 * The photos that could not be uploaded, as the signal near a panel is often bad. They stay while other screens are
 * open.
 */
class Waiting {
  photos: Record<Id, readonly Unsent[]> = {};
  /** How many photos each system had before the doubtful ones. */
  counts: Record<Id, number | undefined> = {};

  forgetUser(): void {
    this.photos = {};
    this.counts = {};
  }
}
const waiting = service(Waiting);
const areSomeUnsent = () => Object.values(waiting.photos).some(({ length }) => length > 0);

function reasonOf(failure: unknown): string {
  const said = failure instanceof HttpFailure && (failure.data as { Message?: string } | null)?.Message;
  return said || (readAlert({ type: 'error', json: failure })?.text ?? '');
}

/** The photos of an installation: shown one at a time, taken with the phone or chosen from its library. */
export function useSystemPhotos({ id, isNew, name }: controlSystemModel) {
  askBeforeClosing(areSomeUnsent); // also after the screen closes
  const isLeft = lastRun()();
  const comeBack = notePlace();
  const point = `photos of ${id}`;
  closePoint(point); // the page says it itself
  const currentSlideIdx = ref<string | number>(0); // the carousel's type also allows names
  const opened = performance.now();
  const collapsed = ref(false);
  const photos = useReading(
    'photos',
    async () => {
      // A deleted system has none. Its page says that it is gone.
      const found = (await ignoreNotFound(Photos.GetImageUrls(id!, IMAGE_SIZES.mobile_lg.URLParameter))) ?? [];
      currentSlideIdx.value = Math.max(0, Math.min(+currentSlideIdx.value, found.length - 1));
      // The first photo would push everything down while the user is about to press a button below it.
      if (photos.value === undefined) collapsed.value = performance.now() - opened > LATE;
      return found;
    },
    { failed: 'Error getting system images', isLater: isNew },
  );

  const unsent = computed(() => waiting.photos[id!] ?? []);
  const withoutUnsent = (photo: Blob) => unsent.value.filter((one) => one.photo !== photo);

  const doubtful = () => unsent.value.filter((one) => one.isDoubtful);
  const wasDoubtful = (photo: Blob) => doubtful().some((one) => one.photo === photo);
  function count(more: number): void {
    const before = waiting.counts[id!];
    waiting.counts[id!] = doubtful().length && before !== undefined ? before + more : undefined;
  }
  /**
   * Whether a doubtful photo was stored. Nobody knows which of them arrived, so this is true only if all did: one photo
   * too many is better than one too few.
   */
  async function isStored(photo: Blob): Promise<boolean> {
    const before = waiting.counts[id!];
    if (before === undefined || !wasDoubtful(photo)) return false;
    const { length } = await Photos.GetImageUrls(id!, IMAGE_SIZES.mobile_lg.URLParameter);
    return length - before >= doubtful().length;
  }
  async function store(photo: Blob): Promise<void> {
    if (!(await isStored(photo))) await Photos.Create(id!, photo);
  }

  /** For a user who has left the page, which would say it. */
  function tellUnsent(): void {
    const text = 'A photo was not uploaded. It waits on the page of the system.';
    const action = { label: 'Show', run: comeBack };
    tellPoint(point, { type: 'error', title: name ?? undefined, text, action }, () => !unsent.value.length);
  }
  async function upload(photo: Blob): Promise<void> {
    try {
      await Popups.busy(store(photo), 'Uploading System Image', () => {});
    } catch (failure) {
      log.error(failure);
      const isDoubtful = isUnanswered(failure) || wasDoubtful(photo);
      if (isDoubtful) waiting.counts[id!] ??= photos.value?.length;
      waiting.photos[id!] = [...withoutUnsent(photo), { photo, why: reasonOf(failure), isDoubtful }];
      if (isLeft()) tellUnsent();
      return;
    }
    waiting.photos[id!] = withoutUnsent(photo);
    count(1);
    alerts.push({ type: 'success', text: 'image added successfully' });
    const known = photos.value ?? [];
    await photos.read();
    const added = photos.value?.findIndex((url) => !known.includes(url)) ?? -1;
    if (added >= 0) currentSlideIdx.value = added;
    collapsed.value = false;
  }

  async function destroyCurrentSystemImage(): Promise<void> {
    const url = photos.value?.[+currentSlideIdx.value];
    if (!url || !(await Popups.confirm('Delete Photo?', 'It is deleted for everybody.', 'Delete', { danger: true })))
      return;
    await named('Error deleting system image', Popups.busy(Photos.DestroyImage(id!, url)));
    count(-1);
    alerts.push({ type: 'success', text: 'System image deleted successfully' });
    await photos.read();
  }

  async function showCameraActionSheet(): Promise<void> {
    const deletion: Choice<'delete'> = {
      label: 'Delete Current',
      icon: mdiDeleteOutline,
      danger: true,
      value: 'delete',
    };
    const choice = await Popups.choose('System Photos', [
      ...PHOTO_SOURCES,
      ...(photos.value?.length ? [deletion] : []),
    ]);
    if (choice === 'delete') return destroyCurrentSystemImage();
    const photo = choice && (await takePhoto(choice));
    if (photo) await upload(photo);
  }

  async function uploadAgain(): Promise<void> {
    for (const { photo } of unsent.value) await upload(photo);
  }
  async function discardUnsent(): Promise<void> {
    const words = 'What was not uploaded is then gone.';
    if (await Popups.confirm('Discard Photos?', words, 'Discard', { danger: true })) delete waiting.photos[id!];
  }

  return reactive({
    /** Undefined until they are read. */
    urls: computed(() => photos.value),
    currentSlideIdx,
    collapsed,
    unsent,
    showCameraActionSheet,
    uploadAgain,
    discardUnsent,
  });
}
