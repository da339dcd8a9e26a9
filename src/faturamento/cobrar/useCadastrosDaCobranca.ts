/*
 * Gathers clients, companies, accounts and today's date for the collection screens into one
 * memoized object, with name lookups and the combined state of the three readings. The reading
 * hook is a parameter: by default the ordinary collection hook, while useEnvioAoCliente passes the
 * checked one.
 */
import { useMemo } from 'react'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'

export interface CadastrosDaCobranca {
  clientes: readonly Cliente[]
  empresas: readonly Empresa[]
  contas: readonly ContaFinanceira[]
  hoje: Dia
  /** Sem um deles, o papel sairia sem o Pix, e a baixa sem a conta. */
  erro?: string | null
}

/**
 * The argument is itself a hook, called three times per render, so a caller must pass the same one
 * on every render.
 */
export function useCadastrosDaCobranca(useColecao = useCollection) {
  const clientes = useColecao('clientes')
  const empresas = useColecao('empresas')
  const contas = useColecao('contas_financeiras')
  const dia = useHoje()
  const { carregando, erro, porAtualizar } = estadoDasLeituras(clientes, empresas, contas)
  return useMemo(() => {
    const clientePorId = mapaPorId(clientes.data)
    return {
      clientes: clientes.data,
      empresas: empresas.data,
      contas: contas.data,
      hoje: dia,
      carregando,
      erro,
      ...(porAtualizar && { porAtualizar }),
      clientePorId,
      // An id not found, or not loaded yet, shows a dash instead of failing.
      nomeDoCliente: (id: string) => clientePorId.get(id)?.nome ?? '—',
      nomeDaEmpresa: (id: string) => empresas.data.find(empresa => empresa.id === id)?.nome ?? 'outra empresa',
    }
  }, [clientes.data, empresas.data, contas.data, dia, carregando, erro, porAtualizar])
}
