/*
 * Turns a rubrica name into comparable parts and scores how alike two names are. lerNome splits a
 * name into word roots, variant terms and a percentage flag; notaDoNome then weighs two such
 * readings against each other.
 */
import { normalizarTexto } from '@/data/texto/basico'

/**
 * The fraction has to become a word before the split, or "1/3" would break into single digits and
 * be dropped. "13º" and "decimo terceiro" both end up as "decimo", so the two spellings match.
 */
const normalizarNomeDeVerba = (nome: string | undefined): string =>
  normalizarTexto(nome)
    .replace(/1\s*\/\s*3|\bum terco\b/g, ' terco ')
    .replaceAll('decimo terceiro', 'decimo')
    .replace(/\b13\s*[oº°]?(?!\w)/g, 'decimo ')
    .replace(/\b(1a|1ª|primeira)\.?\s*parcela/g, 'adiantamento parcela')

const VAZIAS = new Set('de do da dos das sobre mes desconto desc outros valor em no na'.split(' '))

export const palavrasDoNome = (nome: string | undefined): string[] =>
  normalizarNomeDeVerba(nome)
    .split(/[^a-z0-9]+/)
    .filter(palavra => palavra.length > 1 && !VAZIAS.has(palavra))

const PERCENTUAL = /\d+(?:[.,]\d+)?\s*%/g
const VARIANTE =
  /\b(horista|professor|estagiari|intermitente|verde e amarelo|anterior|diferenca|dif\b|devolucao|dev\b|provisao|ajuste|complemento|indevido|plr|minutos|dias quebrado|em dias|multa|atraso|segunda via|2[aº] via|nao utilizado|danos|uniforme|cracha)|rescis|indeniz|aviso/g

const ABREVIATURAS = new Map([
  ['he', ['hora', 'extra']],
  ['vt', ['vale', 'transporte']],
  ['vr', ['vale', 'refeicao']],
  ['adic', ['adicional']],
  ['adto', ['adiantamento']],
])

// Estão em tantos nomes que não distinguem nenhum.
const GENERICAS = new Set(['adicional', 'vale', 'base', 'mensal', 'normal'])

export interface NomeLido {
  raizes: Set<string>
  variantes: string[]
  temPercentual: boolean
}

export function lerNome(nome: string | undefined): NomeLido {
  // The percentage goes before the words are split, so "HE 50%" yields just hora and extra, and
  // the 50 does not count as a root.
  const semPercentual = (nome ?? '').replace(PERCENTUAL, ' ')
  const palavras = palavrasDoNome(semPercentual).flatMap(palavra => ABREVIATURAS.get(palavra) ?? palavra)
  // Dropping a final s and cutting at seven letters joins singular and plural: "gratificacao" and
  // "gratificacoes" both become "gratifi".
  return {
    raizes: new Set(
      palavras.filter(palavra => !GENERICAS.has(palavra)).map(palavra => palavra.replace(/s$/, '').slice(0, 7)),
    ),
    variantes: normalizarNomeDeVerba(nome).match(VARIANTE) ?? [],
    temPercentual: semPercentual !== (nome ?? ''),
  }
}

/** De 0 a 100: a parte das palavras que os dois dividem, menos o que faz da rubrica uma variante da verba. */
export function notaDoNome(verba: NomeLido, rubrica: NomeLido): number {
  const comuns = [...verba.raizes].filter(raiz => rubrica.raizes.has(raiz)).length
  // Leaving here also avoids dividing zero by zero when neither name has a root.
  if (!comuns) return 0
  const soDeUm = (a: NomeLido, b: NomeLido) => a.variantes.some(termo => !b.variantes.includes(termo))
  // A variant term found in just one of the names costs 55 once, whichever side it is on.
  const variante = soDeUm(rubrica, verba) || soDeUm(verba, rubrica)
  // "Horas extras" against "Dif. horas extras" shares 2 roots out of 2 + 3, so 400 / 5 = 80; the
  // variant takes 55 and the extra root 25, which leaves 0.
  const parecido = (200 * comuns) / (verba.raizes.size + rubrica.raizes.size)
  // "Gratificação de líder" é uma das gratificações, e não o código de todas.
  const maisEspecifica = rubrica.raizes.size > comuns
  return Math.max(
    0,
    Math.round(parecido - (variante ? 55 : 0) - (maisEspecifica ? 25 : 0) - (rubrica.temPercentual ? 10 : 0)),
  )
}
