import type * as FaceApi from '@vladmandic/face-api'
import { COPIA_DOS_MODELOS, ehPagina } from '../aparelho/copias'
import {
  CODIGO_DO_MOTOR,
  manifestoDe,
  type NomeDoModelo,
  PASTA_DO_MOTOR,
  PASTA_DOS_MODELOS,
} from './arquivosDosMotores'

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
  void guardarNoAparelho([CODIGO_DO_MOTOR])
  return motor
})

/** O modelo já aquecido: a primeira passada é a lenta, e quem está na frente da câmera não espera por ela. */
export async function carregarGrafo(
  endereco: string,
  entrada: [quantos: number, altura: number, largura: number, cores: number],
  arquivos: Readonly<Record<string, string>>,
): Promise<ModeloEmGrafo> {
  const { tf } = await ligarMotor()
  const modelo = await tf.loadGraphModel(endereco)
  tf.tidy(() => void modelo.execute(tf.zeros(entrada)))
  void guardarNoAparelho(Object.keys(arquivos))
  return modelo
}

const abrirCopia = async (): Promise<Cache | undefined> =>
  globalThis.caches?.open(COPIA_DOS_MODELOS).catch(() => undefined)

/** Onde o trabalhador da página o acha sem rede. Se não fica, a página ainda o pede ao servidor. */
async function guardar(copia: Cache, endereco: string): Promise<boolean> {
  try {
    if (await copia.match(endereco)) return true
    const resposta = await fetch(endereco)
    if (!resposta.ok || ehPagina(resposta)) return false
    await copia.put(endereco, resposta)
    return true
  } catch (erro) {
    console.warn(`[face] ${endereco} não ficou guardado neste aparelho.`, erro)
    return false
  }
}

export async function guardarNoAparelho(enderecos: readonly string[]): Promise<void> {
  const copia = await abrirCopia()
  if (copia) for (const endereco of enderecos) await guardar(copia, endereco)
}

/**
 * Traz o modelo para o aparelho, e diz se ficou inteiro. Cada parte fica assim que chega: quem fecha o aplicativo a meio
 * continua de onde ficou. Vêm duas de cada vez: todas juntas só acabariam no fim.
 */
export async function trazerModelo(modelo: NomeDoModelo): Promise<boolean> {
  const copia = await abrirCopia()
  const manifesto = manifestoDe(modelo)
  if (!copia || !(await guardar(copia, manifesto))) return false
  const grupos: { paths: string[] }[] = await (await copia.match(manifesto))!.json().catch(() => [])
  const partes = grupos.flatMap(({ paths }) => paths.map(parte => `${PASTA_DOS_MODELOS}/${parte}`))
  let inteiro = true
  const trazer = async () => {
    for (let parte = partes.shift(); parte; parte = partes.shift()) if (!(await guardar(copia, parte))) inteiro = false
  }
  await Promise.all([trazer(), trazer()])
  return inteiro
}

export async function esquecerModelo(modelo: NomeDoModelo): Promise<void> {
  const copia = await abrirCopia()
  for (const pedido of (await copia?.keys()) ?? [])
    if (pedido.url.includes(`/${modelo}_model`)) await copia?.delete(pedido)
}
