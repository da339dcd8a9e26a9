import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { useMemo } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { PedidoBeneficio } from '../pedidos/tipos'
import { competenciaAtras, conferirCadeia } from './cadeia'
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

const distintos = (textos: readonly string[]) => [...new Set(textos)].sort()

/** `pedidos` tem de trazer todos os de `desde` em diante: o que faltar passa por pedido que deixou de pagar. */
export function useApuracoes(mes: Mes, pedidos: readonly PedidoBeneficio[]) {
  const desde = competenciaAtras(mes)
  const {
    data: cabecalhos,
    loading,
    error,
  } = useCollection<ApuracaoBeneficio>(APURACOES, onde('competencia', '>=', desde))
  const estado = useMemo(() => conferirCadeia(cabecalhos, pedidos), [cabecalhos, pedidos])
  return { cabecalhos, estado, loading, error, desde }
}

export function useRetratos(cabecalhos: readonly ApuracaoBeneficio[]) {
  const versoes = distintos(cabecalhos.map(idDaVersao))
  const { data, loading, error } = useCollection<LoteDaApuracao>(
    versoes.length ? LOTES_DAS_APURACOES : semColecao,
    onde('versaoId', 'in', versoes),
  )
  const conferidas = useMemo(() => {
    const [retratos, invalidas] = [new Map<string, Retrato>(), new Map<string, string>()]
    for (const cabecalho of loading || error ? [] : cabecalhos) {
      const conferida = conferirLotes(cabecalho, data)
      if (conferida.apuracao) retratos.set(cabecalho.id, conferida.apuracao)
      else invalidas.set(cabecalho.id, conferida.motivo)
    }
    return { retratos, invalidas, incompletas: [...invalidas.keys()] }
  }, [cabecalhos, data, loading, error])
  return { ...conferidas, loading, error }
}

export function useExtratosDaPessoa(funcionarioId: string | null | undefined) {
  const extratos = useCollection<ExtratoDaApuracao>(
    funcionarioId ? EXTRATOS : semColecao,
    onde('funcionarioId', '==', funcionarioId ?? ''),
  )
  const ids = distintos(extratos.data.map(({ apuracaoId }) => apuracaoId))
  const cabecalhos = useCollection<ApuracaoBeneficio>(ids.length ? APURACOES : semColecao, onde(CAMPO_ID, 'in', ids))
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
    loading: extratos.loading || cabecalhos.loading || lotes.loading,
    error: extratos.error ?? cabecalhos.error ?? lotes.error,
  }
}
