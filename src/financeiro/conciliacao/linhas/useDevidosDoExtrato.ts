/*
 * Reads from the server what is due in the statement period, but only when both dates exist and
 * the signed-in user may read the whole of folhas_fechadas. Otherwise the result is an empty list
 * that is not loading.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Dia } from '@/data/calendario/dias'
import { useAmbiente } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useAuth } from '@/sessao/contexto'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { DevidoNoExtrato } from '../casar/devidoNaLinha'

const ler = noServidor<typeof import('./servidor/devidosDoExtrato.funcao')>('devidosDoExtrato')

/**
 * One shared array keeps the reference stable between renders, so memos that depend on devidos do
 * not rerun.
 */
const NADA: readonly DevidoNoExtrato[] = []

/** Uma vez por extrato, e só a quem pode ler a folha. */
export function useDevidosDoExtrato({ de, ate }: { de?: Dia | null; ate?: Dia | null }) {
  const { ator } = useAuth()
  const ambiente = useAmbiente()
  const periodo = de && ate && ator && leColecaoInteira('folhas_fechadas', ator) ? { de, ate } : null
  // The key holds the environment and the dates, so a change in either makes a different reading.
  const { atual } = useLeitura(periodo && JSON.stringify([ambiente, periodo]), () => ler(periodo!))
  return { devidos: atual?.valor ?? NADA, carregando: !!periodo && !atual, erro: atual?.erro ?? null }
}
