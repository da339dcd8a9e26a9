/*
 * Works out, for each operator code, how one company uses it, from the employee records, the
 * benefit orders and the transport fares. The result stays null until both collections can be read
 * in full.
 */
import { useMemo } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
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
  const fichas = useCollection('funcionarios')
  const pedidos = useCollection('beneficios_pedidos')
  // Either collection still loading, failing or denied holds back the whole map, because usage
  // computed from half the data would look like a real answer.
  const lidos = [fichas, pedidos].every(({ carregando, erro, semAcesso }) => !carregando && !erro && !semAcesso)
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
