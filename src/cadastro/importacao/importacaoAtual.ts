/*
 * Holds the one running or finished people import of this page outside React, so screens can come
 * and go while it goes on. Starting an import publishes its state, progress and result to the
 * subscribed screens; a stop request is a flag in that state that the importer polls. Leaving the
 * account drops everything at once, and changing environment drops a finished result.
 */
import { autenticacao } from '@nuvem/cliente/contas'
import { useSyncExternalStore } from 'react'
import { segurarAPagina } from '@/data/trabalho/trabalhoEmAndamento'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { aoTrocarDeAmbiente, lerOrgIdAtual } from '@/sessao/ambiente'
import { importarPessoas, type PedidoDeImportacao, type ResultadoDaImportacao } from './importarPessoas'

export interface ImportacaoAtual {
  arquivo: string
  total: number
  feitas: number
  parando: boolean
  /** Nulo enquanto a importação anda. */
  resultado: ResultadoDaImportacao | null
}

let atual: ImportacaoAtual | null = null
const ouvintes = new Set<() => void>()

/**
 * Callers pass a new object rather than altering the current one, because useSyncExternalStore
 * notices a change by reference.
 */
function mudar(nova: ImportacaoAtual | null): void {
  atual = nova
  for (const avisar of ouvintes) avisar()
}

const ouvir = (avisar: () => void) => {
  ouvintes.add(avisar)
  return () => void ouvintes.delete(avisar)
}

/** A importação continua enquanto a pessoa trabalha em outras telas; aqui ela a reencontra. */
export const useImportacaoAtual = (): ImportacaoAtual | null => useSyncExternalStore(ouvir, () => atual)

export const pararImportacao = (): void => {
  if (atual && !atual.resultado) mudar({ ...atual, parando: true })
}

export const esquecerImportacao = (): void => {
  if (atual?.resultado) mudar(null)
}

// O relatório tem nomes de pessoas: não passa para outro ambiente.
aoTrocarDeAmbiente(esquecerImportacao)

/** Nem espera por quem entrar depois nesta página. */
function aoSairDaConta(fazer: () => void): void {
  const { uid } = autenticacao().usuario ?? {}
  const parar = autenticacao().aoMudar(usuario => {
    if (usuario?.uid === uid) return
    // Unsubscribes before acting, so the action runs once. A notice for the same uid is ignored.
    parar()
    fazer()
  })
}

const perguntarAoFechar = (evento: BeforeUnloadEvent) => evento.preventDefault()

const porcento = (feitas: number, total: number) => Math.round((feitas / total) * 100)

export async function comecarImportacao(
  pedido: Omit<PedidoDeImportacao, 'aoAndar' | 'parar'>,
  arquivo: string,
  notify: Notificar,
): Promise<void> {
  if (atual && !atual.resultado) return
  const total = pedido.planilha.linhas.length
  const ambiente = lerOrgIdAtual()
  const comeco: ImportacaoAtual = { arquivo, total, feitas: 0, parando: false, resultado: null }
  mudar(comeco)
  const soltarAPagina = segurarAPagina()
  addEventListener('beforeunload', perguntarAoFechar)
  const soltar = () => {
    removeEventListener('beforeunload', perguntarAoFechar)
    soltarAPagina()
  }
  let saiu = false
  // O que ela ainda gravava fica sem resposta: a meio, não acabaria nunca.
  aoSairDaConta(() => {
    saiu = true
    soltar()
    mudar(null)
  })
  try {
    const resultado = await importarPessoas({
      ...pedido,
      aoAndar: feitas => {
        // Publishes only when the rounded percentage moves: with 1000 rows, about one render in
        // ten rows.
        if (atual && !saiu && porcento(feitas, total) !== porcento(atual.feitas, total)) mudar({ ...atual, feitas })
      },
      parar: () => saiu || atual?.parando === true,
    })
    // The state was already cleared on leaving; writing the result now would show it to whoever
    // came next.
    if (saiu) return
    // If the environment changed along the way, the report is dropped and only the notice is
    // shown.
    mudar(lerOrgIdAtual() === ambiente ? { ...comeco, feitas: total, resultado } : null)
    notify(resultado.aviso.texto, resultado.aviso.tipo)
  } finally {
    soltar()
  }
}
