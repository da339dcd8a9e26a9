import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { mensagemDeErro } from '@/sessao/erros/frases'

export function useFaturasDaCobranca(ids: readonly string[]) {
  const { data, loading, error } = useCollection(
    ids.length ? 'faturas' : semColecao,
    onde(CAMPO_ID, 'in', ids.toSorted()),
  )
  return {
    faturas: useMemo(() => mapaPorId(data), [data]),
    carregando: ids.length > 0 && loading,
    erro: error && mensagemDeErro(error, 'ler as faturas da cobrança'),
  }
}
