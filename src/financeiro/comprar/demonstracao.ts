/*
 * Builds the sample purchases of the demonstration, one for each stage, plus the bills of the
 * deliveries that already have one. Each raw entry of PEDIDOS becomes a full Compra in
 * compraDeExemplo, which then folds the deliveries in one by one through comAEntrega, so that
 * quantities and amounts come from the rules of receberCompra instead of being typed in. The
 * exported part numbers the purchases within their year, derives the bills from the finished
 * purchases, and writes the last number of each year. Every day is an offset from hoje, so the set
 * moves with the day it is generated.
 */
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { type FornecedorDeExemplo, fornecedorDeExemplo } from '@/cadastro/demonstracao/fornecedores'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Posto } from '@/escalas/tipos'
import { naManhaDe } from '@/faturamento/demonstracao/historia'
import { aprovada, lancada, QUEM_APROVA } from '../pagar/demonstracao/historia'
import { centroDeExemplo } from '../plano/demonstracao'
import { numeroDaCompra, repartirValorNosItens } from './compras'
import { comAsEntregas, despesaDaCompra, idDaEntrega, receberCompra, valorDaEntrega } from './receberCompra'
import type { Compra, SituacaoDaCompra } from './tipos'

/**
 * Fields that compraDeExemplo does not take out by name, such as categoriaId and urgente, are
 * spread unchanged into the Compra: one added here ends up in the stored document.
 */
interface Pedido extends Pick<Compra, 'justificativa' | 'urgente' | 'motivoReprovacao'> {
  categoriaId: string
  /** O do cliente a que se destina; sem ele, é da operação. */
  posto?: string
  /**
   * The position gives the id (item-1, item-2), and the unit price is left out because it is
   * worked out from the first quotation.
   */
  itens: [descricao: string, quantidade: number, unidade: string][]
  /** A primeira é a que vence. */
  cotacoes: [FornecedorDeExemplo, number][]
  /** Que parte de cada item chegou em cada entrega. */
  entregas?: number[]
}

/** Um em cada etapa, do mais antigo ao mais novo. */
const PEDIDOS: Record<SituacaoDaCompra, Pedido> = {
  cancelado: {
    categoriaId: 'des-outras',
    itens: [['Cadeira giratória', 4, 'un']],
    cotacoes: [['papelaria', 2_360_00]],
  },
  concluido: {
    categoriaId: 'cus-uniforme',
    justificativa: 'Troca semestral dos uniformes.',
    entregas: [0.5, 0.5],
    itens: [
      ['Camisa de manga curta', 60, 'un'],
      ['Calça tática', 40, 'un'],
    ],
    cotacoes: [
      ['uniformes', 6_149_00],
      ['epi', 6_720_00],
      ['calcados', 5_980_00],
    ],
  },
  'recebido-parcial': {
    categoriaId: 'cus-material',
    entregas: [0.4],
    itens: [
      ['Saco de lixo de 100 litros', 50, 'pct'],
      ['Desinfetante concentrado', 20, 'gl'],
    ],
    cotacoes: [
      ['limpeza', 1_890_00],
      ['papelaria', 2_140_00],
    ],
  },
  pedido: {
    categoriaId: 'cus-epi',
    posto: 'Estacionamento',
    itens: [['Bateria de rádio', 24, 'un']],
    cotacoes: [
      ['radios', 3_480_00],
      ['sistemas', 3_912_00],
      ['epi', 3_720_00],
    ],
  },
  reprovado: {
    categoriaId: 'des-sistemas',
    motivoReprovacao: 'Uma cotação só. Traga mais duas.',
    itens: [['Monitor de 27 polegadas', 6, 'un']],
    cotacoes: [['sistemas', 8_940_00]],
  },
  aprovado: {
    categoriaId: 'cus-epi',
    itens: [['Capa de chuva com faixa refletiva', 45, 'un']],
    cotacoes: [
      ['epi', 2_205_00],
      ['uniformes', 2_475_00],
      ['limpeza', 2_610_00],
    ],
  },
  'aguardando-aprovacao': {
    categoriaId: 'cus-epi',
    urgente: true,
    justificativa: 'As da ronda noturna não seguram mais a carga.',
    itens: [['Lanterna recarregável', 30, 'un']],
    cotacoes: [
      ['epi', 4_170_00],
      ['radios', 4_440_00],
      ['sistemas', 4_890_00],
    ],
  },
  cotacao: {
    categoriaId: 'cus-uniforme',
    justificativa: 'Reposição para os admitidos do mês.',
    itens: [['Coturno de couro', 36, 'par']],
    cotacoes: [
      ['uniformes', 6_480_00],
      ['calcados', 5_940_00],
    ],
  },
  requisicao: {
    categoriaId: 'des-outras',
    itens: [
      ['Livro de ocorrências', 80, 'un'],
      ['Caneta azul', 4, 'cx'],
    ],
    cotacoes: [],
  },
}

/**
 * The fraction applies to the quantity ordered, not to what is still missing: 0.5 twice over 60
 * shirts gives 30 and 30. The items must already carry their prices, since valorDaEntrega charges
 * by them.
 */
function comAEntrega(compra: Compra, parte: number, em: Dia): Compra {
  const linhas = compra.itens.map(({ id, quantidade }) => ({ itemId: id, quantidade: quantidade * parte }))
  const entrega = receberCompra(compra.itens, linhas)
  // Counted before the new receipt is appended, so the first delivery is 0, as idDaEntrega
  // expects.
  const n = compra.recebimentos.length
  // Taken from the quantities and not from compra.estado: the first half of the finished purchase
  // is partial, although that purchase is already marked concluido.
  const parcial = entrega.estado !== 'concluido'
  const recebimento = {
    em,
    linhas,
    parcial,
    valorCentavos: valorDaEntrega(compra, entrega),
    notaFiscal: `48${linhas[0]!.quantidade}${n}`,
    ...(compra.estado === 'concluido' ? { despesaId: idDaEntrega(compra.id, n) } : { despesaPendente: true }),
  }
  // The state worked out by receberCompra is not copied, so the fractions in PEDIDOS have to agree
  // with their key: 0.5 and 0.5 complete the order, 0.4 leaves it partial.
  return { ...compra, itens: entrega.itens, ...comAsEntregas([...compra.recebimentos, recebimento]) }
}

function compraDeExemplo(
  estado: SituacaoDaCompra,
  numero: string,
  criada: Dia,
  hoje: Dia,
  postos: readonly Posto[],
): Compra {
  // Stages without entregas get an empty list, and the reduce at the end then returns the purchase
  // untouched.
  const { itens: pedidos, cotacoes, entregas = [], posto: nomeDoPosto, ...resto } = PEDIDOS[estado]
  // With no name, or a name that no post has, this is undefined and the purchase goes to the
  // operational cost centre instead.
  const posto = postos.find(({ nome }) => nome === nomeDoPosto)
  const itens = pedidos.map(([descricao, quantidade, unidade], i) => ({
    id: `item-${i + 1}`,
    descricao,
    quantidade,
    unidade,
  }))
  // A stage counted here needs at least one quotation, because the first one is read as the winner
  // without a check.
  const escolhida = !['requisicao', 'cotacao', 'cancelado'].includes(estado)
  // A refused purchase keeps its winner and prices but has no approver.
  const liberada = escolhida && !['aguardando-aprovacao', 'reprovado'].includes(estado)
  // The order of the spreads matters: the priced items replace the plain ones set further up.
  const compra: Compra & { criadoEm: Date } = {
    ...resto,
    id: `pedido-${estado}`,
    estado,
    numero,
    itens,
    empresaId: VIGILANCIA,
    ...(posto ? { postoId: posto.id, postoNome: posto.nome } : { centroCustoId: centroDeExemplo('operacional') }),
    recebimentos: [],
    solicitanteNome: 'Renata Campos',
    criadoPorNome: 'Renata Campos',
    criadoEm: new Date(naManhaDe(criada)),
    cotacoes: cotacoes.map(([qual, valorTotalCentavos], i) => {
      const { fornecedorId, fornecedorNome } = fornecedorDeExemplo(qual)
      return {
        id: `c${i + 1}`,
        fornecedorId,
        fornecedorNome,
        valorTotalCentavos,
        prazoEntregaDias: 7 + 3 * i,
        prazoPagamentoDias: i === 2 ? 0 : 28,
      }
    }),
    ...(escolhida && { cotacaoVencedoraId: 'c1', itens: repartirValorNosItens(itens, cotacoes[0]![1]) }),
    ...(liberada && { aprovadoPor: QUEM_APROVA, aprovadoEm: somarDias(criada, 1) }),
  }
  // Deliveries fall seven and three days before hoje, after the approval in both stages that have
  // them. Each step must see the receipts of the one before, for its index and for what is left to
  // charge.
  return entregas.reduce<Compra>((ate, parte, i) => comAEntrega(ate, parte, somarDias(hoje, 4 * i - 7)), compra)
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  // The posts are read from the acervo, hence the dependency on cadastro.
  gerar(hoje, acervo) {
    const postos = acervo<Posto>('postos')
    const ultimos = new Map<string, number>()
    // The key order of PEDIDOS sets the ages: nine entries, two days apart, from sixteen days ago
    // up to hoje.
    const compras = (Object.keys(PEDIDOS) as SituacaoDaCompra[]).map((estado, i) => {
      const criada = somarDias(hoje, 2 * i - 16)
      const ano = criada.slice(0, 4)
      // Each year counts from 1. If hoje were the fifth of January, six purchases would take 1 to
      // 6 of the old year and three would take 1 to 3 of the new one.
      const numero = (ultimos.get(ano) ?? 0) + 1
      ultimos.set(ano, numero)
      return compraDeExemplo(estado, numeroDaCompra(ano, numero), criada, hoje, postos)
    })
    // Receipts still marked despesaPendente have no despesaId and produce no bill.
    const despesas = compras.flatMap(compra =>
      compra.recebimentos.flatMap(recebimento =>
        recebimento.despesaId
          ? aprovada(lancada(recebimento.despesaId, despesaDaCompra(compra, recebimento)), hoje)
          : [],
      ),
    )
    return [
      ...compras.map(compra => documento('compras', compra)),
      ...despesas.map(despesa => documento('despesas', despesa)),
      ...[...ultimos].map(([ano, ultimo]) => documento('compras_numeros', { id: ano, ultimo })),
    ]
  },
}
