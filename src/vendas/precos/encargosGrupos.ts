/*
 * Keeps the catalogue of charges on pay, works out which rates apply to a company and adds them
 * into one percentage. CAIXAS_DE_ENCARGOS is the single source: the defaults, the group lines and
 * the total derive from it. linhasDoGrupo merges the saved rates with the catalogue and zeroes the
 * boxes the Simples regime does not collect; totalDosEncargos then sums the groups. Separately,
 * conferirRat compares the accident insurance in use with what the law gives for the company.
 */
import { encargosPelaLei, fapEscrito } from '@/cadastro/empresas/encargosPelaLei'
import { percentualEmTexto } from '@/data/texto/numeros'
import type { Cascata, EncargosSociais } from '@/folha/parametros/formacaoDoPreco'

export type GrupoDoEncargo = 'ga' | 'gb' | 'gc'
export type NaturezaDoEncargo = 'lei' | 'provisao'

interface LinhaDoCatalogo {
  /** Começa pelo grupo: "ga-inss". */
  id: string
  rotulo: string
  pct: number
  /** Paga quem substitui o titular: não se cobra outra vez quando as pessoas já incluem a cobertura. */
  reposicao?: true
}

/**
 * Exemption is decided for the whole box, so lines with different Simples treatment cannot share
 * one; group 'ga' takes three boxes for this.
 */
interface CaixaDeEncargos {
  grupo: GrupoDoEncargo
  titulo: string
  natureza: NaturezaDoEncargo
  /** Os anexos do Simples que não a recolhem. */
  foraDoSimples?: readonly string[]
  linhas: readonly LinhaDoCatalogo[]
}

const ANEXO_PADRAO = 'IV'
const ANEXOS = ['I-III', ANEXO_PADRAO] as const

export const CAIXAS_DE_ENCARGOS: readonly CaixaDeEncargos[] = [
  {
    grupo: 'ga',
    titulo: 'Grupo A: INSS da empresa',
    natureza: 'lei',
    foraDoSimples: ['I-III'],
    linhas: [
      { id: 'ga-inss', rotulo: 'INSS da empresa', pct: 20 },
      { id: 'ga-rat', rotulo: 'Seguro de acidente (RAT × FAP)', pct: 3 },
    ],
  },
  {
    grupo: 'ga',
    titulo: 'Grupo A: outras entidades',
    natureza: 'lei',
    foraDoSimples: ANEXOS,
    linhas: [
      { id: 'ga-educacao', rotulo: 'Salário-educação', pct: 2.5 },
      { id: 'ga-sesc', rotulo: 'SESC ou SESI', pct: 1.5 },
      { id: 'ga-senac', rotulo: 'SENAC ou SENAI', pct: 1 },
      { id: 'ga-sebrae', rotulo: 'SEBRAE', pct: 0.6 },
      { id: 'ga-incra', rotulo: 'INCRA', pct: 0.2 },
    ],
  },
  {
    grupo: 'ga',
    titulo: 'Grupo A: FGTS',
    natureza: 'lei',
    linhas: [{ id: 'ga-fgts', rotulo: 'FGTS', pct: 8 }],
  },
  {
    grupo: 'gb',
    titulo: 'Grupo B: 13º, férias e ausências',
    natureza: 'provisao',
    linhas: [
      { id: 'gb-decimo', rotulo: '13º salário', pct: 8.33 },
      { id: 'gb-terco', rotulo: 'Adicional de 1/3 das férias', pct: 2.78 },
      { id: 'gb-ferias', rotulo: 'Substituto nas férias', pct: 8.33, reposicao: true },
      { id: 'gb-ausencias', rotulo: 'Substituto nas faltas e licenças pagas', pct: 1.66, reposicao: true },
    ],
  },
  {
    grupo: 'gc',
    titulo: 'Grupo C: rescisão',
    natureza: 'provisao',
    linhas: [
      { id: 'gc-multa', rotulo: 'Multa do FGTS', pct: 3.2 },
      { id: 'gc-aviso', rotulo: 'Aviso-prévio indenizado', pct: 0.42 },
    ],
  },
]

const LINHAS = CAIXAS_DE_ENCARGOS.flatMap(({ linhas }) => linhas)

/**
 * Keyed by line id, so an id must be unique across all boxes: a repeated one would overwrite the
 * earlier rate here.
 */
export const ENCARGOS_PADRAO: EncargosSociais = Object.fromEntries(LINHAS.map(({ id, pct }) => [id, pct]))

/** Sobre o custo, e depois sobre o custo já com a administração. */
export const CASCATA_PADRAO: Cascata = { administracao: 6, lucro: 8 }

export const ROTULOS_DA_CASCATA: Readonly<Record<keyof Cascata, string>> = {
  administracao: 'Administração, supervisão e sistema',
  lucro: 'Lucro',
}

const EM_CENTESIMOS = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 2 })

/** "36,8%". */
export const pctDoGrupo = (pct: number): string => `${EM_CENTESIMOS.format(pct)}%`

export interface SituacaoDosEncargos {
  simplesNacional?: boolean
  anexoSimples?: string
}

/**
 * Outside the Simples every box is collected. Inside it, a missing anexo counts as IV: the company
 * INSS box is still due, and the one for other entities is not.
 */
export const caixaRecolhida = (
  { foraDoSimples }: Pick<CaixaDeEncargos, 'foraDoSimples'>,
  { simplesNacional, anexoSimples }: SituacaoDosEncargos,
): boolean => !(simplesNacional && foraDoSimples?.includes(anexoSimples || ANEXO_PADRAO))

export interface EncargoCalculado {
  id: string
  rotulo: string
  pct: number
  reposicao: boolean
}

const pctGuardado = (encargos: EncargosSociais, { id, pct }: LinhaDoCatalogo) => {
  // A saved zero is respected, because only null or undefined falls back to the catalogue. A
  // negative or unreadable rate becomes 0, so it cannot lower the total.
  const guardado = Number(encargos[id] ?? pct)
  return Number.isFinite(guardado) ? Math.max(0, guardado) : 0
}

/** As linhas de um grupo com o percentual que vale; o que o Simples não recolhe fica, com zero. */
export const linhasDoGrupo = (
  grupo: GrupoDoEncargo,
  encargos: EncargosSociais = {},
  situacao: SituacaoDosEncargos = {},
): EncargoCalculado[] =>
  CAIXAS_DE_ENCARGOS.filter(caixa => caixa.grupo === grupo).flatMap(caixa =>
    caixa.linhas.map(linha => ({
      id: linha.id,
      rotulo: linha.rotulo,
      pct: caixaRecolhida(caixa, situacao) ? pctGuardado(encargos, linha) : 0,
      reposicao: !!linha.reposicao,
    })),
  )

export const somaDosPct = (linhas: readonly Pick<EncargoCalculado, 'pct'>[]): number =>
  linhas.reduce((soma, { pct }) => soma + pct, 0)

/** Sobre a remuneração: os três grupos, mais a incidência do A sobre o B. */
export function totalDosEncargos(
  encargos: EncargosSociais | undefined,
  situacao: SituacaoDosEncargos & { coberturaNasPessoas?: boolean } = {},
): number {
  // Leaves out the substitute lines when the headcount already includes coverage. With the default
  // rates, group B drops from 21.1 to 11.11.
  const pct = (grupo: GrupoDoEncargo) =>
    somaDosPct(
      linhasDoGrupo(grupo, encargos, situacao).filter(({ reposicao }) => !(reposicao && situacao.coberturaNasPessoas)),
    )
  const a = pct('ga')
  const b = pct('gb')
  const c = pct('gc')
  // With the default rates outside the Simples, A = 36.8, B = 21.1 and C = 3.62; the last term is
  // 36.8 × 21.1 / 100 = 7.76, and the total is about 69.28% of pay.
  return a + b + c + (a * b) / 100
}

const EXPLICACAO_DO_ANEXO: Readonly<Record<(typeof ANEXOS)[number], string>> = {
  IV: 'A empresa paga o INSS, o seguro de acidente e o FGTS fora do DAS; as contribuições a outras entidades são dispensadas.',
  'I-III':
    'O INSS da empresa e o seguro de acidente já estão no DAS, e as contribuições a outras entidades são dispensadas; o FGTS é pago à parte.',
}

/**
 * An unknown or missing anexo reads as IV, so explicacaoDoAnexo has a text to show whatever was
 * saved.
 */
export const anexoConhecido = (anexo: string | undefined): (typeof ANEXOS)[number] =>
  ANEXOS.find(conhecido => conhecido === anexo) ?? ANEXO_PADRAO

export const explicacaoDoAnexo = (anexo: string | undefined): string => EXPLICACAO_DO_ANEXO[anexoConhecido(anexo)]

/** Quanto o seguro de acidente guardado difere do que o CNAE e o FAP da empresa dão; nulo quando confere. */
export function conferirRat(
  encargos: EncargosSociais | undefined,
  { cnae, fap }: { cnae?: string; fap?: number },
): string | null {
  const lei = encargosPelaLei({ regime: 'presumido', cnae, fap })!
  const usado = encargos?.['ga-rat'] ?? ENCARGOS_PADRAO['ga-rat']!
  // Without a CNAE there is nothing to compare against, so null here does not mean the rate was
  // checked. The 0.005 tolerance keeps differences too small to show in two decimal places from
  // raising a message.
  if (!cnae || Math.abs(usado - lei.ratAjustadoPct) < 0.005) return null
  const estimado = lei.estimado ? ` Confirme: ${lei.pendencias.join('; ')}.` : ''
  return `O preço usa ${percentualEmTexto(usado)} de seguro de acidente; para esta empresa, a conta dá ${percentualEmTexto(lei.ratAjustadoPct)} (RAT ${percentualEmTexto(lei.ratPct)} × FAP ${fapEscrito(lei.fap)}).${estimado}`
}
