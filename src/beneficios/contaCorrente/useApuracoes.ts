/*
 * These hooks read calculation headers, lots and per-person statements, then pass them through the
 * checks of cadeia and lotes before giving them to a component. Reads are chained: ids or versions
 * found in one answer become the filter of the next. While a filter has nothing to ask for, the
 * read receives semColecao instead of being skipped, because React needs the same hooks to run on
 * every render. The checks sit mostly in useMemo, so they run again when the data they depend on
 * changes.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { useMemo } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { usePedidos } from '../pedidos/usePedidos'
import { competenciaAtras, conferirCadeia, pedidosDaCadeia } from './cadeia'
import { conferirLotes, extratosConferidos, idDaVersao } from './lotes'
import {
  APURACOES,
  type ApuracaoBeneficio,
  EXTRATOS,
  type ExtratoDaApuracao,
  LOTES_DAS_APURACOES,
  type LoteDaApuracao,
  type Retrato,
} from './tipos'

/**
 * Sorting makes the same set of ids give the same list, whatever order the records arrived in.
 */
const distintos = (textos: readonly string[]) => [...new Set(textos)].sort()

/** As dos últimos meses, com os pedidos que as conferem, e por que cada uma tem de ser refeita. */
export function useApuracoes(mes: Mes) {
  const lidas = useCollection<ApuracaoBeneficio>(APURACOES, onde('competencia', '>=', competenciaAtras(mes)))
  const cabecalhos = lidas.data
  // The orders to read depend on the headers, so with no headers the hook gets null rather than a
  // filter built from an empty list.
  const pedidos = usePedidos(cabecalhos.length ? [pedidosDaCadeia(cabecalhos)] : null)
  const estado = useMemo(() => conferirCadeia(cabecalhos, pedidos.data), [cabecalhos, pedidos.data])
  return { cabecalhos, pedidos: pedidos.data, estado, ...juntarLeituras(lidas, pedidos) }
}

export function useRetratos(cabecalhos: readonly ApuracaoBeneficio[]) {
  const versoes = distintos(cabecalhos.map(idDaVersao))
  const { data, carregando, erro } = useCollection<LoteDaApuracao>(
    versoes.length ? LOTES_DAS_APURACOES : semColecao,
    onde('versaoId', 'in', versoes),
  )
  const conferidas = useMemo(() => {
    const [retratos, invalidas] = [new Map<string, Retrato>(), new Map<string, string>()]
    // While the lots are loading or failed, nothing is checked and both maps stay empty. Otherwise
    // a calculation would be reported as invalid just because its lots had not arrived.
    for (const cabecalho of carregando || erro ? [] : cabecalhos) {
      const conferida = conferirLotes(cabecalho, data)
      if (conferida.apuracao) retratos.set(cabecalho.id, conferida.apuracao)
      else invalidas.set(cabecalho.id, conferida.motivo)
    }
    return { retratos, invalidas, incompletas: [...invalidas.keys()] }
  }, [cabecalhos, data, carregando, erro])
  return { ...conferidas, carregando, erro }
}

export function useExtratosDaPessoa(funcionarioId: string | null | undefined) {
  const extratos = useCollection<ExtratoDaApuracao>(
    funcionarioId ? EXTRATOS : semColecao,
    onde('funcionarioId', '==', funcionarioId ?? ''),
  )
  const ids = distintos(extratos.data.map(({ apuracaoId }) => apuracaoId))
  const cabecalhos = useCollection<ApuracaoBeneficio>(ids.length ? APURACOES : semColecao, onde(CAMPO_ID, 'in', ids))
  // First pass, without lots: it serves to learn which versions still need them. The memo below
  // repeats the check with those lots, and that second result is the one returned.
  const { emFalta } = extratosConferidos(extratos.data, cabecalhos.data)
  const lotes = useCollection<LoteDaApuracao>(
    emFalta.length ? LOTES_DAS_APURACOES : semColecao,
    onde('versaoId', 'in', distintos(emFalta)),
    onde('pessoasIds', 'array-contains', funcionarioId ?? ''),
  )
  const { data, descartados } = useMemo(
    () => extratosConferidos(extratos.data, cabecalhos.data, lotes.data),
    [extratos.data, cabecalhos.data, lotes.data],
  )
  return {
    data,
    descartados,
    ...juntarLeituras(extratos, cabecalhos, lotes),
  }
}
