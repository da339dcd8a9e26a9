import { iguais } from '@nuvem/comum/consulta'
import { ehMapa } from '@nuvem/comum/valores'
import { hoje } from '../calendario/fuso'

/** De quem é o uso da equipe da plataforma, e o de quem ainda não está em ambiente nenhum. */
export const USO_DA_PLATAFORMA = 'plataforma'
export const USO_SEM_AMBIENTE = 'sem-ambiente'

type Contadores<C extends string> = Record<C, number>

export const TOTAIS = [
  'leituras',
  'gravacoes',
  'exclusoes',
  'bytes',
  'chamadas',
  'chamadasMs',
  'arquivos',
  'arquivosBytes',
] as const
const DA_TELA = ['l', 'g', 'b', 'c', 'a'] as const
const DA_COLECAO = ['l', 'b'] as const
const DA_FUNCAO = ['n', 'ms'] as const

/** O que esta página usou num dia, por tela, coleção e função do servidor. */
export interface Lote extends Contadores<(typeof TOTAIS)[number]> {
  dia: string
  telas: Record<string, Contadores<(typeof DA_TELA)[number]>>
  colecoes: Record<string, Contadores<(typeof DA_COLECAO)[number]>>
  funcoes: Record<string, Contadores<(typeof DA_FUNCAO)[number]>>
}

const zerados = <C extends string>(campos: readonly C[]): Contadores<C> =>
  Object.fromEntries(campos.map(campo => [campo, 0])) as Contadores<C>

export const novoLote = (dia: string): Lote => ({ dia, ...zerados(TOTAIS), telas: {}, colecoes: {}, funcoes: {} })

let atual = novoLote(hoje())

/** Entrega o que foi contado até aqui e recomeça do zero, no dia de agora. */
export function tomarLote(): Lote {
  const tomado = atual
  atual = novoLote(hoje())
  return tomado
}

/** "/app/funcionarios?ficha=…" é a tela "funcionarios"; fora do escritório vale o começo do caminho. */
function telaAtual(): string {
  const partes = (globalThis.location?.pathname ?? '').split('/').filter(Boolean)
  const tela = partes[0] === 'app' ? partes[1] : partes[0]
  return tela?.replace(/[^\w-]/g, '') || 'inicio'
}

function somarEm<C extends string>(
  mapa: Record<string, Contadores<C>>,
  chave: string,
  campos: readonly C[],
  quanto: Partial<Contadores<C>>,
): void {
  const contadores = (Object.hasOwn(mapa, chave) ? mapa[chave] : undefined) ?? zerados(campos)
  mapa[chave] = contadores
  for (const campo of campos) contadores[campo] += quanto[campo] ?? 0
}

const somarNaTela = (quanto: Partial<Contadores<(typeof DA_TELA)[number]>>) =>
  somarEm(atual.telas, telaAtual(), DA_TELA, quanto)

export function contarLeituras(n: number, colecao: string, bytes = 0): void {
  atual.leituras += n
  atual.bytes += bytes
  somarNaTela({ l: n, b: bytes })
  somarEm(atual.colecoes, colecao, DA_COLECAO, { l: n, b: bytes })
}

export function contarGravacoes(n: number): void {
  atual.gravacoes += n
  somarNaTela({ g: n })
}

export function contarExclusoes(n: number): void {
  atual.exclusoes += n
  somarNaTela({ g: n })
}

export function contarDownload(bytes: number): void {
  atual.arquivos += 1
  atual.arquivosBytes += bytes
  somarNaTela({ a: 1 })
}

export function contarChamada(funcao: string, ms: number): void {
  atual.chamadas += 1
  atual.chamadasMs += ms
  somarNaTela({ c: 1 })
  somarEm(atual.funcoes, funcao, DA_FUNCAO, { n: 1, ms })
}

export interface CorpoDoLote extends Partial<Contadores<(typeof TOTAIS)[number]>> {
  envios: 1
  telas?: Record<string, Partial<Contadores<string>>>
  colecoes?: Record<string, Partial<Contadores<string>>>
  funcoes?: Record<string, Partial<Contadores<string>>>
}

const soOsContados = <C extends string>(contadores: Contadores<C>): Partial<Contadores<C>> =>
  Object.fromEntries(Object.entries<number>(contadores).filter(([, n]) => n > 0)) as Partial<Contadores<C>>

const semVazios = <C extends object>(mapa: Record<string, C>): Record<string, C> | undefined => {
  const cheios = Object.entries(mapa).filter(([, contadores]) => Object.keys(contadores).length > 0)
  return cheios.length ? Object.fromEntries(cheios) : undefined
}
const detalhe = <C extends string>(mapa: Record<string, Contadores<C>>) =>
  semVazios(Object.fromEntries(Object.entries(mapa).map(([chave, contadores]) => [chave, soOsContados(contadores)])))

/** O que um envio soma ao documento do dia. */
export function corpoDoLote(lote: Lote, comDetalhe = true): CorpoDoLote {
  const { dia: _, telas, colecoes, funcoes, ...totais } = lote
  const corpo: CorpoDoLote = { ...soOsContados(totais), envios: 1 }
  if (!comDetalhe) return corpo
  const detalhes = { telas: detalhe(telas), colecoes: detalhe(colecoes), funcoes: detalhe(funcoes) }
  return { ...corpo, ...Object.fromEntries(Object.entries(detalhes).filter(([, mapa]) => mapa)) }
}

/** Por aqui se sabe o que cada cliente custa: nenhum envio desconta do que já se contou, nem o apaga. */
export function usoSoCresce(antes: unknown, depois: unknown): boolean {
  if (typeof depois === 'number') return depois >= (typeof antes === 'number' ? antes : 0)
  if (!ehMapa(depois)) return antes === undefined || iguais(antes, depois)
  const deAntes = ehMapa(antes) ? antes : {}
  return Object.keys({ ...deAntes, ...depois }).every(campo => usoSoCresce(deAntes[campo], depois[campo]))
}

export const loteVazio = (lote: Lote): boolean => TOTAIS.every(total => lote[total] === 0)

/** O que não pôde ser enviado volta a contar; o de outro dia se perde. */
export function devolverAoLote(lote: Lote): void {
  if (lote.dia !== atual.dia) return
  for (const total of TOTAIS) atual[total] += lote[total]
  for (const [tela, quanto] of Object.entries(lote.telas)) somarEm(atual.telas, tela, DA_TELA, quanto)
  for (const [colecao, quanto] of Object.entries(lote.colecoes)) somarEm(atual.colecoes, colecao, DA_COLECAO, quanto)
  for (const [funcao, quanto] of Object.entries(lote.funcoes)) somarEm(atual.funcoes, funcao, DA_FUNCAO, quanto)
}
