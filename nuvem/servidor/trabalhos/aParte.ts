import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { writeFile } from 'node:fs/promises'
import { Worker, workerData } from 'node:worker_threads'
import { doTransito } from '../../comum/erros'
import type { AvisoDaLinha } from './linha'
import type { DeFora, PedidoDeTrabalho } from './trabalho'

/**
 * O que abre um arquivo de fora corre num processo à parte. Uma linha do servidor não chega: a que se enche de objetos
 * acaba muitas vezes com o servidor inteiro, mesmo quando tem um limite de memória.
 */
const MEMORIA_MB = 1_024
const ENTRE_OLHARES_MS = 50
/** Menos do que uma linha espera sem trabalho: quando ela fecha, o processo dela já acabou. */
const GUARDAR_SEM_USO_MS = 20_000
/** Como acaba quem passou do teto. Com outro sinal, é alguém que está a fechar o servidor. */
const PASSOU_DO_TETO = ['SIGKILL', 'SIGABRT']

const A_PARTE = 'à parte'
export const estaAParte = workerData === A_PARTE

interface Resposta {
  aviso: AvisoDaLinha
  /** Ficou com tanta memória que não se guarda à espera do trabalho seguinte. */
  cheio: boolean
}

/** Uma linha faz um trabalho de cada vez: chega-lhe um processo. */
let livre: { processo: ChildProcess; memoriaMb: number } | undefined
let semUso: NodeJS.Timeout

function largar(): void {
  livre?.processo.kill()
  livre = undefined
}

function abrirProcesso(memoriaMb: number): ChildProcess {
  const processo = fork(process.argv[1]!, [String(memoriaMb)], { serialization: 'advanced' })
  processo.once('exit', () => {
    if (livre?.processo === processo) livre = undefined
  })
  return processo
}

export async function fazerAParte(
  pedido: PedidoDeTrabalho,
  { prazoMs, memoriaMb = MEMORIA_MB, senao }: DeFora,
): Promise<unknown> {
  clearTimeout(semUso)
  if (livre?.memoriaMb !== memoriaMb) largar()
  const processo = livre?.processo ?? abrirProcesso(memoriaMb)
  livre = undefined
  const prazo = setTimeout(() => processo.kill('SIGKILL'), prazoMs)
  const ouvindo = new AbortController()
  try {
    const resposta = once(processo, 'message', ouvindo).then(([dita]) => {
      const { aviso, cheio }: Resposta = dita
      livre = { processo, memoriaMb }
      if (cheio) largar()
      else semUso = setTimeout(largar, GUARDAR_SEM_USO_MS)
      return aviso
    })
    const fim = once(processo, 'exit', ouvindo).then(([codigo, sinal]): AvisoDaLinha => {
      if (senao && PASSOU_DO_TETO.includes(sinal)) return { saida: senao() }
      throw new Error(`o processo à parte acabou no meio: ${sinal ?? codigo}`)
    })
    processo.send(pedido)
    const aviso = await Promise.race([resposta, fim])
    if ('recusa' in aviso) throw doTransito(aviso.recusa)
    if ('defeito' in aviso) throw aviso.defeito
    return 'saida' in aviso ? aviso.saida : undefined
  } finally {
    clearTimeout(prazo)
    ouvindo.abort()
  }
}

/** No processo à parte, a linha principal não faz conta nenhuma: está sempre atenta, e acaba com tudo quando é preciso. */
export function vigiarLinha(): void {
  const teto = Number(process.argv[2])
  const emUso = () => process.memoryUsage.rss() / 2 ** 20
  const acabar = () => process.kill(process.pid, 'SIGKILL')
  const linha = new Worker(process.argv[1]!, {
    workerData: A_PARTE,
    resourceLimits: { maxOldGenerationSizeMb: teto },
  })
  linha.on('message', (aviso: AvisoDaLinha) => {
    process.send!({ aviso, cheio: emUso() > MEMORIA_MB / 2 } satisfies Resposta)
  })
  linha.on('error', (erro: NodeJS.ErrnoException) => {
    if (erro.code === 'ERR_WORKER_OUT_OF_MEMORY') acabar()
    throw erro
  })
  linha.on('exit', codigo => process.exit(codigo))
  process.on('message', pedido => linha.postMessage(pedido))
  // Sem o servidor também acaba: se ele se foi enquanto isto se abria, já ninguém o diz.
  setInterval(() => {
    if (emUso() > teto || !process.connected) acabar()
  }, ENTRE_OLHARES_MS)
  // Se a memória da máquina acaba, o sistema fecha este processo, e não o servidor.
  writeFile('/proc/self/oom_score_adj', '1000').catch(() => {})
}
