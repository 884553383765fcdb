/*
 * Looks up panel definitions by hardware model, either for an exact firmware version or for the
 * highest one, and lists the options to choose from.
 */
import { notFound, refuse } from '../core/errors';
import { routeGroup } from '../access/service';
import { definitionOf, definitionOptions, highestDefinitionOf } from '../panels/definitions';

const service = routeGroup();
const PATH = '/api/v1/PanelDefs';

service.get(`${PATH}/Options`, (call) => call.json(definitionOptions()));
service.get(`${PATH}/HighestVersion`, (call) => {
  // Only the exact text "true" selects international; anything else, or nothing, means false.
  const { hardware_model = '', international } = call.req.query();
  const definition = highestDefinitionOf(hardware_model, international === 'true');
  if (!definition) throw notFound();
  return call.json(definition);
});
service.get(PATH, (call) => {
  const { hardware_model, firmware_version } = call.req.query();
  // An incomplete question gets a 400, an unknown combination a 404.
  if (!hardware_model || !firmware_version) throw refuse(400, 'A model and a version are needed.');
  const definition = definitionOf(hardware_model, firmware_version);
  if (!definition) throw notFound();
  return call.json(definition);
});

export default service;
