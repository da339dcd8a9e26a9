/*
 * Brings together the report's phrases and risk treatments for editing, and reduces them again to
 * what differs from the defaults. The reduced form is both what gets stored and what the closing
 * message counts. A separate check finds placeholders that a text uses but its field does not
 * accept.
 */
import {
  type ChaveDaFrase,
  FRASES_DO_RELATORIO,
  frasesDoRelatorio,
  TRATAMENTO_DE_OUTRO_RISCO,
  TRATAMENTOS_DOS_RISCOS,
  tratamentosDoRelatorio,
} from '../textos/textosDoRelatorio'
import type { EventosConfig } from '../tipos'

export interface TextosDaNoite {
  frases: Record<ChaveDaFrase, string>
  tratamentos: Record<string, string>
}

export const textosDaNoite = (cfg: EventosConfig): TextosDaNoite => ({
  frases: frasesDoRelatorio(cfg),
  tratamentos: tratamentosDoRelatorio(cfg),
})

export const tratamentoPadrao = (risco: string): string => TRATAMENTOS_DOS_RISCOS[risco] ?? TRATAMENTO_DE_OUTRO_RISCO

/**
 * A blank text is dropped just like one equal to its default, so clearing a field brings the
 * default back.
 */
const soOsDiferentes = (textos: Readonly<Record<string, string>>, padraoDe: (chave: string) => string) =>
  Object.fromEntries(
    Object.entries(textos)
      .map(([chave, texto]) => [chave, texto.trim()] as const)
      .filter(([chave, texto]) => texto && texto !== padraoDe(chave).trim()),
  )

/**
 * A phrase key without a known default is compared with an empty text, so whatever is written
 * under it is kept.
 */
export const textosParaGravar = ({ frases, tratamentos }: TextosDaNoite) => ({
  textosRelatorio: soOsDiferentes(frases, chave => FRASES_DO_RELATORIO[chave as ChaveDaFrase]?.padrao ?? ''),
  tratamentosRisco: soOsDiferentes(tratamentos, tratamentoPadrao),
})

export function fraseDosTextosSalvos({
  textosRelatorio,
  tratamentosRisco,
}: ReturnType<typeof textosParaGravar>): string {
  const quantos = Object.keys(textosRelatorio).length + Object.keys(tratamentosRisco).length
  return quantos
    ? `Salvo! ${quantos} texto(s) com a redação da sua empresa — já vale no próximo relatório.`
    : 'Pronto: tudo de volta ao texto padrão do sistema.'
}

/**
 * Spaces inside the braces are allowed, so {{ casa }} counts as casa. The g flag is required,
 * since matchAll throws without it.
 */
const LUGARES = /\{\{ *([A-Za-z0-9_]+) *\}\}/g

/** Os lugares escritos no texto que este campo não preenche: sairiam em branco no papel. */
export const lugaresEstranhos = (texto: string, aceitos: readonly string[]): string[] => [
  ...new Set([...texto.matchAll(LUGARES)].map(([, nome]) => nome!).filter(nome => !aceitos.includes(nome))),
]
