import { useMemo } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { useEventosConfig } from '@/eventos/noite/useEventosConfig'
import { type CobrancaDosEventos, recebimentoDosEventos } from './pixDaFatura'

const SEM_COBRANCA: CobrancaDosEventos = {}

/** Por que chave cada empresa recebe das casas, e o que a fatura diz de como pagar. */
export function useCobrancaDosEventos() {
  const { data: empresas } = useCollection('empresas')
  const { data: contas } = useCollection('contas_financeiras')
  const { data, loading } = useDoc('config', 'faturamento')
  // O formulário parte do que está guardado: aberto antes, salvaria em branco por cima.
  const { cfg, pronto } = useEventosConfig()
  const cobranca = (data as CobrancaDosEventos | null) ?? SEM_COBRANCA
  return useMemo(
    () => ({
      empresas,
      cobranca,
      cfg,
      carregando: loading || !pronto,
      recebimentoDa: (empresa: Empresa | null, outra = cobranca) => recebimentoDosEventos(empresa, contas, outra),
    }),
    [empresas, contas, cobranca, cfg, loading, pronto],
  )
}

export type CobrancaNaTela = ReturnType<typeof useCobrancaDosEventos>
