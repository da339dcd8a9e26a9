import { useMemo } from 'react'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'
import type { TarifaVt } from '../../tipos'
import { registrosDe } from '../../transporte/valeTransporte'
import { type UsoDaOperadora, usoDaOperadora } from '../estadoDaOperadora'
import { CODIGOS_DAS_OPERADORAS } from '../operadoras'
import type { CodigoDaOperadora } from '../tipos'

/** Nulo enquanto não se sabe, e para quem não lê as fichas. */
export function useUsoDasOperadoras(
  empresaId: string,
  tarifas: readonly TarifaVt[] | undefined,
): ReadonlyMap<CodigoDaOperadora, UsoDaOperadora> | null {
  const fichas = useCollection<Funcionario>('funcionarios')
  const pedidos = useCollection<CabecalhoDoPedido>('beneficios_pedidos')
  const lidos = [fichas, pedidos].every(({ loading, error, semAcesso }) => !loading && !error && !semAcesso)
  return useMemo(() => {
    if (!lidos) return null
    const quemUsa = {
      pessoas: fichas.data,
      pedidos: pedidos.data,
      empresaId,
      tabela: registrosDe(tarifas),
      hoje: hoje(),
    }
    return new Map(CODIGOS_DAS_OPERADORAS.map(layout => [layout, usoDaOperadora(layout, quemUsa)]))
  }, [lidos, fichas.data, pedidos.data, empresaId, tarifas])
}
