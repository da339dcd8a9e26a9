/*
 * Reads the invoices of a grouped charge and hands them over as a map by id, with loading and
 * error state.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { mensagemDeErro } from '@/sessao/erros/frases'

export function useFaturasDaCobranca(ids: readonly string[]) {
  // Sorting makes the query the same whatever order the ids come in. With no ids nothing is read,
  // hence the guard on `carregando` below.
  const { data, carregando, erro } = useCollection(
    ids.length ? 'faturas' : semColecao,
    onde(CAMPO_ID, 'in', ids.toSorted()),
  )
  return {
    faturas: useMemo(() => mapaPorId(data), [data]),
    carregando: ids.length > 0 && carregando,
    erro: erro && mensagemDeErro(erro, 'ler as faturas da cobrança'),
  }
}
