import type { Note } from '@/common/api/systems';
import { Table, type World } from '../../core/world';

const LONG = 'The spare key is with the night porter, who knows the way to the panel. '.repeat(15).slice(0, 1024);

export const notes = (world: World) =>
  new Table<Note, 'Id'>(
    101001,
    [
      ['Cellar', '<img src=x onerror=alert(1)> 5 < 6 & more', 41003, 'Tess', 'Lindgren', 'tech@example.com'] as const,
      ['Keys', LONG, 41001, 'Ada', 'Quinn', 'admin@example.com'] as const,
      ['Old wiring', 'Two zones share a cable behind the bar.', 41099, 'Ned', 'Ash', 'ned@example.com'] as const,
    ].map(([Title, Body, CreatorUserId, CreatorFirstName, CreatorLastName, CreatorEmailAddress], place) => ({
      Id: 101001 + place,
      ControlSystemId: 5001,
      Title,
      Body,
      CreatorUserId,
      CreatorFirstName,
      CreatorLastName,
      CreatorEmailAddress,
      CreatorImageUUID: null,
      CreatedAt: world.daysAgo(30 - place * 10),
    })),
    'Id',
  );
