import { useMemo } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { type CobrancaDosEventos, recebimentoDosEventos } from './pixDaFatura'

const SEM_COBRANCA: CobrancaDosEventos = {}

/** Por que chave cada empresa recebe das casas, e o que a fatura diz de como pagar. */
export function useCobrancaDosEventos() {
  const { data: empresas } = useCollection('empresas')
  const { data: contas } = useCollection('contas_financeiras')
  const { data, loading } = useDoc('config', 'faturamento')
  const cobranca = (data as CobrancaDosEventos | null) ?? SEM_COBRANCA
  return useMemo(
    () => ({
      empresas,
      cobranca,
      carregando: loading,
      recebimentoDa: (empresa: Empresa | null, outra = cobranca) => recebimentoDosEventos(empresa, contas, outra),
    }),
    [empresas, contas, cobranca, loading],
  )
}

export type CobrancaNaTela = ReturnType<typeof useCobrancaDosEventos>
