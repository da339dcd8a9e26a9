/*
 * Read hooks for the company currently selected in useArea. The published values, the published
 * baseline and the open batches come from database queries through useDadosDaEmpresa, while the
 * options come from a server function through useLeitura.
 */
import { limitar, onde } from '@nuvem/cliente/banco'
import { VALORES, type ValorDoContador } from '@/data/contador/valorDoContador'
import { useLeitura } from '@/data/leituras/useLeitura'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useArea } from '../entrar/area'
import { useDadosDaEmpresa } from '../pecas/leituras'
import { LOTES, type LoteDoContador } from '../valores/tipos'
import { opcoesDaEmpresa } from './chamadas'
import type { OpcoesDaEmpresa } from './opcoes'

const PUBLICADO = onde('situacao', '==', 'publicado')

export function useValoresPublicados() {
  const { orgId, empresaId } = useArea()
  return useDadosDaEmpresa<ValorDoContador>(VALORES, orgId, empresaId, PUBLICADO)
}

export function useLinhaDeBasePublicada() {
  const { orgId, empresaId } = useArea()
  // Both filters apply together, and one row is enough to tell whether the company has a published
  // baseline.
  return useDadosDaEmpresa(LOTES, orgId, empresaId, onde('origem', '==', 'linha_de_base'), PUBLICADO, limitar(1))
}

/** Os que ainda não valem, do último mexido para o primeiro. */
export function useLotesEmAberto() {
  const { orgId, empresaId } = useArea()
  const emAberto = onde('situacao', 'in', ['rascunho', 'validado', 'aguardando_aprovacao'])
  const leitura = useDadosDaEmpresa<LoteDoContador>(LOTES, orgId, empresaId, emAberto)
  // The other fields of the read pass through unchanged. toSorted returns a new array, so the one
  // held by the read keeps its order.
  return {
    ...leitura,
    dados: leitura.dados.toSorted((a, b) => b.atualizadoEm.localeCompare(a.atualizadoEm)),
  }
}

const SEM_OPCOES: OpcoesDaEmpresa = {
  contratos: [],
  servicos: [],
  categorias: [],
  aConfirmarHoje: [],
  centralOrfa: false,
  responsaveis: [],
}

export function useOpcoesDaEmpresa() {
  const { orgId, empresaId, sinalDeReler } = useArea()
  // sinalDeReler is part of the key, so a new signal asks again even when the company is the same.
  const { atual } = useLeitura(`${orgId} ${empresaId} ${sinalDeReler}`, () => opcoesDaEmpresa({ orgId, empresaId }))
  const erro = atual?.erro ? mensagemDeErro(atual.erro, 'ler os dados desta empresa') : null
  // Before the answer, and after a failure, the lists are empty instead of undefined. Check
  // carregando and erro before taking an empty list to mean the company has nothing.
  return { ...(atual?.valor ?? SEM_OPCOES), carregando: !atual, erro }
}
