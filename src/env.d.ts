/// <reference types="vite/client" />

interface ImportMetaEnv {
  readonly VITE_ENVIRONMENT?: string;
  readonly VITE_PRODUCTION_ORIGIN?: string;
  readonly VITE_DEVELOPMENT_ORIGIN?: string;
  readonly VITE_TEMPLATE_HOST?: string;
  readonly VITE_WECHAT_AVATAR_HOST?: string;
  readonly VITE_SIGNING_SECRET?: string;
  readonly VITE_NOTIFY_CODE_PICTURE?: string;
  readonly VITE_DEFAULT_USER_PASSWORD?: string;
  readonly VITE_REGISTRATION_NUMBER?: string;
  readonly VITE_OPERATOR_NAME?: string;
  readonly VITE_OPERATOR_ADDRESS?: string;
  readonly VITE_OPERATOR_SERVICE_EMAIL?: string;
  readonly VITE_OPERATOR_PRIVACY_EMAIL?: string;
  readonly VITE_OPERATOR_PERSON?: string;
}

/** The place in the source where it stands, as a text for log lines. */
declare const __here__: string;

/** Newer than the oldest supported browsers: ask whether it is there. */
interface HTMLInputElement {
  showPicker?: () => void;
}
