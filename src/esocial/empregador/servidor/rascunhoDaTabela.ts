import { hoje } from '@/data/calendario/fuso'
import type { Rascunho } from '../../eventos/servidor/tipoDeEvento'
import type { ReferenciaDoEvento } from '../../tipos'
import type { EntradaDeTabela } from '../tabela'

/** Outro início de validade é outra linha no governo, e por isso outra corrente: a anterior continua valendo até a véspera. */
export const rascunhoDaTabela = <Entrada extends EntradaDeTabela>(
  entrada: Entrada,
  rotulo: string,
  referencia: ReferenciaDoEvento = { tipo: 'empresa' },
): Rascunho<Entrada> => ({
  fato: [referencia.codLotacao ?? 'empresa', entrada.iniValid].join('_'),
  entrada,
  referencia,
  rotulo,
  competencia: hoje().slice(0, 7),
})
