/*
 * Turns the measurements of the two face bases into one plain-text report. textoDaRegua joins a
 * heading, the thresholds in force and one block per base; textoDaBase builds a block from a
 * header and three sections: genuine readings, genuine ones against retired faces, and impostors.
 * Nothing here measures or reads data: the text depends on the arguments and the imported
 * thresholds alone.
 */
import { CONVITE_FORTE_ATE, LIMIAR_IDENTIDADE, MARGEM_AMBIGUIDADE, MARGEM_COM_CPF } from '@/data/rosto/faceLimiar'
import type { MedidaDaBase, MedidaDoLado, Quantis } from './regua'

export const ROTULOS_DAS_BASES = { eventos: 'Eventos (convite e porta)', ponto: 'Ponto e ronda (colaboradores)' }
/**
 * This order is the order of the blocks in the report, and the entries are also the keys of
 * MedidasDasBases.
 */
export const BASES = ['eventos', 'ponto'] as const

export type MedidasDasBases = Record<(typeof BASES)[number], MedidaDaBase>

/**
 * Rounds to three decimals, then swaps the point for a comma: 0.4567 gives 0,457.
 */
export const comVirgula = (medida: number): string => medida.toFixed(3).replace('.', ',')

/**
 * Returns a list so that null quantiles spread into no line at all, instead of an empty one.
 */
const linhaDosQuantis = (rotulo: string, q: Quantis | null): string[] =>
  q ? [`  ${rotulo} p10/p25/p50/p75/p90: ${[q.p10, q.p25, q.p50, q.p75, q.p90].map(comVirgula).join(' / ')}`] : []

const linhasDoLado = (nome: string, { leituras, distancia, margem, convite, totemAceita, porPiso }: MedidaDoLado) => [
  `${nome}: ${leituras} leituras`,
  ...linhaDosQuantis('distância', distancia),
  ...linhaDosQuantis('margem   ', margem),
  `  convite hoje: forte ${convite.forte} · fraca (CPF) ${convite.fraca} · recusa ${convite.recusa}`,
  `  totem hoje aceita: ${totemAceita}`,
  ...porPiso.map(
    ({ piso, legitimasRecusadas, impostoresIdentificados }) =>
      `  piso ${comVirgula(piso)}: honestos recusados ${legitimasRecusadas} · impostores identificados ${impostoresIdentificados}`,
  ),
]

export const textoDaBase = (base: keyof MedidasDasBases, medida: MedidaDaBase): string =>
  [
    `BASE ${ROTULOS_DAS_BASES[base]} — ${medida.pessoas} pessoas, ${medida.pessoasComDuasOuMais} com 2+ referências`,
    ...linhasDoLado('LEGÍTIMO', medida.legitimo),
    ...linhasDoLado('LEGÍTIMO (só aposentadas)', medida.legitimoAposentadas),
    ...linhasDoLado('IMPOSTOR', medida.impostor),
  ].join('\n')

export const REGUA_DE_HOJE = `limiar ${comVirgula(LIMIAR_IDENTIDADE)} · margem sozinho ${comVirgula(MARGEM_AMBIGUIDADE)} · margem com CPF ${comVirgula(MARGEM_COM_CPF)} · convite forte até ${comVirgula(CONVITE_FORTE_ATE)}`

export const textoDaRegua = (medidas: MedidasDasBases, quando: string): string =>
  [`Régua facial medida em ${quando}`, REGUA_DE_HOJE, ...BASES.map(base => textoDaBase(base, medidas[base]))].join(
    '\n\n',
  )
