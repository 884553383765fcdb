/*
 * Keeps a person's settings for one application at one dealer and gives them back as they were
 * sent. Both routes build the key with keyOf, which also refuses the settings of other people. The
 * stored object is not interpreted here.
 */
import { notFound, refuse } from '../core/errors';
import { bodyOf, type Call, routeGroup } from '../access/service';

const service = routeGroup();

/** The settings that people make for themselves, by dealer, application and person. */
const userSettings = () =>
  new Map<string, object>([
    [
      '741 Tradewell 31001',
      {
        showMap: false,
        mapFilters: {},
        searchFilter: '',
        allOthers: false,
        lightStyle: true,
        numOfRecords: true,
        pagination: { itemsPerPage: '25', currentPage: 1 },
        tableColumns: {
          no_addrs_data: false,
          acct_num: true,
          cust_name: true,
          sys_name: true,
          sys_type: true,
          sys_ver: true,
          sof_date: false,
          con_type: true,
          carrier: true,
          app: false,
          net_add: false,
          last_con: false,
          arm_type: false,
          ser_num: false,
          cell_num: false,
          cust_acc: false,
        },
        hasUserSettings: true,
      },
    ],
  ]);

function keyOf(call: Call): string {
  const { dealer, app, person } = call.req.param() as Record<string, string>;
  const { id } = call.var.caller.dealer(dealer);
  if (Number(person) !== call.var.caller.login.person_id) throw refuse(403, 'These are the settings of somebody else.');
  // Person 31001 at dealer 741 gets the key "741 Tradewell 31001", the form that the initial entry
  // above uses.
  return `${id} ${app} ${person}`;
}

service.get('/api/v1/Dealer/:dealer/:app/SettingsJson/:person', (call) => {
  const stored = call.var.world.of(userSettings).get(keyOf(call));
  if (!stored) throw notFound();
  return call.json(stored);
});
service.patch('/api/v1/Dealer/:dealer/:app/PersonAppSettings/:person', async (call) => {
  // The body replaces the whole entry and is not merged into it, so a client must send every
  // setting that it wants to keep. keyOf runs first and refuses a wrong person before the body is
  // read.
  call.var.world.of(userSettings).set(keyOf(call), await bodyOf(call));
  return call.json({});
});

export default service;
