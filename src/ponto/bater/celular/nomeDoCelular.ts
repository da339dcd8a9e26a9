/**
 * Device name stored on punches that come from no clock.
 */
export const NOME_DO_CELULAR = 'Celular (App de Campo — facial)'
