/** O programa de folha de que vêm as exportações de rubricas e de contracheques. */
export const PROGRAMA_DE_FORA = 'Alterdata'
