import { useMemo } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { useEventosConfig } from '../noite/useEventosConfig'
import { type FaturamentoEventosConfig, recebimentoDosEventos } from './pixDaFatura'

const SEM_COBRANCA: FaturamentoEventosConfig = {}

/** Por que chave cada empresa recebe das casas, e o que a fatura diz de como pagar. */
export function useCobrancaDosEventos() {
  const { data: empresas, ...dasEmpresas } = useCollection('empresas')
  const { data: contas, ...dasContas } = useCollection('contas_financeiras')
  const { data, carregando, erro: falha } = useDoc('config', 'faturamento')
  const { cfg, pronto, erro } = useEventosConfig()
  const cobranca = (data as FaturamentoEventosConfig | null) ?? SEM_COBRANCA
  const recebimento = useMemo(
    () => ({
      empresas,
      contas,
      cobranca,
      cfg,
      recebimentoDa: (empresa: Empresa | null, outra = cobranca) => recebimentoDosEventos(empresa, contas, outra),
    }),
    [empresas, contas, cobranca, cfg],
  )
  return {
    ...recebimento,
    /** Antes dela, a fatura sairia com outra chave Pix, e o formulário salvaria em branco por cima do que há. */
    leitura: estadoDasLeituras(
      dasEmpresas,
      // Quem não vê as contas cobra pela chave da ficha.
      seTiverAcesso(dasContas),
      { carregando: carregando || !pronto, erro: falha ?? erro },
    ),
  }
}

export type CobrancaNaTela = ReturnType<typeof useCobrancaDosEventos>
