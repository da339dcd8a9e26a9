/*
 * Generates the example benefit orders of the demonstration, relative to the day it runs: two
 * closed months, the current one and the next. For each purchase, comprar proposes the lines,
 * trims them to what the month still allows and hands them to levarAte, which walks the order
 * through the same transitions the program uses. Orders are created in sequence and each sees
 * those before it, so the order of the calls affects sequence numbers and remaining entitlement.
 * At the end each example gets its payable and is split into documents.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { type Dia, type Mes, somarDias, somarMeses } from '@/data/calendario/dias'
import type { Acervo, DocumentoDeExemplo, ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Beneficio } from '../compraDeBeneficio'
import { contaDeExemplo } from '../pagar/demonstracao/contaDeExemplo'
import { ajustarAoDireitoDoMes } from './ajusteAoDireito'
import type { BaseDoPedido } from './baseDoPedido'
import { documentosDoPedido } from './blocos'
import { baseDoAcervo } from './demonstracao/pedidosDoAcervo'
import { BENEFICIOS } from './estados'
import { type CompraPedida, montarPedidoBeneficio, proporCompra, proximaSequencia } from './montar'
import type { ResultadoDaTransicao } from './movimento'
import { periodoAteOFimDoMes } from './pedidoAvulso'
import { ajustarPessoa, congelarPedido, darCiente } from './preparo'
import type { AvulsoDoPedido, LinhasDoPedido, PedidoBeneficio, PrazosDoPedido, PropostaDoPedido } from './tipos'
import {
  aprovarPedido,
  cancelarPedido,
  encerrarPedido,
  enviarParaAprovacao,
  marcarCreditado,
  marcarEnviado,
} from './transicoes'
import { avisosDoPedido } from './travasEAvisos'

/**
 * The position is also the number of transitions needed to get there: rascunho needs 0, fila 2 and
 * encerrado 6. A new stage needs its step at the same place in passos.
 */
const ETAPAS = ['rascunho', 'conferencia', 'fila', 'aprovado', 'enviado', 'creditado', 'encerrado'] as const
type Etapa = (typeof ETAPAS)[number] | 'cancelado'

const FORNECEDORAS: Record<string, string> = { [VIGILANCIA]: 'vr', [SERVICOS]: 'flash' }
const RH = { porUid: 'exemplo-rh', porNome: 'Departamento pessoal' }
const FINANCEIRO = { porUid: 'exemplo-financeiro', porNome: 'Financeiro' }

interface Exemplo {
  pedido: PedidoBeneficio
  linhas: LinhasDoPedido | null
}

type Montagem = Parameters<typeof montarPedidoBeneficio>[1]

/** O que tinha dia para chegar à fornecedora já lá chegou. */
function noPrazo(etapa: Etapa, { enviarAte, creditoEfetivo }: PrazosDoPedido, hoje: Dia): Etapa {
  // Once the sending deadline has passed, the dates decide and the requested stage is dropped.
  // With today on the 10th, enviarAte on the 8th and creditoEfetivo on the 12th, even a requested
  // 'creditado' becomes 'enviado'.
  if (etapa === 'encerrado' || etapa === 'cancelado' || enviarAte >= hoje) return etapa
  return creditoEfetivo < hoje ? 'creditado' : 'enviado'
}

/** Leva a proposta até a etapa pelas transições de verdade, nos dias do prazo dela e nunca depois de ontem. */
function levarAte(
  pedida: Etapa,
  proposta: PropostaDoPedido,
  montagem: Montagem,
  base: BaseDoPedido,
  pedidos: PedidoBeneficio[],
) {
  const { config, hoje, empresas } = base
  // A throwaway order, built just to learn its dates; the real one needs them for its own creation
  // time.
  const datas = montarPedidoBeneficio(proposta, montagem, { ...RH, em: '' }).datas!
  const etapa = noPrazo(pedida, datas, hoje)
  const ontem = somarDias(hoje, -1)
  // O que ainda espera a aprovação chegou lá ontem.
  const passado = (dia: Dia) => (etapa === 'fila' || dia > ontem ? ontem : dia)
  // The hours rise from 12 to 19 along the steps, so those that fall on the same day, as happens
  // when passado pulls them back to yesterday, still keep their order.
  const em = (quem: typeof RH, dia: Dia, hora: number) => ({ ...quem, em: `${passado(dia)}T${hora}:00:00.000Z` })
  const preparo = em(RH, datas.avisarDesde, 12)
  const exemplo: Exemplo = { pedido: montarPedidoBeneficio(proposta, montagem, preparo), linhas: null }
  // Applies a transition to the shared example. A refusal throws with the order id, and a
  // transition that writes no lines keeps the frozen ones already there.
  function mover(resultado: ResultadoDaTransicao) {
    if (!resultado.ok) throw new Error(`${exemplo.pedido.id}: ${resultado.motivo}`)
    exemplo.pedido = { ...exemplo.pedido, ...resultado.escrita.patch }
    exemplo.linhas = resultado.escrita.linhas ?? exemplo.linhas
  }
  /** A folga combinada não aconteceu: é o saldo a favor da pessoa que a conta corrente mostra. */
  function comprarUmValeAMenos() {
    // Takes the second and third lines, each bought one day short: a line of 660_00 at 30_00 a day
    // is adjusted to 630_00.
    for (const { funcionarioId, carregarCentavos, valorDiaCentavos } of proposta.linhas.slice(1, 3)) {
      const ajuste = {
        paraCentavos: carregarCentavos - valorDiaCentavos,
        justificativa: 'Folga combinada com o supervisor',
      }
      mover(ajustarPessoa(exemplo.pedido, { ...ajuste, funcionarioId, linhas: exemplo.linhas, config }, preparo))
    }
  }
  // Grows with the orders already created, so each gets its own number: with three before it,
  // 480_411.
  const numeroOperadora = String(480_000 + pedidos.length * 137)
  const envio = { numeroOperadora, formaPagamento: montagem.forma, vencimento: datas.pagarAte }
  const passos: ((pedido: PedidoBeneficio) => ResultadoDaTransicao)[] = [
    pedido => congelarPedido(pedido, { proposta, config }, preparo),
    congelado => {
      if (etapa === 'encerrado' && congelado.operadora === 'vr' && congelado.beneficio === 'VR') comprarUmValeAMenos()
      // Read again from exemplo, because the adjustments above may have replaced the order this
      // step received.
      const { pedido } = exemplo
      const avisos = avisosDoPedido({ pedido, linhas: proposta, pedidos, diferencas: [], config, empresas })
      // The avisos are acknowledged before the order goes to approval, and the next line reads
      // exemplo.pedido once more to carry that acknowledgement along.
      if (avisos.length) mover(darCiente(pedido, avisos, preparo))
      return enviarParaAprovacao(exemplo.pedido, em(RH, datas.avisarDesde, 13))
    },
    pedido => aprovarPedido(pedido, em(FINANCEIRO, datas.enviarAte, 14)),
    pedido => marcarEnviado(pedido, envio, em(RH, datas.enviarAte, 17)),
    pedido => marcarCreditado(pedido, passado(datas.creditoEfetivo), em(RH, datas.creditoEfetivo, 18)),
    pedido => encerrarPedido(pedido, em(FINANCEIRO, datas.creditoEfetivo, 19)),
  ]
  // 'cancelado' is not in ETAPAS: its index of -1 would make slice run all the steps but the last,
  // so it is handled apart, straight from the draft.
  if (etapa === 'cancelado') mover(cancelarPedido(exemplo.pedido, 'Montado antes de fechar as escalas do mês', preparo))
  else for (const passo of passos.slice(0, ETAPAS.indexOf(etapa))) mover(passo(exemplo.pedido))
  return exemplo
}

function pedidosDeExemplo(hoje: Dia, acervo: Acervo): Exemplo[] {
  const exemplos: Exemplo[] = []
  const bases = new Map<Mes, BaseDoPedido>()
  // Buys one benefit for one company, mes months away from today. One call can create several
  // orders, one for each proposal, or none when nothing is left to buy.
  function comprar(
    mes: number,
    empresaId: string,
    beneficio: Beneficio,
    etapaDe: (operadora: string) => Etapa,
    { so, sem = [], avulso }: { so?: CompraPedida['ids']; sem?: string[]; avulso?: AvulsoDoPedido } = {},
  ) {
    const competencia = somarMeses(hoje, mes).slice(0, 7)
    // The base depends on the month and on today alone, so calls for the same month share it.
    const base = bases.get(competencia) ?? baseDoAcervo(acervo, competencia, hoje)
    bases.set(competencia, base)
    const operadora = beneficio === 'VT' ? '' : FORNECEDORAS[empresaId]!
    // An explicit selection wins over an exclusion list; null, with neither, sets no restriction
    // on people.
    const ids = so ?? (sem.length ? base.funcionarios.map(({ id }) => id).filter(id => !sem.includes(id)) : null)
    const { propostas, direitoDe } = proporCompra(base, {
      competencia,
      beneficio,
      empresaId,
      operadora,
      ids,
      periodo: avulso,
    })
    for (const inteira of propostas) {
      // Rebuilt on each turn, so that a proposal also counts the order the previous one has just
      // added.
      const pedidos = exemplos.map(({ pedido }) => pedido)
      const { proposta } = ajustarAoDireitoDoMes(inteira, pedidos, { direitoDe })
      // People already covered by earlier orders can leave the proposal without lines, and then no
      // order is created.
      if (!proposta.linhas.length) continue
      const montagem: Montagem = {
        sequencia: proximaSequencia(proposta.chave, pedidos),
        recorte: so ? 'selecao' : 'todos',
        forma: beneficio === 'VT' ? 'boleto' : 'pix',
        config: base.config,
        avulso,
      }
      exemplos.push(levarAte(etapaDe(proposta.operadora), proposta, montagem, base, pedidos))
    }
  }

  for (const mes of [-2, -1])
    for (const empresaId of [VIGILANCIA, SERVICOS])
      for (const beneficio of BENEFICIOS) comprar(mes, empresaId, beneficio, () => 'encerrado')

  // Neste mês, duas pessoas ficaram fora do pedido de refeição e vieram depois; outras passam a receber daqui a dias.
  const refeicao = exemplos.findLast(({ pedido }) => pedido.empresaId === VIGILANCIA && pedido.beneficio === 'VR')
  // The last eight people of last month's order are split by position: one forgotten, one
  // corrected and up to six who start later. Without such an order the names are empty strings and
  // the list is empty.
  const [esquecida = '', corrigida = '', ...aComecar] = refeicao?.pedido.pessoasIds.slice(-8) ?? []
  const periodo = periodoAteOFimDoMes(`${hoje.slice(0, 7)}-01`)!
  const avulso: AvulsoDoPedido = { motivo: 'correcao', ...periodo, observacao: 'A ficha não marcava o vale' }
  comprar(0, VIGILANCIA, 'VT', () => 'creditado')
  // These people must stay out here, or the orders that follow would find their month already
  // bought.
  comprar(0, VIGILANCIA, 'VR', () => 'creditado', { sem: [esquecida, corrigida, ...aComecar] })
  comprar(0, VIGILANCIA, 'VR', () => 'creditado', { so: [esquecida] })
  comprar(0, VIGILANCIA, 'VR', () => 'creditado', { so: [corrigida], avulso })
  comprar(0, VIGILANCIA, 'VA', () => 'creditado')
  comprar(0, SERVICOS, 'VT', () => 'creditado')
  comprar(0, SERVICOS, 'VR', () => 'creditado')
  comprar(0, SERVICOS, 'VA', () => 'creditado')

  comprar(1, VIGILANCIA, 'VT', cartao => (cartao === 'riocard' ? 'aprovado' : 'conferencia'))
  comprar(1, VIGILANCIA, 'VR', () => 'conferencia', { sem: aComecar })
  comprar(1, SERVICOS, 'VT', () => 'conferencia')
  // A cancelled order and a new draft for the same purchase: with no payable left behind, the
  // cancelled one does not count in the month.
  comprar(1, SERVICOS, 'VR', () => 'cancelado')
  comprar(1, SERVICOS, 'VR', () => 'rascunho')
  comprar(1, SERVICOS, 'VA', () => 'rascunho')

  const comeco = somarDias(hoje, 10)
  // Ten days ahead may already be next month: from 25 March it is 4 April, so the order belongs to
  // month 1 instead of 0.
  comprar(comeco.startsWith(hoje.slice(0, 7)) ? 0 : 1, VIGILANCIA, 'VR', () => 'fila', {
    so: aComecar,
    avulso: {
      motivo: 'correcao',
      ...periodoAteOFimDoMes(comeco)!,
      observacao: 'Deixam de almoçar no refeitório do cliente',
    },
  })
  return exemplos
}

function documentosDoExemplo({ pedido: semConta, linhas }: Exemplo, hoje: Dia): DocumentoDeExemplo[] {
  // The payable is attached first, so that the documents are cut from the order that already
  // carries it.
  const { pedido, despesas } = contaDeExemplo(semConta, linhas, hoje)
  return [...(documentosDoPedido({ pedido, linhas }) as DocumentoDeExemplo[]), ...despesas]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['afastamentos/rescisao', 'beneficios/operadoras', 'cadastro/importacao', 'convencoes'],
  gerar: (hoje, acervo) => pedidosDeExemplo(hoje, acervo).flatMap(um => documentosDoExemplo(um, hoje)),
}
