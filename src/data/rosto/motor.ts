import type * as FaceApi from '@vladmandic/face-api'
import { CODIGO_DO_MOTOR, PASTA_DO_MOTOR } from './arquivosDosMotores'

export interface ModeloEmGrafo {
  execute(entrada: FaceApi.tf.Tensor): FaceApi.tf.Tensor
}

/** O que a biblioteca traz e os tipos dela não contam. */
interface Tensores {
  setBackend(nome: string): Promise<boolean>
  getBackend(): string | undefined
  ready(): Promise<void>
  setWasmPaths(pasta: string): void
  loadGraphModel(endereco: string): Promise<ModeloEmGrafo>
}

export type Motor = typeof FaceApi & { tf: Tensores }

/** Todos esperam a mesma carga; a que falha é esquecida, e o próximo pedido começa outra. */
export function cargaUnica<T>(carregar: () => Promise<T>): () => Promise<T> {
  let carga: Promise<T> | undefined
  return () => {
    carga ??= carregar().catch(erro => {
      carga = undefined
      throw erro
    })
    return carga
  }
}

let tentativas = 0
let emUso = ''

export const motorFacialEmUso = (): string => emUso

const baixarBiblioteca = cargaUnica(async () => {
  // O navegador não esquece um módulo que não chegou: cada nova tentativa pede outro endereço.
  const endereco = CODIGO_DO_MOTOR + (tentativas++ ? `?tentativa=${tentativas}` : '')
  const motor: Motor = await import(/* @vite-ignore */ endereco)
  motor.tf.setWasmPaths(`${PASTA_DO_MOTOR}/`)
  return motor
})

async function escolherBackend(tf: Tensores): Promise<string> {
  for (const nome of ['webgl', 'wasm', 'cpu']) if (await tf.setBackend(nome).catch(() => false)) break
  await tf.ready()
  const nome = tf.getBackend()
  if (!nome)
    throw new Error(
      'Este navegador não conseguiu ligar o motor da IA de reconhecimento. Atualize o navegador ou ative a aceleração de hardware.',
    )
  if (nome !== 'webgl')
    console.warn('[face] Sem WebGL neste aparelho — a IA vai rodar no motor "%s" (mais lento).', nome)
  return nome
}

export const ligarMotor = cargaUnica(async () => {
  const motor = await baixarBiblioteca()
  emUso = await escolherBackend(motor.tf)
  return motor
})

/** Não leva o nome das cópias de cada versão, que o trabalhador da página apaga. */
const COPIA_DOS_MODELOS = 'modelos-do-rosto'

/**
 * Deixa os arquivos onde o trabalhador da página os acha sem rede. Só depois de terem funcionado: a página que um proxy
 * devolve no lugar de um modelo não pode ficar guardada para sempre.
 */
export async function guardarNoAparelho(arquivos: object): Promise<void> {
  if (!globalThis.caches) return
  try {
    const copia = await caches.open(COPIA_DOS_MODELOS)
    for (const endereco of Object.keys(arquivos)) if (!(await copia.match(endereco))) await copia.add(endereco)
  } catch (erro) {
    console.warn('[face] Os modelos não ficaram guardados neste aparelho.', erro)
  }
}
