import type { Dia, Mes } from '@/data/calendario/dias'
import { soDigitos } from '@/data/texto/basico'
import type { ServicoFiscal } from './tipos'

export interface ServicoNaBase {
  cTribNac: string
  /** O id do serviço do catálogo, quando o município separa dois que têm o mesmo código nacional. */
  tipo?: string
  cTribMun?: string
  dependeDaAtividade?: boolean
  aliquota?: number
  /** Os códigos municipais cuja base do ISS admite dedução ou redução. */
  admiteDeducao?: string[]
  norma: string
  verificado: boolean
}

export type CalendarioDoIss = { norma: string; verificado: boolean } & (
  | { regra: 'tabela'; porCompetencia: Record<Mes, Dia> }
  | { regra: 'dia'; dia: number; diaNaoUtil?: 'prorroga' | 'antecipa' }
)

export interface MunicipioNaBase {
  ibge: string
  nome: string
  caminho: 'direto' | 'intermediario'
  /** O sistema do município ainda convive com o nacional. */
  emite?: 'parcial'
  sistemaProprio?: string
  emissorNacionalDesde?: Dia
  emissorVerificado: boolean
  prazoCancelamentoDias?: number
  prazoNorma?: string
  prazoVerificado?: boolean
  issVencimento?: CalendarioDoIss
  /** Até que valor se cancela sem análise fiscal; nulo no ano em que o teto existe mas não foi preenchido. */
  tetoDoCancelamento?: { centavosPorAno: Record<number, number | null>; norma: string }
  servicos: ServicoNaBase[]
}

export const CAMPOS_COMPARADOS = [
  'itemLc116',
  'cTribNac',
  'nbs',
  'descricaoPadrao',
  'incidencia',
  'cIndOp',
  'cClassTrib',
  'observacao',
] as const

/** Id do serviço → o que o catálogo padrão trazia nele. */
export type CatalogoAntigo = Record<string, Partial<Record<(typeof CAMPOS_COMPARADOS)[number], string>>>

export interface BaseMunicipal {
  versao: number
  pesquisadaEm: Dia
  municipios: MunicipioNaBase[]
  nbsOpcoes: Record<string, { nbs: string; formatado: string; descricao: string }[]>
  catalogosAntigos: Record<1 | 2, CatalogoAntigo>
}

/** Código, alíquota e prazo só entram aqui com a norma em mãos: um palpite sairia em nota fiscal. */
export const BASE_MUNICIPAL: BaseMunicipal = {
  versao: 4,
  pesquisadaEm: '2026-12-26',
  municipios: [
    {
      ibge: '3304557',
      nome: 'Rio de Janeiro',
      caminho: 'direto',
      emissorNacionalDesde: '2026-01-01',
      emissorVerificado: false,
      servicos: [],
    },
  ],
  nbsOpcoes: {},
  catalogosAntigos: { 1: {}, 2: {} },
}

export const municipioNaBase = (ibge: unknown, base = BASE_MUNICIPAL): MunicipioNaBase | null =>
  base.municipios.find(municipio => municipio.ibge === soDigitos(ibge)) ?? null

export function servicoNaBase(municipio: MunicipioNaBase | null, servico: ServicoFiscal | null): ServicoNaBase | null {
  const doCodigo = municipio?.servicos.filter(um => um.cTribNac === servico?.cTribNac) ?? []
  return doCodigo.find(um => um.tipo === servico?.id) ?? doCodigo.find(um => !um.tipo) ?? null
}

export const fonteEmTexto = ({ norma, verificado }: { norma?: string; verificado?: boolean }): string =>
  [norma, !verificado && 'não verificado'].filter(Boolean).join(' — ')

export const fonteDoPrazo = (municipio: MunicipioNaBase): string =>
  fonteEmTexto({ norma: municipio.prazoNorma, verificado: municipio.prazoVerificado })
