/*
 * Reads the invoices due from a given month on and those with an open status as two queries,
 * merges them by id, and turns to the whole collection when asked or when either query fails. Once
 * the window has loaded, it also counts the invoices that lie beyond it.
 */
import { contarConsulta, onde } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import type { Fatura } from '../tipos'
import { diaDaJanela, statusEmAberto } from './janelaDasFaturas'

/** Quantas faturas a pessoa alcança além das carregadas; nulo se a contagem falhou. Sem `carregadas`, não conta. */
function useFaturasDeFora(carregadas: number | null): number | null | undefined {
  const { ator } = useAuth()
  const [fora, setFora] = useState<number | null>()
  useEffect(() => {
    if (!ator || carregadas === null) return
    // Turned off by the cleanup, so a count that answers late, after the actor or the loaded
    // number changed, can't overwrite a newer one.
    let vale = true
    contarConsulta(consultaDaPessoa(ator, 'faturas')).then(
      total => vale && setFora(Math.max(0, total - carregadas)),
      erro => {
        if (!vale) return
        console.warn('[faturamento] não consegui contar as faturas', erro)
        setFora(null)
      },
    )
    return () => {
      vale = false
    }
  }, [ator, carregadas])
  // The state keeps its last count, so without a loaded number it is hidden here rather than
  // cleared.
  return carregadas === null ? undefined : fora
}

/** As que vencem desde o mês dado e todas as em aberto; se uma dessas leituras falha, o histórico inteiro. */
export function useFaturasDaJanela(mes: Mes, pediuInteira = false) {
  // Hooks can't be skipped, so a query that isn't wanted gets semColecao in place of the
  // collection name.
  const daJanela = pediuInteira ? semColecao : 'faturas'
  const recentes = useCollection<Fatura>(daJanela, onde('dataVencimento', '>=', diaDaJanela(mes)))
  const abertas = useCollection<Fatura>(daJanela, onde('status', 'in', [...statusEmAberto]))
  const queda = recentes.erro ?? abertas.erro
  // daJanela follows pediuInteira and not this flag, so falling back leaves the two window queries
  // in place.
  const inteira = pediuInteira || !!queda
  const todas = useCollection(inteira ? 'faturas' : semColecao)
  // An open invoice due inside the window comes back from both queries; the Map keeps one per id,
  // with the copy from abertas winning.
  const juntas = useMemo(
    () => [...new Map([...recentes.data, ...abertas.data].map(uma => [uma.id, uma])).values()],
    [recentes.data, abertas.data],
  )
  const carregando = inteira ? todas.carregando : recentes.carregando || abertas.carregando
  const fora = useFaturasDeFora(inteira || carregando ? null : juntas.length)
  return {
    faturas: inteira ? todas.data : juntas,
    carregando,
    inteira,
    fora,
    erro: todas.erro,
    motivoDaQueda: queda ? queda.message || 'a consulta da janela falhou' : null,
  }
}
