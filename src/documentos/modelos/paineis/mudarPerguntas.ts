/*
 * Creates and changes questions without altering the objects received. Keys found in the text and
 * in the conditions are traced back to their questions, and that decides whether a key may still
 * follow its label.
 */
import { perguntaDoCampo } from '../campos/camposAutomaticos'
import { chavesDasCondicoes, chavesDoModelo } from '../campos/chaves'
import type { FormatoDaPergunta, ModeloDeDocumento, PerguntaDoModelo } from '../modelo'
import { chaveDaPergunta } from './chaveDaPergunta'

/**
 * The key comes from 'dado', not from the label; if that one is taken, the next free number is
 * added, as in 'dado_2'.
 */
export const perguntaNova = (perguntas: readonly PerguntaDoModelo[]): PerguntaDoModelo => ({
  chave: chaveDaPergunta(
    'dado',
    perguntas.map(({ chave }) => chave),
  ),
  rotulo: 'Novo dado',
  formato: 'texto',
  obrigatorio: true,
})

/** As que algum campo usa, no texto ou numa condição. */
export function perguntasEmUso(modelo: ModeloDeDocumento): {
  noTexto: ReadonlySet<unknown>
  usadas: ReadonlySet<unknown>
} {
  const daPergunta = (chave: string) => perguntaDoCampo(chave, modelo.campos)
  const noTexto = chavesDoModelo(modelo).map(daPergunta)
  return {
    noTexto: new Set(noTexto),
    usadas: new Set([...noTexto, ...chavesDasCondicoes(modelo.blocos).map(daPergunta)]),
  }
}

/** Enquanto ninguém a usa, a chave segue o nome; depois fica, e o texto não perde o campo. */
export function comChaveDoNome(modelo: ModeloDeDocumento, lugar: number): ModeloDeDocumento {
  const pergunta = modelo.campos[lugar]!
  // A condition alone is enough to freeze the key, even if the text never mentions the question.
  if (perguntasEmUso(modelo).usadas.has(pergunta)) return modelo
  // Its own key is left out of the comparison; otherwise 'multa' would clash with itself and turn
  // into 'multa_2'.
  const outras = modelo.campos.toSpliced(lugar, 1).map(({ chave }) => chave)
  const chave = chaveDaPergunta(pergunta.rotulo, outras)
  if (chave === pergunta.chave) return modelo
  return { ...modelo, campos: modelo.campos.with(lugar, { ...pergunta, chave, rotulo: pergunta.rotulo.trim() }) }
}

/**
 * The options are taken out first, so leaving 'escolha' discards them and coming back starts from
 * an empty list.
 */
export function comFormato({ opcoes, ...pergunta }: PerguntaDoModelo, formato: FormatoDaPergunta): PerguntaDoModelo {
  return formato === 'escolha' ? { ...pergunta, formato, opcoes: opcoes ?? [] } : { ...pergunta, formato }
}
