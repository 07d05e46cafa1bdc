/**
 * Everything that a build fixes, in one typed place. Each value is read from a
 * `VITE_…` variable of the build's environment (see README) or has a default.
 */
const env = import.meta.env;

/** Environment name of the build, lower-cased; "dev" talks to the development server. */
const environment = (env.VITE_ENVIRONMENT ?? '').toLowerCase();

export const settings = {
  /** Origin of the production server, e.g. "https://orders.example.com"; empty = where the app itself is served from. */
  productionOrigin: env.VITE_PRODUCTION_ORIGIN ?? '',
  /** Origin used instead when the environment is "dev". */
  developmentOrigin: env.VITE_DEVELOPMENT_ORIGIN ?? '',
  /** Where the templates of spreadsheets lie, under "/templates/". */
  templateHost: env.VITE_TEMPLATE_HOST ?? '',
  /** Where WeChat keeps the avatars of its users. */
  wechatAvatarHost: env.VITE_WECHAT_AVATAR_HOST ?? 'qlogo.cn',
  /** Secret that signs the few signed calls; the server must hold the same. */
  signingSecret: env.VITE_SIGNING_SECRET ?? '',
  /** Address of the picture by whose code staff follow the official account, which tells them of reports. */
  notifyCodePicture: env.VITE_NOTIFY_CODE_PICTURE ?? '',
  /** What new customers and reset accounts start with, unless another one is typed. */
  defaultUserPassword: env.VITE_DEFAULT_USER_PASSWORD ?? '907284',
  /** Public registration number of the app, shown at the foot of some pages. */
  registrationNumber: env.VITE_REGISTRATION_NUMBER ?? '',
  /** The operator as the legal texts name it. */
  operator: {
    name: env.VITE_OPERATOR_NAME ?? '',
    address: env.VITE_OPERATOR_ADDRESS ?? '',
    serviceEmail: env.VITE_OPERATOR_SERVICE_EMAIL ?? '',
    privacyEmail: env.VITE_OPERATOR_PRIVACY_EMAIL ?? '',
    personResponsible: env.VITE_OPERATOR_PERSON ?? '',
  },
} as const;

/** Root of all server calls. */
export const apiBaseUrl =
  (environment === 'dev' ? settings.developmentOrigin : settings.productionOrigin) + '/jeecg-boot';
