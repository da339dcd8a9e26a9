/*
 * Describes what goes into a file writer and what comes out of a month's run. An order gathers one
 * company, its people and the operator's settings; the run then separates finished files, groups
 * that were blocked and people left out. Blocks carry reasons as text, so a screen can show them
 * without knowing the layout.
 */
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import type { Beneficio } from '../../compraDeBeneficio'
import type { CargaDoMes, FichaDaLinha } from '../../pedidos/tipos'
import type { IntegracaoVt, TarifaVt, TaxaDatada } from '../../tipos'
import type { ModoDeCompra, TaxaDaOperadora } from '../../transporte/taxaDaOperadora'
import type { ArquivoDaOperadora } from '../arquivoDaOperadora'
import type { DestinoNosParametros } from '../destinoEmParametros'
import type { ItemDeValeTransporte } from '../itensDeValeTransporte'
import type { DadosAntigosDaOperadora, DadosDaOperadora, ItemDaConferencia } from '../tipos'

/** A ficha congelada na linha do pedido, ou a de hoje. */
export type FichaDoArquivo = Omit<FichaDaLinha, 'sexo' | 'valeTransporte'> &
  Pick<Funcionario, 'valeTransporte' | 'rgOrgao' | 'tel' | 'email' | 'esocial'> & { sexo?: string | null }

/**
 * Adds to the monthly load the person's record and workplace, which the writers read alongside the
 * amounts.
 */
export interface PessoaDoArquivo extends CargaDoMes {
  func: FichaDoArquivo
  postoId: string | null
  postoNome: string | null
  sistemasDoItem?: readonly (string | null)[]
}

/** O que entra num arquivo: uma empresa e, no transporte, um cartão. */
export interface PedidoDeArquivo {
  /**
   * Settings typed for the operator; the writers take them from here and do not look up the
   * company.
   */
  dados: DadosDaOperadora
  cnpj: string
  razaoSocial: string
  pessoas: readonly PessoaDoArquivo[]
  competencia: Mes
  /**
   * The clock is passed in, so several attempts at a file can share the same instant and a sample
   * can use a fixed one.
   */
  agora: Date
  beneficio: Beneficio
  /**
   * Null when no card system applies; cartaoDaFicha then looks up no card number.
   */
  sistema: string | null
  /**
   * A function, so transport items are worked out per person when a writer asks for them.
   */
  itensDe: (pessoa: PessoaDoArquivo) => ItemDeValeTransporte[]
}

/**
 * The type of a block is a parameter because some checks return plain text and others, like
 * BloqueioDoLeiaute, can also point at the field to fill in.
 */
export interface Conferencia<Bloqueio = string> {
  bloqueios: Bloqueio[]
  avisos: string[]
}

/** Com `aba`, resolve-se nos dados da operadora. */
export type BloqueioDoLeiaute = Pick<ItemDaConferencia, 'texto'> & Partial<Pick<ItemDaConferencia, 'aba' | 'campo'>>

export interface AjustesDosArquivos {
  /** As ativas. */
  empresas: readonly Pick<Empresa, 'id' | 'nome' | 'cnpj'>[]
  /**
   * A company may be absent or explicitly null, and readers must accept both.
   */
  porEmpresa?: Readonly<Record<string, DadosDaOperadora | null>> | null
  legado?: DadosAntigosDaOperadora | null
  tabela?: readonly TarifaVt[]
  integracoes?: readonly IntegracaoVt[]
  taxas?: readonly TaxaDatada[]
}

export interface ComplementoDoArquivo extends ArquivoDaOperadora {
  id: string
  rotulo: string
  pessoas: number
  avisos: string[]
}

/**
 * Identifies a file by company and card system, so one company can have several groups in a month.
 * Finished and blocked files share this shape.
 */
export interface GrupoDoArquivo {
  empresaId: string
  empresaNome: string
  sistema: string | null
  sistemaNome: string | null
}

export interface ArquivoDoMes extends ArquivoDaOperadora, GrupoDoArquivo {
  cnpj: string
  /**
   * Tells whether the operator settings came from the company itself, from the older shared data
   * or from nowhere.
   */
  origemDosDados: 'empresa' | 'legado' | 'nenhum'
  pessoas: number
  /** Lido de volta do texto pronto. */
  totalArquivoCentavos: number
  layoutId: string
  produtoVR: string | null
  taxa: TaxaDaOperadora | null
  modoDeCompra: ModoDeCompra | null
  aHomologar: string[]
  avisos: string[]
  complementos: ComplementoDoArquivo[]
  /**
   * Companion files that could not be written are listed inside the main file, which exists
   * regardless of them.
   */
  complementosBloqueados: { rotulo: string; motivos: string[] }[]
}

export interface BloqueioDoArquivo extends GrupoDoArquivo {
  /**
   * With a destino, the reason can lead to the settings screen; without one it is only text.
   */
  motivos: { texto: string; destino?: DestinoNosParametros }[]
}

/**
 * One person left out, with the reason. The amount matters: travaDoArquivo mentions only those
 * whose value is not zero.
 */
export interface ForaDoArquivo {
  pessoaId: string
  nome: string
  empresaId: string
  sistema: string | null
  motivo: string
  valorCentavos: number
}

/**
 * Three separate lists, so a blocked group or an excluded person does not hide the files that did
 * come out.
 */
export interface ArquivosDoMes {
  arquivos: ArquivoDoMes[]
  bloqueios: BloqueioDoArquivo[]
  fora: ForaDoArquivo[]
}
