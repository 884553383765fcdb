import { holdPage } from '@/common/lib/hold-page';
import { guardUnsaved } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { maySignOut } from './may-sign-out';

test.each<[string, { isTyped?: boolean; isSent?: boolean; arrives?: boolean; answer?: boolean }, string[], boolean]>([
  ['nothing is left to do', {}, [], true],
  ['there is text', { isTyped: true }, ['Discard Changes?'], true],
  ['something is being sent, and they leave', { isSent: true, answer: true }, ['Leave Now?'], true],
  ['something is being sent, and they stay', { isSent: true, answer: false }, ['Leave Now?'], false],
  ['everything arrives while they are asked', { isSent: true, arrives: true }, ['Leave Now?'], true],
  ['they stay as everything arrives', { isSent: true, arrives: true, answer: false }, ['Leave Now?'], false],
  ['the question closes before that', { isSent: true }, ['Leave Now?'], false],
  ['both', { isTyped: true, isSent: true, answer: true }, ['Discard Changes?', 'Leave Now?'], true],
])(
  'who signs out hears what would be lost: %s',
  async (_, { isTyped = false, isSent = false, arrives = false, answer }, asked, isOut) => {
    const titles: string[] = [];
    const screen = effectScope();
    screen.run(() => guardUnsaved({ isUnsaved: () => isTyped, keep: { name: () => 'form', take: () => [] } }));
    let arrive = () => {};
    const sending = isSent && holdPage(() => new Promise<void>((done) => (arrive = done)));
    vi.spyOn(Popups, 'confirm').mockImplementation(async (title, _text, _ok, how) => {
      titles.push(title);
      if (title === 'Discard Changes?') return true;
      if (arrives) arrive();
      if (arrives) await how?.until;
      if (answer === undefined) how?.withdrawn?.();
      return answer ?? false;
    });
    expect([await maySignOut(), titles]).toEqual([isOut, asked]);
    arrive();
    await sending;
    screen.stop();
  },
);
