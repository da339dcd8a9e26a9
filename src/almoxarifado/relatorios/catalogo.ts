/*
 * Declares which reports exist, how they are grouped, which filters each one offers and the filter
 * values each one starts with. The catalogue tab draws its cards from these lists,
 * FiltrosDoRelatorio uses filtros to decide which controls to draw, and TelaDoRelatorio calls
 * recorteInicial when it mounts. A new report added here also needs its id in IdDoRelatorio and a
 * builder in construirRelatorio.
 */
import {
  CalendarClock,
  ChartColumnDecreasing,
  ClipboardList,
  Hourglass,
  type LucideIcon,
  PackageSearch,
  ShoppingCart,
  TrendingDown,
  Users,
} from 'lucide-react'
import { hoje } from '@/data/calendario/fuso'
import { periodoDosUltimosDias } from '@/data/ui/listas/periodo'
import type { IdDoRelatorio, RecorteDoRelatorio } from './modelo'

/**
 * Keys name controls, not fields of RecorteDoRelatorio: local stands for localId, validade brings
 * both validadeDe and janelaValidade, and soAtrasados also brings the incluirConsumo box.
 */
export type ChaveDoFiltro =
  | 'periodo'
  | 'data'
  | 'local'
  | 'categoria'
  | 'cliente'
  | 'posto'
  | 'pessoa'
  | 'agrupar'
  | 'dias'
  | 'destinoTipo'
  | 'soAtrasados'
  | 'soComprar'
  | 'usuario'
  | 'tipoDoc'
  | 'validade'
  | 'busca'

type GrupoDoCatalogo = 'Estoque' | 'Consumo' | 'Pessoas e postos' | 'Controle'

/**
 * Array order is the order of the sections on screen.
 */
export const GRUPOS_DO_CATALOGO: readonly { nome: GrupoDoCatalogo; apoio: string }[] = [
  { nome: 'Estoque', apoio: 'Quanto há, quanto vale e o que comprar.' },
  { nome: 'Consumo', apoio: 'Para onde foi o material e onde está o gasto.' },
  { nome: 'Pessoas e postos', apoio: 'O que está com cada pessoa e em cada posto.' },
  { nome: 'Controle', apoio: 'Auditoria dos lançamentos e validades.' },
]

/**
 * The card is placed by comparing grupo with the nome of each section, so a new group has to be
 * added to the type and to GRUPOS_DO_CATALOGO.
 */
export interface RelatorioDoCatalogo {
  id: IdDoRelatorio
  nome: string
  resumo: string
  grupo: GrupoDoCatalogo
  icone: LucideIcon
  filtros: readonly ChaveDoFiltro[]
}

export const CATALOGO: readonly RelatorioDoCatalogo[] = [
  {
    id: 'posicao',
    nome: 'Posição do estoque',
    resumo: 'O saldo de cada item, almoxarifado e tamanho, hoje ou num dia que já passou.',
    grupo: 'Estoque',
    icone: PackageSearch,
    filtros: ['data', 'local', 'categoria', 'busca'],
  },
  {
    id: 'reposicao',
    nome: 'O que comprar',
    resumo: 'Os itens abaixo do mínimo ou perto de acabar, e quanto comprar de cada um.',
    grupo: 'Estoque',
    icone: ShoppingCart,
    filtros: ['local', 'categoria', 'soComprar', 'busca'],
  },
  {
    id: 'parados',
    nome: 'Itens parados',
    resumo: 'O que está na prateleira e não sai há meses.',
    grupo: 'Estoque',
    icone: Hourglass,
    filtros: ['dias', 'local', 'categoria', 'busca'],
  },
  {
    id: 'consumo',
    nome: 'Consumo',
    resumo: 'Para onde foi o material: por posto, cliente, pessoa, setor ou item.',
    grupo: 'Consumo',
    icone: TrendingDown,
    filtros: ['periodo', 'agrupar', 'local', 'categoria', 'cliente', 'posto', 'busca'],
  },
  {
    id: 'abc',
    nome: 'Curva ABC',
    resumo: 'Os itens que concentram o gasto do período.',
    grupo: 'Consumo',
    icone: ChartColumnDecreasing,
    filtros: ['periodo', 'local', 'categoria', 'cliente', 'posto', 'busca'],
  },
  {
    id: 'na-rua',
    nome: 'Material na rua',
    resumo: 'O que está com cada pessoa e em cada posto, e o que já devia ter voltado.',
    grupo: 'Pessoas e postos',
    icone: Users,
    filtros: ['destinoTipo', 'pessoa', 'cliente', 'posto', 'categoria', 'soAtrasados', 'busca'],
  },
  {
    id: 'por-usuario',
    nome: 'Lançamentos por usuário',
    resumo: 'Quem lançou cada documento do período, e quantos estornos houve.',
    grupo: 'Controle',
    icone: ClipboardList,
    filtros: ['periodo', 'usuario', 'tipoDoc', 'local', 'busca'],
  },
  {
    id: 'validades',
    nome: 'Validades',
    resumo: 'Os CA dos EPI e os lotes que venceram ou estão para vencer.',
    grupo: 'Controle',
    icone: CalendarClock,
    filtros: ['validade', 'local', 'busca'],
  },
]

/** O começo de cada relatório; outra tela pode abri-lo já filtrado pelo endereço. */
export const recorteInicial = (id: IdDoRelatorio, endereco: URLSearchParams): RecorteDoRelatorio => {
  // A missing parameter becomes an empty string, which the recorte uses for no restriction.
  const doEndereco = (chave: string) => endereco.get(chave) ?? ''
  return {
    periodo: periodoDosUltimosDias(id === 'por-usuario' ? 7 : 30),
    data: hoje(),
    localId: doEndereco('local'),
    categoria: doEndereco('categoria'),
    clienteId: doEndereco('cliente'),
    postoId: doEndereco('posto'),
    pessoaId: doEndereco('pessoa'),
    agrupar: 'posto',
    detalhar: false,
    dias: '90',
    destinoTipo: '',
    soAtrasados: endereco.get('atrasados') === '1',
    soComprar: true,
    usuario: '',
    tipoDoc: '',
    validadeDe: 'ca',
    janelaValidade: endereco.get('janela') === 'todos' ? 'todos' : '30',
    busca: '',
    incluirZerados: false,
    incluirConsumo: false,
    visao: 'resumo',
  }
}
