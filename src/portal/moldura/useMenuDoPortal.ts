/*
 * Builds the menu from the 'resumo' part; until it arrives, menuDoPortal receives null.
 */
import { menuDoPortal, type ResumoDaMoldura, type TelaDoMenu } from './menu'
import { usePortalMeu } from './usePortalMeu'

export const useMenuDoPortal = (): TelaDoMenu[] => menuDoPortal(usePortalMeu('resumo').dados as ResumoDaMoldura | null)
