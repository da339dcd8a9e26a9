/*
 * Runs one action on an existing benefit order, from editing the draft to closing or reopening it.
 * The input names the action and the version of the lines the user saw; the handler checks the
 * right to that action, opens the order inside a transaction, compares versions and lets decidir
 * choose the transition. Transitions return either a refusal or the changes to write, and
 * gravarMovimento is reached only with the latter. Actions that depend on current numbers
 * recalculate them in the same transaction before deciding.
 */
import { proximaTarefa } from '@nuvem/cliente/tarefas'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { umId } from '@/data/servidor/umId'
import type { Ator } from '@/sessao/permissoes/ator'
import { outrosPedidosDaPessoa } from '../direito'
import { type Recusa, type ResultadoDaTransicao, recusar } from '../movimento'
import {
  ajustarPessoa,
  congelarPedido,
  darCiente,
  escolherFormaDePagamento,
  liberarAcimaDoDireito,
  SEM_PERMISSAO_DE_LIBERAR,
} from '../preparo'
import {
  adminAprovaOProprio,
  aprovaPedidos,
  liberaAcimaDoDireito,
  movePedidos,
  podeAprovarPedido,
  preparaPedidos,
  SO_QUEM_APROVA,
} from '../quemPode'
import {
  aprovarPedido,
  cancelarPedido,
  devolverPedido,
  encerrarPedido,
  enviarParaAprovacao,
  marcarCreditado,
  marcarEnviado,
  reabrirPedido,
} from '../transicoes'
import { avisosSemCiente, faltaParaAAprovacao, travasDoPedido } from '../travasEAvisos'
import { calcularOPedidoDeHoje, conferirOPedido } from './conferir'
import { pedidosDoAmbiente } from './guarda'
import { abrirPedido, autoriaDe, gravarMovimento, type PedidoAberto } from './mover'

const texto = z.string().max(1_000)
const forma = z.enum(['boleto', 'pix', 'saldo'])
/**
 * Gives every action the same envelope, so the version check in the handler works without knowing
 * which action came.
 */
const acao = <A extends string, D extends z.ZodRawShape>(nome: A, dados: D) =>
  z.object({ pedidoId: umId, linhasVersao: z.number().int(), acao: z.literal(nome), ...dados })

/**
 * The acao literal selects the shape, which lets each case of the switch see its own fields
 * already typed.
 */
const entrada = z.discriminatedUnion('acao', [
  acao('editar-rascunho', { forma }),
  /** Também refaz a conferência, e aí pede o motivo. */
  acao('congelar', { motivo: texto.nullish() }),
  acao('ajustar', {
    funcionarioId: umId,
    paraCentavos: z.number().nullish(),
    paraDias: z.number().nullish(),
    justificativa: texto,
  }),
  /** A trava e os avisos vêm como a pessoa os leu: é disso que ela responde. */
  acao('liberar-direito', { funcionarioId: umId, motivo: texto, trava: z.string() }),
  acao('ciente', { avisos: z.array(z.object({ chave: z.string(), texto: z.string() })) }),
  acao('enviar-para-aprovacao', {}),
  acao('devolver', { motivo: texto }),
  acao('aprovar', {}),
  acao('marcar-enviado', { numeroOperadora: z.string().max(80), formaPagamento: forma, vencimento: z.string() }),
  acao('marcar-creditado', { dia: z.string() }),
  acao('encerrar', {}),
  acao('cancelar', { motivo: texto }),
  acao('reabrir', { motivo: texto }),
])

type Entrada = z.output<typeof entrada>
/**
 * A test and the sentence shown when it fails, kept together so that the refusal matches the rule
 * applied.
 */
type Direito = [tem: (ator: Ator) => boolean, recusa: string]

const PREPARA: Direito = [preparaPedidos, 'Só Admin e RH preparam pedido de benefício.']
const APROVA: Direito = [aprovaPedidos, SO_QUEM_APROVA]
const MOVE: Direito = [movePedidos, 'Só quem prepara ou aprova pedidos de benefício pode fazer isto.']

/**
 * Typed as a Record over the action names: adding an action to the input without deciding who may
 * do it does not compile.
 */
const QUEM_FAZ: Record<Entrada['acao'], Direito> = {
  'editar-rascunho': PREPARA,
  congelar: PREPARA,
  ajustar: PREPARA,
  ciente: PREPARA,
  'enviar-para-aprovacao': PREPARA,
  devolver: APROVA,
  aprovar: APROVA,
  'marcar-enviado': MOVE,
  'marcar-creditado': MOVE,
  encerrar: MOVE,
  cancelar: MOVE,
  reabrir: MOVE,
  'liberar-direito': [liberaAcimaDoDireito, SEM_PERMISSAO_DE_LIBERAR],
}

/**
 * Chooses the outcome without saving it; the caller writes the result. Everything it reads goes
 * through the transaction or the settings of the actor's own organisation.
 */
async function decidir(
  dados: Entrada,
  aberto: PedidoAberto,
  t: Transacao,
  { banco, ator, trabalhos }: Contexto,
): Promise<ResultadoDaTransicao> {
  const { pedido, linhas } = aberto
  const autoria = autoriaDe(ator)
  const leitura = { banco, de: t, ambiente: ator.orgId, trabalhos }
  // The merge is shallow: stored fields win over the defaults, and a stored compras replaces the
  // default one whole rather than field by field.
  const config = { ...PARAMETROS_DO_DP_PADRAO, ...(await banco.ler<ParametrosDoDp>(`orgs/${ator.orgId}/config/dp`)) }
  switch (dados.acao) {
    case 'editar-rascunho': {
      // Frozen lines win when they exist. A draft that has none is calculated on the spot, because
      // the credit rules of its lines are needed to work out dates for the payment form.
      const valem = linhas ?? (await calcularOPedidoDeHoje(leitura, aberto)).proposta
      const creditos = valem.linhas.map(({ credito }) => credito)
      return escolherFormaDePagamento(pedido, { ...dados, creditos, config }, autoria)
    }
    case 'congelar': {
      const { base, pedido: inteiro, ...deHoje } = await calcularOPedidoDeHoje(leitura, aberto)
      // Freezing takes the settings in force for the order's month, not the general ones read
      // above. deHoje is spread after dados, so freshly calculated values prevail.
      return congelarPedido(inteiro, { ...dados, ...deHoje, config: base.noMes(pedido.competencia).config }, autoria)
    }
    case 'ajustar':
      return ajustarPessoa(pedido, { ...dados, linhas, config }, autoria)
    case 'liberar-direito': {
      const doMes: ['competencia', '==', string] = ['competencia', '==', pedido.competencia]
      // Only this person's orders in the month are read, since the entitlement is shared among all
      // of them.
      const dela = await pedidosDoAmbiente(t, ator.orgId).pedidos([doMes], dados.funcionarioId)
      // The check is narrowed to this person's lines and nobody outside the order, so other
      // people's locks do not get in the way of this release.
      const daLinha = linhas?.linhas.filter(linha => linha.funcionarioId === dados.funcionarioId) ?? []
      const travas = travasDoPedido({ pedido, linhas: { linhas: daLinha, foraDoPedido: [] }, pedidos: dela })
      // The release answers for the exact text that was read. If the screen said 2 days over and
      // another order has since made it 3, the texts differ and the release is refused. Locks not
      // tied to a person are skipped.
      if (travas.some(({ funcionarioId, texto }) => funcionarioId && texto !== dados.trava))
        return recusar('Os números mudaram enquanto você os lia. Leia os de agora antes de liberar.')
      const outros = outrosPedidosDaPessoa(pedido, dela)(dados.funcionarioId)
      const podeLiberar = liberaAcimaDoDireito(ator)
      return liberarAcimaDoDireito(pedido, { ...dados, linhas, config, outros, podeLiberar }, autoria)
    }
    case 'ciente': {
      const { avisos } = await conferirOPedido(leitura, aberto)
      const aindaDiz = ({ chave, texto }: (typeof dados.avisos)[number]) =>
        avisos.some(aviso => aviso.chave === chave && aviso.texto === texto)
      // Key and text must both match a current notice, so an acknowledgement given for old figures
      // is not recorded against new ones. Notices that appeared since are not compared here.
      if (!dados.avisos.every(aindaDiz))
        return recusar('Os avisos mudaram enquanto você os lia. Leia os de agora e dê ciente deles.')
      return darCiente(pedido, dados.avisos, autoria)
    }
    case 'enviar-para-aprovacao': {
      // The state is tested first, which spares the costly recalculation when the order could not
      // be sent anyway. The result is held back until locks and unacknowledged notices are
      // counted.
      const envio = enviarParaAprovacao(pedido, autoria)
      if (!envio.ok) return envio
      const { travas, avisos } = await conferirOPedido(leitura, aberto)
      const falta = faltaParaAAprovacao(travas.length, avisosSemCiente(pedido, avisos).length)
      return falta ? recusar(falta) : envio
    }
    case 'aprovar': {
      const aprovacao = aprovarPedido(pedido, autoria)
      if (!aprovacao.ok) return aprovacao
      const { travas } = await conferirOPedido(leitura, aberto)
      // Locks come from the recalculation just made, not from what was stored when the order was
      // sent, so a change since then can still stop the approval.
      const { pode, motivo } = podeAprovarPedido(pedido, ator, travas, {
        adminAprovaOProprio: adminAprovaOProprio(config),
      })
      return pode ? aprovacao : recusar(motivo)
    }
    case 'devolver':
      return devolverPedido(pedido, dados.motivo, autoria)
    case 'marcar-enviado':
      return marcarEnviado(pedido, dados, autoria)
    case 'marcar-creditado':
      return marcarCreditado(pedido, dados.dia, autoria)
    case 'encerrar':
      return encerrarPedido(pedido, autoria)
    case 'cancelar':
      return cancelarPedido(pedido, dados.motivo, autoria)
    case 'reabrir':
      return reabrirPedido(pedido, { ...dados, ehAprovador: aprovaPedidos(ator) }, autoria)
  }
}

export default funcao({
  entrada,
  // A wide first gate: anyone who could do at least one of the actions. The right to the specific
  // action is tested inside, once the input is known.
  quem: ator => movePedidos(ator) || liberaAcimaDoDireito(ator),
  async executar(dados, contexto): Promise<{ ok: true } | Recusa> {
    const [tem, recusa] = QUEM_FAZ[dados.acao]
    // A missing right is thrown as an error, whereas a refusal by the order's state or numbers is
    // returned as a normal answer with its reason.
    if (!tem(contexto.ator)) throw new ErroDaNuvem('permission-denied', recusa)
    return contexto.banco.transacao(async t => {
      const aberto = await abrirPedido(contexto, t, dados.pedidoId)
      // Guards against acting on lines someone else has changed: a screen opened at version 3 is
      // refused once the order is at 4. The comparison sits inside the transaction, so it uses the
      // order that decidir will receive.
      if (aberto.pedido.linhasVersao !== dados.linhasVersao)
        return recusar('As linhas deste pedido mudaram enquanto você olhava. Confira os valores novos e tente de novo.')
      const resultado = await decidir(dados, aberto, t, contexto)
      if (!resultado.ok) return resultado
      // Repartir e gravar as linhas de milhares de pessoas é outro fôlego.
      await proximaTarefa()
      await gravarMovimento(t, contexto.ator, aberto, resultado.escrita)
      return { ok: true as const }
    })
  },
})
