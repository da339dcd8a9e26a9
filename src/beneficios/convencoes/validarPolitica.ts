/*
 * Collects, as sentences for whoever edits a benefit policy, the problems that keep it from taking
 * effect. validarPolitica joins the refusals of the two politica checks with tests of its own on
 * the rules, the VT, the company agreement and the absences. A test yields a sentence or false,
 * and the false entries are dropped at the end, so an empty list means nothing was found.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { politicasAplicaveis } from '../politica/escolha'
import { conferirRegrasDeAlimentacao } from '../politica/regras'
import type { PoliticaBeneficio, RegraBeneficio } from '../tipos'
import { TETO_LEGAL_DO_VT_PCT } from '../transporte/regraDeDesconto'
import { folhasDe, ROTULOS_DOS_CAMPOS, regrasDe, rotuloNoVt } from './campos'

type Problemas = (string | false)[]

const emBranco = (texto: unknown): boolean => !String(texto ?? '').trim()
/**
 * Both ends count as inside. Text and null fail the typeof test, and NaN fails the comparisons.
 */
const entreZeroE = (teto: number, valor: unknown): boolean => typeof valor === 'number' && valor >= 0 && valor <= teto
const escreva = (onde: string, campo: string | undefined, texto: unknown) =>
  `${onde}: escreva a ${campo} (está "${texto ?? ''}").`

/**
 * Finds clause fields still carrying the "a conferir" note, whatever its case, so that a
 * provisional reference is not taken for a final one.
 */
const aConferir = (dados: object) =>
  folhasDe(dados).filter(([campo, texto]) => /clausula$/i.test(campo) && /a conferir/i.test(String(texto)))

const EM_MINUTOS = ['jornadaMinimaMin', 'valeExtraAcimaDeMin', 'valeExtraToleranciaMin'] as const

/**
 * lugar is the rule's index in todas, both supplied by flatMap. A repeated id is reported from its
 * second use on: with ids a, b, a, the rule at index 2 finds the first a at index 0 and is
 * reported, while the first a is not.
 */
function problemasDaRegra(regra: RegraBeneficio, lugar: number, todas: readonly RegraBeneficio[]): Problemas {
  const { id, clausula, desconto, admitidosAPartirDe } = regra
  const nome = `"${regra.nome || id}"`
  // Null when the discount is not of the "ate" kind or no percentage was chosen, and then the
  // ceiling test is skipped. With a ceiling of 20, a choice of 25 is reported and 0 passes. A
  // non-null value also proves that desconto exists, which the assertions below rely on.
  const escolhido = desconto?.modo === 'ate' ? (desconto.aplicadoPct ?? null) : null
  return [
    !id && 'Uma regra está sem identificador.',
    !!id && todas.findIndex(outra => outra.id === id) < lugar && `Duas regras com o mesmo identificador "${id}".`,
    ...aConferir(regra).map(([campo, texto]) => escreva(nome, ROTULOS_DOS_CAMPOS[campo], texto)),
    emBranco(clausula) && escreva(nome, 'cláusula do valor', clausula),
    emBranco(desconto?.clausula) && escreva(nome, 'cláusula do desconto', desconto?.clausula),
    ...EM_MINUTOS.map(campo => {
      // An absent value counts as 0 and passes; 7.5, -10 or the text "30" is reported.
      const minutos = regra[campo] ?? 0
      return (
        !(Number.isInteger(minutos) && minutos >= 0) &&
        `${nome}: ${ROTULOS_DOS_CAMPOS[campo]} ("${minutos}") não é um número de minutos.`
      )
    }),
    escolhido !== null &&
      !entreZeroE(desconto!.percentual, escolhido) &&
      `${nome}: o desconto escolhido (${escolhido}%) tem de ficar entre 0 e o teto da convenção (${desconto!.percentual}%).`,
    !!admitidosAPartirDe && !ehDiaIso(admitidosAPartirDe) && `${nome}: "admitidos a partir de" não é uma data.`,
  ]
}

/**
 * The ceiling is imported, but the sentence spells out 6%, so a change to the constant needs a
 * change to the text as well.
 */
const problemasDoVt = (vt: NonNullable<PoliticaBeneficio['vt']>): Problemas => [
  !entreZeroE(TETO_LEGAL_DO_VT_PCT, vt.descontoPct) &&
    `VT: o desconto (${vt.descontoPct}%) tem de ficar entre 0 e 6% (Lei 7.418/85 art. 4º p.ú.).`,
  emBranco(vt.clausula) && escreva('VT', 'cláusula do desconto', vt.clausula),
  ...aConferir(vt).map(([campo, texto]) => escreva('VT', rotuloNoVt(campo), texto)),
]

/**
 * The shared checks end by saying that the policy or rule was not applied. While it is still being
 * edited that ending does not fit, so it gives way to a full stop.
 */
const semODesfecho = (frase: string) => frase.replace(/ — a (política|regra) não foi aplicada\.$/, '.')

/** Vazia, a política pode valer. */
export function validarPolitica(politica: PoliticaBeneficio): string[] {
  const { nome, vt, instrumento, empresaIds, tratamento } = politica
  const regras = regrasDe(politica)
  // The copy passed to politicasAplicaveis is forced to "ativa", so a policy in another state is
  // checked as though it were about to apply.
  const problemas: Problemas = [
    emBranco(nome) && 'Dê um nome à política.',
    ...politicasAplicaveis([{ ...politica, situacao: 'ativa' }]).recusadas.map(semODesfecho),
    !regras.length && !vt && 'A política não tem regra de VR/VA nem de VT — não muda nada.',
    ...conferirRegrasDeAlimentacao(politica).recusadas.map(semODesfecho),
    ...regras.flatMap(problemasDaRegra),
    ...(vt ? problemasDoVt(vt) : []),
    instrumento === 'ACT' &&
      !empresaIds?.length &&
      'Acordo coletivo sem empresa: diga quais empresas do grupo assinaram — sem isso ele não vale para ninguém.',
    ...Object.entries(tratamento ?? {}).map(
      ([motivo, dito]) =>
        emBranco(dito?.porque) && `Ausência "${motivo}": escreva o porquê (a cláusula vai na frase da conta).`,
    ),
  ]
  // Two rules without an id produce the same sentence; the Set keeps the first and preserves the
  // order.
  return [...new Set(problemas.filter(problema => problema !== false))]
}
