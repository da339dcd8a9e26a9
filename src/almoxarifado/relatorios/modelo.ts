import type { ReactNode } from 'react'
import type { Dia, Periodo } from '@/data/calendario/dias'
import type { LinhaDoRelatorioDoAlmox } from '../dados/linhasDoRelatorio'
import type { PosseComPosto } from '../dados/quemTemOQue'
import type {
  DocumentoDoAlmoxarifado,
  ItemDoAlmoxarifado,
  LocalDoAlmoxarifado,
  MovimentoDoAlmoxarifado,
  SaldoDoAlmoxarifado,
} from '../tiposDoMaterial'

export type IdDoRelatorio =
  'posicao' | 'reposicao' | 'consumo' | 'abc' | 'parados' | 'na-rua' | 'por-usuario' | 'validades'

export type TomDaLinha = 'grave' | 'atencao' | 'neutro'

/** Os métodos, e não propriedades: a tela, a planilha e o papel recebem as colunas sem saber de que são as linhas. */
export interface ColunaDoRelatorio<L = unknown> {
  id: string
  titulo: string
  numero?: boolean
  texto(linha: L): string
  /** O valor na planilha, quando não é o texto. */
  csv?(linha: L): string
  /** Como se vê na tela; sem ele, o texto. */
  celula?(linha: L): ReactNode
  total?: string
  larguraNoPapel?: string
}

export interface NumeroDoResumo {
  rotulo: string
  valor: string
  tom?: TomDaLinha
}

/** O que a tela mostra é o que sai na planilha e no papel. */
export interface ResultadoDoRelatorio<L = unknown> {
  linhas: readonly L[]
  colunas: readonly ColunaDoRelatorio<L>[]
  chave(linha: L): string
  tomDaLinha?(linha: L): TomDaLinha
  resumo: readonly NumeroDoResumo[]
  notas: readonly string[]
  tituloDoPapel?: string
  vazio: string
}

export type Agrupamento = 'posto' | 'cliente' | 'pessoa' | 'setor' | 'item'
export type JanelaDeValidade = 'vencidos' | '30' | '60' | '90' | 'todos'

/** Os filtros de um relatório; o campo vazio não filtra. */
export interface RecorteDoRelatorio {
  periodo: Periodo
  data: Dia
  localId: string
  categoria: string
  clienteId: string
  postoId: string
  pessoaId: string
  agrupar: Agrupamento
  detalhar: boolean
  dias: string
  destinoTipo: '' | 'pessoa' | 'posto'
  soAtrasados: boolean
  soComprar: boolean
  usuario: string
  tipoDoc: string
  validadeDe: 'ca' | 'lotes'
  janelaValidade: JanelaDeValidade
  busca: string
  incluirZerados: boolean
  incluirConsumo: boolean
  /** Só dos lançamentos por usuário: um total para cada um, ou um documento por linha. */
  visao: 'resumo' | 'documentos'
}

export interface DadosDosRelatorios {
  hoje: Dia
  /** Também os desativados. */
  itens: readonly ItemDoAlmoxarifado[]
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>
  saldos: ReadonlyMap<string, SaldoDoAlmoxarifado>
  /** O principal vem primeiro. */
  locais: readonly LocalDoAlmoxarifado[]
  /** Só para uma posição passada: os movimentos desde aquele dia. */
  movimentosDepois: readonly MovimentoDoAlmoxarifado[]
  documentosDoPeriodo: readonly DocumentoDoAlmoxarifado[]
  linhasDoPeriodo: readonly LinhaDoRelatorioDoAlmox[]
  /** Do último ano: é nelas que estão os lotes. */
  linhasDoAno: readonly LinhaDoRelatorioDoAlmox[]
  posse: readonly PosseComPosto[]
  notaDaPosse: string
  /** O que sai por dia de cada item. */
  consumo: ReadonlyMap<string, number>
  veValores: boolean
}

export type ConstrutorDoRelatorio = (recorte: RecorteDoRelatorio, dados: DadosDosRelatorios) => ResultadoDoRelatorio
