/*
 * Loads one reconciliation session with its lots and flattens them into a single list of lines in
 * statement order, each knowing its lot. Two more hooks work in the background on a loaded
 * session: one keeps the user's presence marked, the other compares lots with titles and asks the
 * server to cure the lots that disagree. Their failures are swallowed, so they never reach the
 * screen.
 */
import { onde } from '@nuvem/cliente/banco'
import { useEffect, useMemo } from 'react'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { lancaDespesas } from '../../direitos'
import { carimbosDaConta } from './carimbos'
import { ignoradasDeVez, type MemoriaDaConta } from './jaFeitas'
import { naOrdemDoExtrato } from './lerOfx'
import { planejarConferencia } from './planejarConferencia'
import { servicoDeConciliacao } from './servicoDeConciliacao'
import { PRESENCA_VALE_POR_MS } from './sessao'
import type { LinhaDoExtrato, LoteDaConciliacao, SessaoDeConciliacao } from './tipos'
import type { useTitulos } from './useTitulos'

export type LinhaDaSessao = LinhaDoExtrato & { loteId: string }

// O lote que não mudou dá as mesmas linhas, e elas não se redesenham.
const linhasJaLidas = new WeakMap<LoteDaConciliacao, LinhaDaSessao[]>()

function linhasDoLote(lote: LoteDaConciliacao): LinhaDaSessao[] {
  // The cache goes by object identity, so a lot must be replaced, not mutated, for its new lines
  // to show.
  const linhas = linhasJaLidas.get(lote) ?? lote.linhas.map(linha => ({ ...linha, loteId: lote.id }))
  linhasJaLidas.set(lote, linhas)
  return linhas
}

export function useSessao(id: string | null | undefined) {
  const cabecalho = useDoc('conciliacoes', id)
  const lidos = useCollection(id ? 'conciliacoes_lotes' : semColecao, onde('sessaoId', '==', id ?? ''))
  const lotes = useMemo(() => lidos.data.filter(({ sessaoId }) => sessaoId === id), [lidos.data, id])
  // `flatMap` yields a new array, so the in-place sort leaves the cached arrays of each lot
  // untouched.
  const linhas = useMemo(() => lotes.flatMap(linhasDoLote).sort(naOrdemDoExtrato), [lotes])
  const carregando = cabecalho.carregando || lidos.carregando
  const erro = cabecalho.erro ?? lidos.erro
  return { sessao: cabecalho.data, lotes, linhas, carregando, erro }
}

// Presença e conferência correm por trás: a que falha fica para a próxima, sem incomodar ninguém.
const emSilencio = (pedido: Promise<unknown>) => void pedido.catch(() => {})

export function usePresenca(sessao: SessaoDeConciliacao | null | undefined): void {
  // Reducing the session to its id keeps the timer running when the session object changes but the
  // id does not.
  const sessaoId = sessao?.estado === 'aberta' ? sessao.id : null
  useEffect(() => {
    if (!sessaoId) return
    const marcar = () => document.hidden || emSilencio(servicoDeConciliacao.marcarPresenca({ sessaoId }))
    marcar()
    // Beats come at 0.4 of the validity, so after one failed beat the next, at 0.8, still arrives
    // in time. A hidden tab skips its beats.
    const relogio = setInterval(marcar, PRESENCA_VALE_POR_MS / 2.5)
    return () => {
      clearInterval(relogio)
      emSilencio(servicoDeConciliacao.sairDaPresenca({ sessaoId }))
    }
  }, [sessaoId])
}

// Título e lote chegam um depois do outro: só se pede a cura da diferença que dura.
const ESPERA_DA_CONFERENCIA_MS = 600

/** A página percebe que uma linha ficou para trás; quem confere e acerta é o servidor. */
export function useConferenciaAutomatica(pedido: {
  sessao: SessaoDeConciliacao | null | undefined
  lotes: readonly LoteDaConciliacao[]
  titulos: ReturnType<typeof useTitulos>
  conta: MemoriaDaConta
}): void {
  const { sessao, lotes, titulos, conta } = pedido
  const { ator } = useAuth()
  const pronta = !!ator && lancaDespesas(ator) && !titulos.carregando && !titulos.erro
  // A concluded session is still checked; only a closed one is left out. The account must be the
  // session's own, or its lines would be compared with another account's stamps.
  const sessaoId = pronta && sessao && sessao.estado !== 'encerrada' && conta?.id === sessao.contaId ? sessao.id : null
  const curas = useMemo(() => {
    if (!sessaoId) return '[]'
    const carimbos = carimbosDaConta(titulos, conta?.id)
    const ignorada = ignoradasDeVez(conta)
    // As text, two equal plans compare equal, so a recalculation with the same result does not
    // restart the wait below.
    return JSON.stringify(
      planejarConferencia({ lotes, carimbos, ignorada }).map(cura => [cura.loteId, cura.fitid, cura.tipo]),
    )
  }, [sessaoId, lotes, titulos, conta])
  useEffect(() => {
    if (!sessaoId) return
    const espera = setTimeout(() => {
      // The Map keeps one key per lot: cures for lots a, a and b make two requests, not three.
      for (const loteId of new Map<string, string>(JSON.parse(curas)).keys())
        emSilencio(servicoDeConciliacao.curar({ sessaoId, loteId }))
    }, ESPERA_DA_CONFERENCIA_MS)
    return () => clearTimeout(espera)
  }, [sessaoId, curas])
}
