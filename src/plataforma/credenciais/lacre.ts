import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import type { ResumoDaSituacao } from '../situacao/linhaDaSituacao'

export interface SituacaoDoLacre {
  guardado: boolean
  /** Negativo quando já venceu. */
  diasParaVencer?: number
  validade?: Dia
  titular?: string
  cnpjFormatado?: string
}

/** O que o servidor leu de um certificado que não é da operadora, à espera de quem o confirme. */
export interface ConfirmacaoDoLacre {
  texto: string
  lido: Pick<SituacaoDoLacre, 'titular' | 'cnpjFormatado' | 'validade'>
}

/** Um A1 com a cadeia inteira fica em torno de 10 kB. */
export const MAIOR_CERTIFICADO = 100_000
const AVISAR_ANTES_DIAS = 30

export function linhaDoLacre({ guardado, diasParaVencer, validade }: SituacaoDoLacre): ResumoDaSituacao {
  if (!guardado) return { estado: 'falta', texto: 'Sem certificado — documentos saem sem o selo ICP-Brasil' }
  if (diasParaVencer !== undefined && diasParaVencer < 0)
    return { estado: 'erro', texto: 'Certificado vencido — envie o novo' }
  if (diasParaVencer !== undefined && diasParaVencer <= AVISAR_ANTES_DIAS)
    return { estado: 'atencao', texto: `Vence em ${pluralizar(diasParaVencer, 'dia', 'dias')}` }
  return { estado: 'pronto', texto: validade ? `Válido até ${diaBr(validade)}` : 'Certificado guardado' }
}
