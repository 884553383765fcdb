/*
 * Keeps the notes that staff write on a control system. Access always follows from the system:
 * blank checks it for new notes and noteOf for existing ones, so both must run before anything is
 * stored or deleted. A note's creator comes from the login and never from the body, and answered
 * adds the creator's portrait on the way out.
 */
import type { Note } from '@/common/api/systems';
import { notFound } from '../core/errors';
import { atMost, check, required, applyFields } from '../core/records';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { notes, portraitOf } from '../world/systems/notes';

const service = routeGroup();
const PATH = '/api/v1/ControlSystemNotes';

/**
 * The portrait is looked up for every answer, so old notes show the current one.
 */
const answered = (call: Call, note: Note): Note => ({
  ...note,
  CreatorImageUUID: portraitOf(call.var.world, note.CreatorUserId),
});

service.get(`${PATH}/ControlSystems/:system`, (call) => {
  const { id } = call.var.caller.must('canViewSystemNotesImages').system(call.req.param('system'));
  const own = call.var.world.of(notes).filter((note) => note.ControlSystemId === id);
  return call.json(own.map((note) => answered(call, note)));
});

/**
 * Also the access check for new notes: it throws unless the caller may edit this system.
 */
function blank(call: Call, systemId: unknown): Note {
  const { login } = call.var.caller;
  return {
    Id: 0,
    ControlSystemId: call.var.caller.must('canEditSystems').system(systemId).id,
    Title: '',
    Body: '',
    CreatorUserId: login.id,
    CreatorFirstName: login.first_name,
    CreatorLastName: login.last_name,
    CreatorEmailAddress: login.email,
    CreatorImageUUID: null,
    CreatedAt: new Date(call.var.world.clock.now()).toISOString(),
  };
}
/**
 * Fields a client can't set. Without ControlSystemId here, a PUT could move a note to a system for
 * which the caller was never checked.
 */
const OURS: (keyof Note)[] = [
  'Id',
  'ControlSystemId',
  'CreatorUserId',
  'CreatorFirstName',
  'CreatorLastName',
  'CreatorEmailAddress',
  'CreatorImageUUID',
  'CreatedAt',
];
/**
 * The title may stay empty, but the body may not. Changes the note it is given.
 */
const written = (note: Note, sent: unknown): Note => {
  applyFields(note, sent, OURS);
  check(note, { Title: [atMost(255)], Body: [required, atMost(1024)] });
  return note;
};

// Nothing is stored here; the template goes out with Id 0.
service.get(`${PATH}/ControlSystems/:system/NewNoteTemplate`, (call) =>
  call.json(answered(call, blank(call, call.req.param('system')))),
);
service.post(PATH, async (call) => {
  const sent = await bodyOf<Note>(call);
  // The system id from the body is used only by blank, which checks it, as written ignores that
  // field.
  const { Id: _, ...note } = written(blank(call, sent.ControlSystemId), sent);
  return call.json(answered(call, call.var.world.of(notes).add(note)), 201);
});

function noteOf(call: Call): Note {
  const note = call.var.world.of(notes).get(call.req.param('id'));
  if (!note) throw notFound();
  call.var.caller.must('canEditSystems').system(note.ControlSystemId);
  return note;
}
service.put(`${PATH}/:id`, async (call) => {
  const note = noteOf(call);
  // The copy keeps the stored note intact if the check refuses the new text.
  return call.json(answered(call, call.var.world.of(notes).put(written({ ...note }, await bodyOf(call)))));
});
service.delete(`${PATH}/:id`, (call) => {
  call.var.world.of(notes).delete(noteOf(call).Id);
  return call.json({});
});

export default service;
