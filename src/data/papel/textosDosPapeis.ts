/*
 * Resolves the wording of each kind of paper: a provisional text first, then the company's, then
 * the declared default. Stored input passes through normalizarTextos before it reaches the module
 * state, so lookups only meet declared keys with clean strings that differ from the default.
 * Variables are filled in last, at reading time.
 */
import { DECLARACOES, type DeclaracaoDeTexto } from './declaracoes'

export type TextosDoPapel = Record<string, string>
export type Variaveis = Record<string, unknown>

export interface TextosDoTipoDePapel {
  id: string
  textos: unknown
  corpo?: unknown
}

let textos = new Map<string, TextosDoPapel>()
let provisorio: { relatorio: string; textos: TextosDoPapel } | null = null

/**
 * The own-property check makes an id such as "toString" yield an empty list instead of an
 * inherited function.
 */
const textosDeclarados = (tipo: string): readonly DeclaracaoDeTexto[] =>
  Object.hasOwn(DECLARACOES, tipo) ? DECLARACOES[tipo]!.textos : []

export const papelTemTextos = (tipo: string): boolean => textosDeclarados(tipo).length > 0

const textoDeclarado = (tipo: string, chave: string): DeclaracaoDeTexto | null =>
  textosDeclarados(tipo).find(texto => texto.chave === chave) ?? null

/** O texto digitado como ele pode sair num papel: sem caracteres de controle, sem sobras nas pontas e no tamanho. */
export function limparTextoDoPapel(texto: string, { multilinha = false, max = 500 }): string {
  // Line endings are unified first because the next pattern also removes carriage returns; a lone
  // \r would otherwise vanish and join two lines. Tabs and line feeds are spared.
  const linhas = texto
    .replace(/\r\n?/g, '\n')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: são justamente eles que saem.
    .replace(/[\x00-\x08\x0b-\x1f\x7f]/g, '')
  // The second trim is needed because cutting at max can leave a space or break at the end.
  return (multilinha ? linhas : linhas.replace(/\n+/g, ' '))
    .replace(/[ \t]+\n/g, '\n')
    .trim()
    .slice(0, max)
    .trim()
}

export function normalizarTextos(tipo: string, guardados: unknown): TextosDoPapel {
  const limpos: TextosDoPapel = {}
  if (typeof guardados !== 'object' || guardados === null) return limpos
  for (const declaracao of textosDeclarados(tipo)) {
    const guardado = Object.hasOwn(guardados, declaracao.chave) && (guardados as Variaveis)[declaracao.chave]
    if (typeof guardado !== 'string') continue
    const texto = limparTextoDoPapel(guardado, declaracao)
    if (texto && texto !== declaracao.padrao) limpos[declaracao.chave] = texto
  }
  return limpos
}

export function aplicarTextos(registros: readonly Partial<TextosDoTipoDePapel>[]): void {
  const novos = new Map<string, TextosDoPapel>()
  for (const { id, textos: guardados } of registros) {
    if (typeof id !== 'string') continue
    const limpos = normalizarTextos(id, guardados)
    if (Object.keys(limpos).length) novos.set(id, limpos)
  }
  // The whole map is replaced, so a type absent from the new records returns to its defaults.
  textos = novos
}

/** Para ver o papel com um texto que ainda não foi salvo. */
export function comTextosProvisorios<T>(tipo: string, guardados: unknown, montar: () => T): T {
  // Keeping the previous value lets calls nest. The callback must read its texts synchronously,
  // since the finally block restores the state as soon as it returns, even with a pending promise.
  const anterior = provisorio
  provisorio = { relatorio: tipo, textos: normalizarTextos(tipo, guardados) }
  try {
    return montar()
  } finally {
    provisorio = anterior
  }
}

/** Troca {{nome}} pelo valor da variável; o que o papel não oferece fica como foi escrito. */
export const preencherVariaveis = (texto: string, vars?: Variaveis): string =>
  vars
    ? texto.replace(/\{\{\s*([a-z_]+)\s*\}\}/gi, (marcador, nome: string) =>
        Object.hasOwn(vars, nome) ? String(vars[nome] ?? marcador) : marcador,
      )
    : texto

export function textoDoPapel(tipo: string, chave: string, vars?: Variaveis): string {
  const declaracao = textoDeclarado(tipo, chave)
  if (!declaracao) throw new Error(`O papel "${tipo}" não declara o texto "${chave}" (src/lib/textosDosPapeis).`)
  // While a provisional set exists for this type, the company's texts are not consulted, so a key
  // missing from it falls straight to the default.
  const escolhido = (provisorio?.relatorio === tipo ? provisorio.textos : textos.get(tipo))?.[chave]
  return preencherVariaveis(escolhido || declaracao.padrao, vars)
}
