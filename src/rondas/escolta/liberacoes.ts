/*
 * Checks and words the two terms someone signs to let a mission proceed: one for a document not
 * yet on file, the other for a crew below the minimum. Both checks share the same three demands
 * and return the messages still to be shown, so an empty list means the term is complete. The
 * wording takes its variable parts as arguments, among them the summary of short-handed vehicles
 * built from the mission.
 */
import { ehDesenho } from '@/assinaturas/pad/ehDesenho'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { proximoDiaUtil } from '@/data/calendario/diasUteis'
import type { ChaveDaLiberacao, Escolta } from './tipos'
import { documentosPorExtenso, GUARNICAO_MINIMA } from './vocabulario'

/**
 * Feeds both the deadline calculation and the promise written in the release term, so the two
 * cannot disagree.
 */
const DIAS_UTEIS_PARA_LANCAR = 2

/** Muda com o texto dos termos: o que se assinou fica guardado como foi lido. */
export const VERSAO_DOS_TERMOS = '2026-1'

/**
 * Narrows an unknown value to string. Passing ehDesenho is not enough: the data URL must also
 * declare PNG.
 */
export const ehPngDesenhado = (assinatura: unknown): assinatura is string =>
  ehDesenho(assinatura) && assinatura.startsWith('data:image/png;')

export interface TermoAAssinar {
  /** O formulário decide o que é uma justificativa de verdade. */
  justificativaBasta: boolean
  /**
   * Anything that is not a PNG data URL, the empty string included, counts as unsigned.
   */
  assinaturaPng: string
  assumo: boolean
}

/**
 * Only the request for a justification differs between the terms, so the caller supplies it; the
 * order here is the order of the messages.
 */
const faltasDoTermo = ({ justificativaBasta, assinaturaPng, assumo }: TermoAAssinar, explique: string) => [
  !justificativaBasta && explique,
  !ehPngDesenhado(assinaturaPng) && 'Assine na tela.',
  !assumo && 'Marque que você assume a responsabilidade.',
]

const ditas = (faltas: readonly (string | false)[]): string[] => faltas.filter(falta => falta !== false)

/**
 * At least one key is required and each must be 'cnv' or 'curso'; a single other key makes the
 * whole choice invalid.
 */
export const faltasDaLiberacao = ({ chaves, ...termo }: TermoAAssinar & { chaves: readonly string[] }): string[] =>
  ditas([
    (!chaves.length || chaves.some(chave => chave !== 'cnv' && chave !== 'curso')) &&
      'Escolha o documento que ainda não está lançado.',
    ...faltasDoTermo(termo, 'Explique por que a escolta é de emergência (quem pediu, o que aconteceu).'),
  ])

export const faltasDaGuarnicaoReduzida = (termo: TermoAAssinar): string[] =>
  ditas(faltasDoTermo(termo, 'Explique por que a missão sai com menos gente (quem pediu, o que vai ser escoltado).'))

/** "ABC1D23 com 2": as viaturas que vão com menos gente do que a lei pede; vazio quando nenhuma vai. */
export const resumoDaGuarnicao = ({ viaturas, equipe }: Pick<Escolta, 'viaturas' | 'equipe'>): string =>
  viaturas
    .map(({ veiculoId, placa }) => ({ placa, aBordo: equipe.filter(t => t.veiculoId === veiculoId).length }))
    .filter(({ aBordo }) => aBordo > 0 && aBordo < GUARNICAO_MINIMA)
    .map(({ placa, aBordo }) => `${placa} com ${aBordo}`)
    .join(', ')
    .slice(0, 300)

/** Até quando o documento conferido em mãos tem de estar na ficha. */
export function lancarDocumentoAte(dia: Dia): Dia {
  // Each round starts on the day after the last result, so the given day itself is not counted.
  // From a Friday, the first search begins on Saturday.
  let ate = dia
  for (let i = 0; i < DIAS_UTEIS_PARA_LANCAR; i++) ate = proximoDiaUtil(somarDias(ate, 1))
  return ate
}

export const termoDeLiberacao = (nome: string, chaves: readonly ChaveDaLiberacao[], codigo: string): string =>
  `Declaro que conferi pessoalmente o documento original de ${nome} (${documentosPorExtenso(chaves)}), que ele está válido na data da missão ${codigo}, e que o documento ainda não está lançado no sistema. Autorizo, em caráter de emergência, a participação dele nesta escolta e ASSUMO A RESPONSABILIDADE por esta decisão, ciente de que empregar vigilante sem habilitação válida sujeita a empresa às sanções da Lei 14.967/2024 e da IN DG/PF 340/2026. Comprometo-me a lançar o documento no sistema em até ${DIAS_UTEIS_PARA_LANCAR} dias úteis.`

/**
 * resumo may be empty, as when no vehicle has between one person and one fewer than the minimum; a
 * general phrase then fills the parentheses.
 */
export const termoDaGuarnicaoReduzida = (codigo: string, resumo: string): string =>
  `Declaro que a missão ${codigo} (${resumo || 'guarnição informada na missão'}) sairá com guarnição MENOR que a exigida para a escolta de numerário, bens ou valores — quatro vigilantes por viatura, incluído o condutor (IN DG/PF 340/2026, art. 139, § 1º, editada pela Polícia Federal com base no art. 40, XIV e XV, da Lei 14.967/2024) — ou que se trata de acompanhamento de pessoa (segurança pessoal, IN 340, art. 140), atividade que não tem esse mínimo. Assumo a responsabilidade por esta decisão, ciente de que a escolta de carga ou valores com guarnição menor é infração (IN 340, art. 181, XIV) e sujeita a empresa e o contratante às sanções da Lei 14.967/2024 (art. 46).`
