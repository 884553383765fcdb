import { listSetting, secretSetting, setting, settingsSet } from './environment';

/** Unit tests have no page of their own. */
const origin = import.meta.env.MODE === 'test' ? 'http://cloud.test' : globalThis.location?.origin;

/** An address of the stand-in cloud, else the one that the deployment gives: without any a build stops. */
const needed = (name: string, local: string): string =>
  settingsSet === 'local' ? local : import.meta.env[`VITE_${name}`] || undefined;

/** Where a service is. In the stand-in cloud it has a path named like its setting. */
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
  /** 1: the panel definitions say in the log what they miss. */
  debug: 1,

  // Milliseconds, apart from the count of polls.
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
  /** What the end of a cellular network means for its communicators. */
  networkSunsetUrl: address('networkSunsetUrl', '/network-sunset'),
  /** What the maker offers dealers for their marketing, and to learn. */
  promoDepotUrl: address('promoDepotUrl', '/'),
  universityUrl: address('universityUrl', '/'),

  /** Where the panels' guides are: a slash at the end, a file name follows. */
  documentsUri: address('documentsUri', '/'),
  /** The page that lists them all. */
  allGuidesUrl: address('allGuidesUrl', '/guides'),

  // Outside services: whole addresses.
  /** The pictures that maps are made of. */
  mapTilesUrl: address('mapTilesUrl', '/{z}/{x}/{y}.png'),
  /** Weather as a layer of maps: the address with what opens it, or that of a server which adds it. */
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
