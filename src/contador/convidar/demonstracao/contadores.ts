import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'

/** A única empresa de exemplo que os contadores atendem. */
export const EMPRESA_DO_CONTADOR = VIGILANCIA

export const CONTADORA_DE_EXEMPLO = QUEM_ENTRA.contador
export const ASSISTENTE_DE_EXEMPLO = { uid: 'assistente-de-exemplo', nome: 'Caio Figueira' }
