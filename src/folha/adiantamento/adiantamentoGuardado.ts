/*
 * Defines the key and the storage layout of a closed advance, whose `linhas` live in a collection
 * apart from the header.
 */
import type { Cabecalho, ComLinhas } from '@nuvem/comum/linhas'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { procuraDaLinha } from '../folhaFechada'
import type { AdiantamentoFechado } from './tipos'

/**
 * The same month and company give the same id, whatever the payment date: '2026-03' and 'norte'
 * make '2026-03__norte'.
 */
export const idDoAdiantamento = ({ competencia, empresaId }: { competencia: Mes; empresaId: string }): string =>
  `${competencia}__${empresaId}`

export const textoDaFolhaJaFechada = (competencia: Mes): string =>
  `A folha de ${mesBr(competencia)} desta empresa já está fechada, com o adiantamento que valia. Para mudá-lo, reabra a folha.`

export const ADIANTAMENTO_COM_LINHAS: ComLinhas<AdiantamentoFechado, 'linhas'> = {
  colecao: 'adiantamentos_fechados',
  linhas: 'adiantamentos_fechados_linhas',
  campo: 'linhas',
  procura: procuraDaLinha,
}

export type CabecalhoDoAdiantamento = Omit<AdiantamentoFechado, 'linhas'> & Cabecalho & { id: string }
