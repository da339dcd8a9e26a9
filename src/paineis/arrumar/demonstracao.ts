/*
 * Builds the demonstration data for the panel: the arrangement of cards, the wall screens and a
 * short history of earlier arrangements. Small helpers turn compact lists of ids into full pieces
 * and grid positions, and the resulting constants are combined into one configuration. Nothing is
 * dated until the exported part is asked to generate, when the history is placed relative to the
 * day it receives.
 */
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type {
  ConfigDoPainel,
  LarguraDaPeca,
  MontagemDoPainel,
  PecaDoPainel,
  PosicaoNaParede,
  TelaDoPainelTv,
} from '../quadro/tipos'
import type { VersaoDoPainel } from './versoes'

/**
 * Object.entries keeps the order in which these keys are written, so the order of each literal
 * below is the order of the cards in the list.
 */
const pecas = (secao: string, cartoes: Readonly<Record<string, LarguraDaPeca>>): PecaDoPainel[] =>
  Object.entries(cartoes).map(([id, largura]) => ({ id, largura, altura: 'auto', secao }))

const HOJE = pecas('Hoje nos postos', {
  'postos-incompletos': 'metade',
  'presenca-agora': 'quarto',
  'em-posto-agora': 'quarto',
  'chegada-de-hoje': 'metade',
  'vagas-de-amanha': 'metade',
  'fora-da-cerca': 'metade',
  'turnos-abertos-demais': 'metade',
  'chamados-abertos': 'metade',
  'bateria-dos-aparelhos': 'metade',
})
const PESSOAS = pecas('Pessoas', {
  'prazos-do-dp': 'metade',
  'pedidos-do-portal': 'metade',
  ferias: 'metade',
  'documentos-vencidos': 'metade',
})
/**
 * Built from two calls because one card also needs a period, which the helper does not set; both
 * use the same subject name, so they still form one group.
 */
const DINHEIRO = [
  ...pecas('Dinheiro', {
    'saldo-em-caixa': 'quarto',
    'recebido-no-mes': 'quarto',
    'quem-cobrar': 'metade',
  }),
  // Do mês que se fatura: o contrato por medir é o primeiro.
  ...pecas('Dinheiro', { 'previsto-e-faturado': 'inteira' }).map(peca => ({ ...peca, periodo: 'anterior' as const })),
]
/**
 * Repeats some ids of the general list on purpose of its own: ids need to be unique within one
 * list, not across lists.
 */
const CAIXA = pecas('Caixa', {
  'saldo-em-caixa': 'quarto',
  'pagar-hoje': 'quarto',
  'receber-hoje': 'quarto',
  'recebido-no-mes': 'quarto',
  'quem-cobrar': 'metade',
  'pagar-vencido': 'metade',
})

/**
 * Financeiro has its own list here; the other roles fall back to the general one.
 */
const arranjo: MontagemDoPainel = { geral: [...HOJE, ...PESSOAS, ...DINHEIRO], papeis: { Financeiro: CAIXA } }

/** De três em três, em duas filas. */
const emFilas = (...ids: readonly string[]): PosicaoNaParede[] =>
  ids.map((id, i) => ({ id, x: (i % 3) * 4, y: Math.floor(i / 3) * 3, w: 4, h: 3 }))
/**
 * Six rows fit exactly the two bands of height 3 that emFilas makes. The fifth id, index 4, lands
 * at x 4 and y 3; a seventh would start at y 6, below the last row.
 */
const tela = (id: string, nome: string, layout: PosicaoNaParede[]): TelaDoPainelTv => ({
  id,
  nome,
  segundos: 20,
  linhas: 6,
  layout,
})

const painel: ConfigDoPainel = {
  arranjo,
  atualizadoPor: QUEM_ENTRA.admin.nome,
  paineisTv: [
    {
      id: 'operacao',
      nome: 'Operação',
      empresaId: '',
      telas: [
        tela(
          'agora',
          'Agora',
          emFilas(
            'postos-incompletos',
            'presenca-agora',
            'dia-de-hoje',
            'chegada-de-hoje',
            'presenca-por-cliente',
            'fora-da-cerca',
          ),
        ),
        tela('atencao', 'Atenção', emFilas('vagas-de-amanha', 'chamados-abertos', 'bateria-dos-aparelhos')),
      ],
    },
    {
      id: 'limpeza',
      nome: 'Limpeza e portaria',
      empresaId: SERVICOS,
      telas: [tela('agora', 'Agora', emFilas('presenca-agora', 'postos-incompletos', 'presenca-por-cliente'))],
    },
  ],
}

/** Da mais nova à mais antiga: o painel foi crescendo. */
const VERSOES: readonly Pick<VersaoDoPainel, 'arranjo'>[] = [
  { arranjo },
  { arranjo: { geral: [...HOJE, ...PESSOAS], papeis: {} } },
  { arranjo: null },
]

/**
 * Versions go from newest to oldest, 12 days apart: indexes 0, 1 and 2 fall 2, 14 and 26 days
 * before the given day, at 13:10, 13:11 and 13:12.
 */
export const parte: ParteDaDemonstracao = {
  gerar: hoje => [
    documento('config', { id: 'painel', ...painel }),
    documento('config', {
      id: 'painel_versoes',
      versoes: VERSOES.map(({ arranjo }, i) => ({
        em: `${somarDias(hoje, -2 - i * 12)}T13:${10 + i}:00.000Z`,
        por: QUEM_ENTRA.admin.nome,
        arranjo,
      })),
    }),
  ],
}
