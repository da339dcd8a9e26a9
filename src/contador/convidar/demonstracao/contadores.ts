import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'

/** A única empresa de exemplo que os contadores atendem. */
export const EMPRESA_DO_CONTADOR = VIGILANCIA

export const CONTADORA_DE_EXEMPLO = { uid: 'contadora-de-exemplo', nome: 'Beatriz Sampaio' }
export const ASSISTENTE_DE_EXEMPLO = { uid: 'assistente-de-exemplo', nome: 'Caio Figueira' }
