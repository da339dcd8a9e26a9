import type { ParteDoPortal } from './quemPede'

/** Uma linha por parte do portal, com a função da pasta que a mostra. */
export const PARTES_DO_PORTAL = {} satisfies Partial<Record<string, ParteDoPortal<unknown>>>
