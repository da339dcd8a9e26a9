/*
 * Builds two reports on benefit orders: their state, deadline and sending, and the trail of who
 * acted on them. Both start from pedidosDoFiltro, so the same period, benefit and operator choices
 * decide which orders enter. The first makes one row per order and derives its highlights from the
 * finished rows; the second opens each order's trilha into one row per step.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { comInicialMaiuscula, compararTexto } from '@/data/texto/basico'
import { inteiro } from '@/data/texto/numeros'
import { acaoNaTela, estadoNaTela, ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import { type SituacaoDoPrazo, situacaoDoPrazo } from '../../pedidos/prazos'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'
import { contaComoComprado, noRecorte } from '../fatos'
import { passaNosFiltros, semAplicar } from '../filtros'
import type { BaseDosRelatorios, ContextoDoRelatorio, Montador } from '../tipos'
import { COMPETENCIA, coluna, contagem, quantia, somada, somar } from './pecas'

/**
 * These filters have no effect on either report, because pedidosDoFiltro checks only the period,
 * the benefit and the operator. If one of them starts being applied there, it must leave this
 * list.
 */
const IGNORA = [
  ...semAplicar('posto', 'cliente', 'contrato', 'cargo', 'convencao', 'escala', 'situacao'),
  ...semAplicar('movimento', 'divergencia', 'busca'),
]

/**
 * Only these two situations get their own text; the others appear under their own code. The
 * deadline highlights depend on that, since they search the rows for the codes 'perto' and
 * 'vencido'.
 */
const PRAZOS: Partial<Record<SituacaoDoPrazo, string>> = { 'sem-prazo': '', 'no-prazo': 'no prazo' }

const NA_API: Record<string, string> = {
  criado: 'pedido criado',
  incerto: 'resultado incerto — conferir no portal',
}

/**
 * Describes the sending by the strongest evidence found: operator number and API result first,
 * joined when both exist, then the downloaded file, and last the order's own state. An order with
 * number 123 and an API record in 'criado' reads "nº 123 · API: pedido criado", even if its file
 * was also downloaded.
 */
function envioDoPedido({ id, envio, arquivos, estado }: CabecalhoDoPedido, envios: BaseDosRelatorios['envios']) {
  const api = envios.get(id)
  // The due date is only seen next to the operator number, because it is appended to that part. A
  // value that isn't an ISO day is left out.
  const vence = ehDiaIso(envio?.vencimento) ? `, vence ${diaBr(envio.vencimento)}` : ''
  const porQue = api?.estado === 'falhou' && api.motivo ? ` (${api.motivo})` : ''
  // Absent parts come out as undefined or empty and are removed by filter(Boolean), so the join
  // leaves no loose separators. An API state without a text in NA_API appears as its code.
  const partes = [
    envio?.numeroOperadora && `nº ${envio.numeroOperadora}${vence}`,
    api && `API: ${NA_API[api.estado] ?? api.estado}${porQue}`,
  ].filter(Boolean)
  if (partes.length) return partes.join(' · ')
  if (arquivos?.length) return `arquivo baixado (${arquivos.length}×)`
  return estado === 'aprovado' ? 'aprovado, ainda não enviado' : '—'
}

/**
 * The sequence appears only from the second order on: sequencia 2 adds "(compl. 2)", while 1 adds
 * nothing.
 */
const oQueCompra = ({ beneficio, operadoraNome, sequencia }: CabecalhoDoPedido) =>
  `${ROTULOS_DOS_BENEFICIOS[beneficio]} · ${operadoraNome}${sequencia > 1 ? ` (compl. ${sequencia})` : ''}`

/**
 * Latest month first, then company name. The sort runs on the array created by filter, so the
 * order of base.pedidos is left untouched.
 */
const pedidosDoFiltro = ({ base, filtros }: ContextoDoRelatorio) =>
  base.pedidos
    .filter(pedido => noRecorte(pedido, filtros))
    .filter(({ beneficio, operadora }) => passaNosFiltros({ beneficio, operadora }, filtros))
    .sort((a, b) => b.competencia.localeCompare(a.competencia) || compararTexto(a.empresaNome, b.empresaNome))

export const pedidos: Montador = contexto => {
  const [{ hoje, envios }, { incluirNaoPagos }] = [contexto.base, contexto.filtros]
  const linhas = pedidosDoFiltro(contexto).map(pedido => {
    const { competencia, empresaNome, datas, totais, contaAPagar, aprovadoPorNome } = pedido
    const { situacao } = situacaoDoPrazo(pedido, hoje)
    // The order's value includes the operator's fee. The same figure feeds both the valor and
    // comprado columns.
    const valor = inteiro(totais?.totalCentavos) + inteiro(totais?.taxaCentavos)
    return {
      competencia,
      empresa: empresaNome,
      beneficio: oQueCompra(pedido),
      estado: estadoNaTela(pedido).rotulo,
      prazo: PRAZOS[situacao] ?? situacao,
      enviarAte: datas?.enviarAte,
      creditoAte: datas?.creditoEfetivo,
      pessoas: inteiro(totais?.pessoas),
      valor,
      comprado: contaComoComprado(pedido, incluirNaoPagos) ? valor : 0,
      conta: contaAPagar?.situacao === 'lancada' ? 'lançada' : contaAPagar?.situacao || '—',
      envio: envioDoPedido(pedido, envios),
      aprovado: aprovadoPorNome,
    }
  })
  // Groups by the label shown on screen, so states that share a label are counted together. The
  // result is the line under the order count, such as "3 aprovado · 1 cancelado".
  const porEstado = Array.from(
    agruparPor(linhas, ({ estado }) => estado),
    ([estado, { length }]) => `${length} ${estado.toLowerCase()}`,
  )
  // Compares with the text already placed in the row, so it works only for situations that PRAZOS
  // does not translate.
  const com = (situacao: SituacaoDoPrazo) => linhas.filter(({ prazo }) => prazo === situacao).length
  // Only comprado is totalled. valor also shows orders that don't enter the cost, for which
  // comprado is 0, so a total there would disagree with the amount payable in the highlights.
  return {
    titulo: 'Pedidos por situação e prazo',
    colunas: [
      COMPETENCIA,
      coluna('empresa', 'Empresa'),
      coluna('beneficio', 'Benefício · operadora'),
      coluna('estado', 'Situação'),
      coluna('prazo', 'Prazo'),
      coluna('enviarAte', 'Enviar até', 'data'),
      coluna('creditoAte', 'Crédito até', 'data'),
      somada('pessoas', 'Pessoas', 'numero'),
      coluna('valor', 'Valor do pedido', 'centavos'),
      somada('comprado', incluirNaoPagos ? 'Entra no custo (com os não aprovados)' : 'Entra no custo (comprado)'),
      coluna('conta', 'Contas a Pagar'),
      coluna('envio', 'Envio à fornecedora'),
      coluna('aprovado', 'Aprovado por'),
    ],
    linhas,
    destaques: [
      contagem('Pedidos', linhas.length, porEstado.join(' · ')),
      quantia(
        'A pagar às operadoras',
        somar(linhas, 'comprado'),
        incluirNaoPagos
          ? 'inclui os ainda não aprovados'
          : 'só o que foi comprado (aprovado em diante) — o mesmo do Custo',
      ),
      contagem('Prazo perto', com('perto')),
      contagem('Prazo vencido', com('vencido'), com('vencido') > 0 && 'risco de multa da convenção'),
    ],
    avisos: [],
    ignora: IGNORA,
    vazio: 'Nenhum pedido neste período.',
  }
}

/**
 * The period selects orders, not steps: the whole trail of a chosen order is listed, including
 * steps taken on dates outside the period.
 */
export const auditoria: Montador = contexto => {
  // Most recent step first. The sort is stable, so reversing each trail beforehand makes steps of
  // one order with the same instant appear from last recorded to first. The reversal acts on the
  // copy made by map, not on the order's own trail.
  const passos = pedidosDoFiltro(contexto)
    .flatMap(pedido => (pedido.trilha ?? []).map(passo => ({ ...passo, pedido })).reverse())
    .sort((a, b) => b.em.localeCompare(a.em))
  // Counts by the raw action code, before acaoNaTela turns it into display text, so rewording a
  // label doesn't change the highlights. It covers all the listed steps: an order adjusted twice
  // counts as 2.
  const vezes = (...acoes: string[]) => passos.filter(({ acao }) => acoes.includes(acao)).length
  return {
    titulo: 'Auditoria dos pedidos: quem fez o quê',
    colunas: [
      coluna('data', 'Data', 'data'),
      coluna('hora', 'Hora'),
      coluna('quem', 'Quem'),
      coluna('acao', 'O que fez'),
      COMPETENCIA,
      coluna('empresa', 'Empresa'),
      coluna('pedido', 'Pedido'),
      coluna('antes', 'Total antes', 'centavos'),
      coluna('depois', 'Total depois', 'centavos'),
      coluna('motivo', 'Motivo'),
    ],
    linhas: passos.map(({ em, porNome, acao, pedido, antes, depois, motivo }) => ({
      data: diaNoFuso(em),
      hora: horaDoInstante(em),
      quem: porNome,
      motivo,
      acao: comInicialMaiuscula(acaoNaTela(acao).texto),
      competencia: pedido.competencia,
      empresa: pedido.empresaNome,
      pedido: oQueCompra(pedido),
      antes: antes?.totalCentavos,
      depois: depois?.totalCentavos,
    })),
    destaques: [
      contagem('Ajustes à mão', vezes('ajustar')),
      contagem('Liberações acima do direito', vezes('liberar-direito')),
      contagem('Devolvidos ou reabertos', vezes('devolver', 'reabrir')),
      contagem('Cancelados', vezes('cancelar')),
    ],
    avisos: [],
    ignora: IGNORA,
    vazio: 'Nenhum pedido neste período.',
  }
}
