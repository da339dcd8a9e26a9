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

// O relatório tem nomes de pessoas: não espera por quem entrar depois nesta página.
aoTrocarDeAmbiente(esquecerImportacao)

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
  const soltar = segurarAPagina()
  addEventListener('beforeunload', perguntarAoFechar)
  try {
    const resultado = await importarPessoas({
      ...pedido,
      aoAndar: feitas => {
        if (atual && porcento(feitas, total) !== porcento(atual.feitas, total)) mudar({ ...atual, feitas })
      },
      parar: () => atual?.parando === true,
    })
    mudar(lerOrgIdAtual() === ambiente ? { ...comeco, feitas: total, resultado } : null)
    notify(resultado.aviso.texto, resultado.aviso.tipo)
  } finally {
    removeEventListener('beforeunload', perguntarAoFechar)
    soltar()
  }
}
