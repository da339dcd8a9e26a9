/*
 * Replaces the fields of a text with values, decides whether a conditional block comes out, and
 * lists what still lacks a value. These steps share one test, temValor, so a value that textoLimpo
 * reduces to nothing counts as missing in all of them. For previews, valoresDeExemplo builds a
 * table of sample values in the same shape.
 */
import type { BlocoDoModelo, ModeloDeDocumento, PerguntaDoModelo } from '../modelo'
import { camposAutomaticos, perguntaDoCampo, rotuloDoCampo } from './camposAutomaticos'
import { CAMPO_NO_TEXTO, chavesDoModelo } from './chaves'
import { textoLimpo, type Valores } from './valoresDosCadastros'

/** Numa prévia, o campo sem valor diz o seu nome; num papel emitido, sai uma linha para preencher à caneta. */
export type CampoVazio = 'nome' | 'linha'

const LINHA = '_'.repeat(22)

const temValor = (valores: Valores, chave: string): boolean => textoLimpo(valores[chave]) !== ''

const ehOpcional = (chave: string, perguntas: readonly PerguntaDoModelo[]): boolean =>
  perguntaDoCampo(chave, perguntas)?.obrigatorio === false

export const preencherCampos = (
  texto: string,
  valores: Valores,
  { campos, vazio = 'nome' }: { campos: readonly PerguntaDoModelo[]; vazio?: CampoVazio },
): string =>
  texto.replace(CAMPO_NO_TEXTO, (_, escrita: string) => {
    const chave = escrita.toLowerCase()
    if (temValor(valores, chave)) return valores[chave]!
    // An unanswered optional question leaves no mark, in a preview or on an issued paper; the line
    // and the bracketed name are for the other fields.
    if (ehOpcional(chave, campos)) return ''
    return vazio === 'linha' ? LINHA : `[${rotuloDoCampo(chave, campos)}]`
  })

export const blocoSai = ({ se }: BlocoDoModelo, valores: Valores): boolean => !se || temValor(valores, se)

type TextosDoModelo = Pick<ModeloDeDocumento, 'titulo' | 'rodape' | 'blocos' | 'campos'>

/** Os campos do que vai sair que continuam sem valor; o número vem com a emissão, e nunca falta. */
export function camposQueFaltam(modelo: TextosDoModelo, conhecidos: Valores): string[] {
  const { campos, blocos } = modelo
  const valores = { ...conhecidos, 'documento.numero': '1' }
  // Blocks whose condition has no value are removed first, so fields used in them alone are not
  // demanded.
  const usadas = chavesDoModelo({ ...modelo, blocos: blocos.filter(bloco => blocoSai(bloco, valores)) })
  const perguntadas = new Set(usadas.map(chave => perguntaDoCampo(chave, campos)))
  // Brings in the question itself when the text uses just a derived key: with only
  // {{valor.extenso}} written, "valor" required and nothing known, the result is "valor.extenso"
  // and "valor".
  const obrigatorias = campos.filter(pergunta => pergunta.obrigatorio && perguntadas.has(pergunta))
  return [...new Set([...usadas, ...obrigatorias.map(({ chave }) => chave)])].filter(
    chave => !temValor(valores, chave) && !ehOpcional(chave, campos),
  )
}

function exemploDaPergunta({ chave, rotulo, formato, opcoes, padrao }: PerguntaDoModelo): Valores {
  // Dates and money also fill the ".extenso" key, so both ways of writing the field show a sample.
  const comExtenso = (valor: string, extenso: string) => ({ [chave]: valor, [`${chave}.extenso`]: extenso })
  if (formato === 'data') return comExtenso('15/12/2026', '15 de dezembro de 2026')
  if (formato === 'dinheiro') return comExtenso('R$ 1.250,00', 'mil duzentos e cinquenta reais')
  if (formato === 'numero') return { [chave]: '3' }
  if (formato === 'escolha') return { [chave]: opcoes?.[0] ?? 'Opção' }
  return { [chave]: padrao || `(${rotulo.toLowerCase()})` }
}

/**
 * Questions are merged after the catalogue, so a question's sample wins where the keys coincide.
 */
export const valoresDeExemplo = (perguntas: readonly PerguntaDoModelo[]): Valores =>
  Object.assign(
    Object.fromEntries(camposAutomaticos.map(({ chave, exemplo }) => [chave, exemplo])),
    ...perguntas.map(exemploDaPergunta),
  )
