/*
 * Serves a short manual as a single HTML page, put together from fixed chapters on each request.
 */
import { routeGroup } from '../access/service';

const service = routeGroup();

/**
 * Each key becomes a heading and its value the paragraph below, in the order written here.
 */
const CHAPTERS = {
  'Find a customer': 'Open Customer Search, type part of a name, a system or an account number, and choose a line.',
  'Open a system':
    'A customer’s page lists the systems. A system opens with its state and all that can be done with it.',
  'Change the programming':
    'Choose Zones, Devices or Outputs, change an item and press Save. The panel has it when the job ends.',
  'No signal': 'What was typed stays on the phone. Try again when the network is back.',
};

/** A simple page in place of the online manual. */
service.get('/manual', (call) => {
  // Nothing is escaped here, so a chapter that needs < or & must hold it as an HTML entity.
  const text = Object.entries(CHAPTERS).map(([title, line]) => `<h2>${title}</h2><p>${line}</p>`);
  return call.html(
    `<!doctype html><html lang="en"><meta name="viewport" content="width=device-width"><title>Fieldkit Manual</title><style>body{font:17px/1.5 system-ui;max-width:40em;margin:auto;padding:16px}</style><h1>Fieldkit Manual</h1>${text.join('')}</html>`,
  );
});

export default service;
