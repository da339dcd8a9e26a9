import type { Dia } from '@/data/calendario/dias'
import { MUNICIPIO_DO_RIO } from '../cartoes'

/** A página só diz a chave: o endereço do arquivo é um ajuste do servidor. */
export const FONTES_DAS_TARIFAS = {
  rio: {
    nome: 'Prefeitura do Rio',
    lugar: MUNICIPIO_DO_RIO,
    ajuste: 'TARIFAS_RIO_ENDERECO',
    pagina: 'https://transportes.prefeitura.rio/',
  },
}

export type FonteDasTarifas = keyof typeof FONTES_DAS_TARIFAS

export const FONTE_PADRAO: FonteDasTarifas = 'rio'

export interface FeedDeTarifas {
  fareAttributes: string
  /** Quantas linhas usam cada tarifa. */
  usos: Record<string, number>
  dataFeed: Dia | null
  validoDe: Dia | null
  validoAte: Dia | null
  pagina: string
  ensaio?: boolean
}
