/*
 * Describes the question put to the union rule and the answer it gives for one date.
 * PedidoDeEnquadramento gathers the person, company and post with the switches that apply, and
 * EnquadramentoNaData is the full answer. A step in between concludes with a Decisao, which must
 * carry a reason and its explanation and may leave the other fields out.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Cargo, Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { Posto } from '@/escalas/tipos'
import type { AnexoDoInstrumento, Instrumento, Sindicato, VersaoDoInstrumento } from '../instrumentos'
import type { ReguaSindical } from './registro'
import type { ConflitoDeAcordos } from './somas'

/**
 * All three fields are optional, so a person with an incomplete record can still be asked about.
 */
export type PessoaDaRegua = Partial<Pick<Funcionario, 'cargo' | 'empresaId' | 'enquadramentoSindical'>>

export interface PostoDaRegua {
  id?: string | null
  nome?: string | null
  uf?: string | null
  municipio?: string | null
  /** O registro da biblioteca escolhido na ficha do posto, por categoria. */
  convencoes?: Posto['convencoes']
}

export type ConfigDaRegua = Pick<
  ParametrosDoDp,
  'cargos' | 'categoriaDosCargos' | 'enquadramentoDeCargos' | 'enquadramentoSindical'
>

export interface PedidoDeEnquadramento extends ReguaSindical {
  data: Dia
  pessoa: PessoaDaRegua
  funcoes: readonly Cargo[]
  empresa: { id: string; instrumentos: readonly AnexoDoInstrumento[] } | null
  /**
   * `instrumentos` is required here but may be null, apart from the optional `convencoes` that
   * PostoDaRegua already carries. The whole post may also be null.
   */
  posto: (PostoDaRegua & { instrumentos: Record<string, string> | null }) | null
  enquadramentoDeHoje: Pick<ConfigDaRegua, 'categoriaDosCargos' | 'enquadramentoDeCargos'> | null
  valeCategoriaPorEmpresa?: boolean
  valeVariosAcordos?: boolean
  valeAbrangencia?: boolean
  nomesDosPostos?: ReadonlyMap<string, string> | null
}

export type MotivoDoEnquadramento =
  'acordo' | 'ok' | 'ambigua' | 'vencida' | 'sem-instrumento' | 'sem-categoria' | 'excecao' | 'sem-sindicato'

export interface InstrumentoEmVigor {
  instrumento: Instrumento
  versao: VersaoDoInstrumento
}

/**
 * The full shape has no optional fields: what was not found is null or an empty list, so whoever
 * turns a Decisao into this must fill in whatever the step left out.
 */
export interface EnquadramentoNaData {
  motivo: MotivoDoEnquadramento
  instrumento: Instrumento | null
  versao: VersaoDoInstrumento | null
  sindicato: Sindicato | null
  cnpjSindCategProf: string | null
  dtBase: number | null
  porque: string[]
  candidatos: Instrumento[]
  /** Sob um acordo, a convenção do lugar, conte a soma ou não. */
  convencaoDeBase: InstrumentoEmVigor | null
  acordosSomados: InstrumentoEmVigor[] | null
  conflitosDosAcordos: ConflitoDeAcordos[]
  foraDaAbrangencia: { instrumento: Instrumento; motivo: string }[]
}

/** O que um passo da régua conclui. */
export type Decisao = Pick<EnquadramentoNaData, 'motivo' | 'porque'> & Partial<EnquadramentoNaData>
