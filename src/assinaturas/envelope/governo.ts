/** A conta do cidadão, e os serviços públicos do governo que leem e fazem assinaturas. */
export const CONTA_DO_GOVERNO = 'gov.br'
export const ASSINADOR_DO_GOVERNO = 'https://assinador.iti.br'
export const VALIDADOR_DO_GOVERNO = 'validar.iti.gov.br'
