import { listSetting, secretSetting, setting, settingsSet } from './environment';

/** Unit tests have no page of their own. */
const origin = import.meta.env.MODE === 'test' ? 'http://cloud.test' : globalThis.location?.origin;

/**
 * A local build gets the address in the stand-in cloud. Any other build needs the address as a setting, and fails
 * without it.
 */
const needed = (name: string, local: string): string =>
  settingsSet === 'local' ? local : import.meta.env[`VITE_${name}`] || undefined;

/** The address of a service. In the stand-in cloud, its path has the name of the setting. */
const address = (name: string, path = '') => needed(name, `${origin}/cloud/${name}${path}`);

const ENVIRONMENTS = { local: 'local', production: 'prod', verification: 'verification', development: 'dev1' };

/** The settings of this build. */
export const PROPS = {
  environment: setting('environment', ENVIRONMENTS[settingsSet]),
  appMobileVersion: setting('appMobileVersion', import.meta.env.FIELDKIT_VERSION),
  appMobileDate: setting('appMobileDate', '2020-12-16T16:13:51-0600'),
  appMobileCommitId: setting('appMobileCommitId', '0'.repeat(40)),
  appVersion: setting('appVersion', '2.54.6'),
  appDate: setting('appDate', '6/25/2015'),
  /** 1: missing parts of panel definitions are written to the log. */
  debug: 1,

  // Milliseconds, except for `pollMaxTimes`.
  pollMaxTimes: 300,
  pollWaitTime: 1000,
  updateWatcherInterval: 5000,
  multiPanelWatcherInterval: 5000,
  initialConnectionWatcherInterval: 1000,
  importWatcherInterval: 1000,
  mapDataExpTimeout: 14_400_000,

  alertSuccess: 'success',
  alertInfo: 'info',
  alertError: 'error',
  alertCritical: 'critical',
  alertSuccessTimeout: 4000,
  alertErrorTimeout: 60_000,

  /** A cellular signal below this many dBm is weak. */
  signalThresholdVerizon: -84,
  signalThresholdATT: -84,

  // Services: no slash at the end, the paths begin with one.
  apiUrl: address('apiUrl'),
  simsUrl: address('simsUrl'),
  jobsApiUrl: address('jobsApiUrl'),
  jobStatusUrl: address('jobStatusUrl'),
  reportsApiUrl: address('reportsApiUrl'),
  companyStoreApiUrl: address('companyStoreApiUrl'),
  paymentServiceApiUrl: address('paymentServiceApiUrl'),
  /** The site itself, as the phone opens it. */
  tradewellUrl: needed('tradewellUrl', `${origin}${import.meta.env.DEV ? '/src' : ''}/site`),
  dealerApiUrl: address('dealerApiUrl'),
  imageApiUrl: address('imageApiUrl'),
  integrationUrl: address('integrationUrl'),
  hearthviewUrl: address('hearthviewUrl'),
  thirdPartyVideo: address('thirdPartyVideo'),
  hlsUrl: address('hlsUrl'),
  coverageMapApiUrl: address('coverageMapApiUrl'),
  billingUrl: address('billingUrl'),
  paymentsUrl: address('paymentsUrl'),
  dealerInvUrl: address('dealerInvUrl'),
  pulseApiUrl: address('pulseApiUrl'),
  analyticsUrl: address('analyticsUrl'),

  /** The online manual. */
  helpManualUrl: address('helpManualUrl', '/manual'),
  /** A page about the end of a cellular network and the communicators that it affects. */
  networkSunsetUrl: address('networkSunsetUrl', '/network-sunset'),
  /** The maker's pages with marketing material and courses for dealers. */
  promoDepotUrl: address('promoDepotUrl', '/'),
  universityUrl: address('universityUrl', '/'),

  /** The folder with the panels' guides. Ends with a slash, as file names are added to it. */
  documentsUri: address('documentsUri', '/'),
  /** The page that lists them all. */
  allGuidesUrl: address('allGuidesUrl', '/guides'),

  // Outside services: whole addresses.
  /** The pictures that maps are made of. */
  mapTilesUrl: address('mapTilesUrl', '/{z}/{x}/{y}.png'),
  /** The weather layer of maps. The address contains the service's key, or belongs to a server that adds the key. */
  weatherTilesUrl: address('weatherTilesUrl', '/layers'),
  orbiPayHostedForms: address('orbiPayHostedForms', '/forms.js'),
  ipResolverUrl: address('ipResolverUrl', '/json'),

  authAccessTypeKey: secretSetting('authAccessTypeKey', '00000000-0000-4000-8000-000000000000'),
  simsLogin: secretSetting('simsLogin', 'demo'),
  simsPassword: secretSetting('simsPassword', 'demo-password'),
  orbiPayClientId: secretSetting('orbiPayClientId', '0000000000'),
  ipapiKey: secretSetting('ipapiKey', 'demo-key'),
  googleAnalyticsId: secretSetting('googleAnalyticsId', 'demo-site'),
  mobileGoogleAnalyticsId: secretSetting('mobileGoogleAnalyticsId', 'demo-phone'),

  /** These dealers may choose the NetvaneQ communicator and Z-Wave sensor types. */
  FORERUN_DEALERS: [741, 241, 1239, 1118, 1321, 388] as readonly number[],
  /** Where dealers ask about SIMs. */
  wirelessSupportPhone: setting('wirelessSupportPhone', '800-555-0140'),
  fieldkitEmailRecipients: listSetting('fieldkitEmailRecipients', 'support@example.org'),
} as const;
