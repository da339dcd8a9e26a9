import { mascaraDeTelefone } from '@/data/texto/telefone'
import { celularNormalizado } from '../envelope/contatos'

/** O que não é um celular aparece como está guardado. */
export const celularParaLer = (celular: string | null): string =>
  mascaraDeTelefone(celularNormalizado(celular)) || (celular ?? '')
