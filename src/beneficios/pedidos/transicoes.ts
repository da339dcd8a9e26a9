/*
 * Decides whether a benefit order may take its next step and, if so, which header fields change.
 * The functions first test the order's state, then what the user typed, and hand back either the
 * refusal from `recusar` or the result of `movimento`, which gets the action name, the author and
 * the changed fields. The main path runs from conferencia through the approval queue to aprovado,
 * enviado, creditado and encerrado; cancelling and reopening leave it. The queue is not a state of
 * its own but the `emAprovacao` flag, so changes of state that leave preparation or return to it
 * also reset that flag.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { decimalDosCentavos } from '@/data/texto/dinheiro'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { motivoEscrito, nadaACarregar, pedidoEmPreparo } from './estados'
import { emConferencia, movimento, naFila, type ResultadoDaTransicao, recusar } from './movimento'
import { FORMAS_DE_PAGAMENTO } from './prazos'
import type { ArquivoDoPedido, Autoria, CabecalhoDoPedido, DadosDoEnvio } from './tipos'

/**
 * Entering the queue asks only for `emAprovacao` to be turned on; `estado` is not in the change,
 * so the order is still in conferencia while it waits.
 */
export function enviarParaAprovacao(pedido: CabecalhoDoPedido, autoria: Autoria): ResultadoDaTransicao {
  if (!emConferencia(pedido)) return recusar('Só um pedido em conferência vai para a aprovação.')
  // Matched by uid against `preparadores`, so having the same name as a preparer is not enough.
  if (!pedido.preparadores.includes(autoria.porUid))
    return recusar('Quem manda para a aprovação é quem preparou o pedido.')
  return movimento(pedido, 'enviar-para-aprovacao', autoria, { emAprovacao: true })
}

/**
 * Takes the order out of the queue without asking for a new `estado`, so the preparers can correct
 * it and call `enviarParaAprovacao` again.
 */
export function devolverPedido(pedido: CabecalhoDoPedido, motivo: string, autoria: Autoria): ResultadoDaTransicao {
  if (!naFila(pedido)) return recusar('Só se devolve o que está na fila de aprovação.')
  if (!motivoEscrito(motivo))
    return recusar('Diga por que está devolvendo (pelo menos 10 letras): quem preparou precisa saber o que corrigir.')
  return movimento(pedido, 'devolver', autoria, { emAprovacao: false }, { motivo })
}

/** Quem pode, e se há travas, diz `podeAprovarPedido`. */
export function aprovarPedido(pedido: CabecalhoDoPedido, autoria: Autoria): ResultadoDaTransicao {
  if (!naFila(pedido)) return recusar('Só se aprova o que está na fila de aprovação.')
  // Uid, name and instant are written together here, and `reabrirPedido` clears the same three; a
  // field added to one has to be added to the other.
  const aprovacao = { aprovadoPorUid: autoria.porUid, aprovadoPorNome: autoria.porNome, aprovadoEm: autoria.em }
  return movimento(pedido, 'aprovar', autoria, { estado: 'aprovado', emAprovacao: false, ...aprovacao })
}

/**
 * Adds a file to the history and leaves `estado` alone, so it can run more than once, including
 * after the order was sent.
 */
export function registrarArquivoDoPedido(
  pedido: CabecalhoDoPedido,
  gerado: Omit<ArquivoDoPedido, 'porNome' | 'em'>,
  autoria: Autoria,
): ResultadoDaTransicao {
  if (pedido.estado !== 'aprovado' && pedido.estado !== 'enviado') return recusar('O arquivo sai do pedido aprovado.')
  const { nome, totalCentavos, hash } = gerado
  const arquivo = { ...gerado, porNome: autoria.porNome, em: autoria.em }
  // The trail carries only the first 12 characters of the hash, enough to tell files apart by eye;
  // the whole hash stays in `arquivos`.
  const motivo = `${nome} · ${decimalDosCentavos(totalCentavos)} · ${hash.slice(0, 12)}`
  return movimento(
    pedido,
    'registrar-arquivo',
    autoria,
    { arquivos: [...(pedido.arquivos ?? []), arquivo] },
    { motivo },
  )
}

/**
 * A field holds false when it is fine and a message when it is not. `Object.hasOwn` keeps
 * inherited names such as "toString" from passing as a payment method. A due date followed by a
 * time is judged by its first ten characters, the same cut `marcarEnviado` stores.
 */
export const errosDoEnvio = ({ numeroOperadora, formaPagamento, vencimento }: DadosDoEnvio) => ({
  numeroOperadora: !numeroOperadora.trim() && 'Informe o número do pedido na operadora.',
  formaPagamento: !Object.hasOwn(FORMAS_DE_PAGAMENTO, formaPagamento) && 'Escolha a forma de pagamento.',
  vencimento: !ehDiaIso(vencimento.slice(0, 10)) && 'Informe a data de vencimento do pagamento.',
})

/**
 * Nothing is trimmed or cut here, because `marcarCreditado` stores the day exactly as it came.
 */
export const errosDoCredito = (dia: Dia) => ({
  dia: !/^\d{4}-\d{2}-\d{2}$/.test(dia) && 'Informe a data em que o crédito caiu.',
})

export function marcarEnviado(pedido: CabecalhoDoPedido, dados: DadosDoEnvio, autoria: Autoria): ResultadoDaTransicao {
  if (pedido.estado !== 'aprovado') return recusar('Só se marca como enviado um pedido aprovado.')
  // An order with nothing to load never becomes enviado; `encerrarPedido` takes it straight from
  // aprovado.
  if (nadaACarregar(pedido))
    return recusar('O saldo dos cartões cobre o pedido inteiro: não há o que enviar. Encerre o pedido.')
  const { formaPagamento } = dados
  const numeroOperadora = dados.numeroOperadora.trim()
  const vencimento = dados.vencimento.slice(0, 10)
  const erro = primeiroErro(errosDoEnvio(dados))
  if (erro) return recusar(erro)
  const envio = { numeroOperadora, formaPagamento, vencimento, ...autoria }
  const motivo = `pedido ${numeroOperadora} · ${formaPagamento} · vence ${vencimento}`
  return movimento(pedido, 'marcar-enviado', autoria, { estado: 'enviado', envio }, { motivo })
}

/**
 * `creditadoEm` is the day the credit landed, as informed; the instant it was recorded is the one
 * in `autoria`.
 */
export function marcarCreditado(pedido: CabecalhoDoPedido, dia: Dia, autoria: Autoria): ResultadoDaTransicao {
  if (pedido.estado !== 'enviado') return recusar('Só se marca como creditado um pedido enviado.')
  const erro = primeiroErro(errosDoCredito(dia))
  if (erro) return recusar(erro)
  const motivo = `creditado em ${dia}`
  return movimento(pedido, 'marcar-creditado', autoria, { estado: 'creditado', creditadoEm: dia }, { motivo })
}

export const encerrarPedido = (pedido: CabecalhoDoPedido, autoria: Autoria): ResultadoDaTransicao =>
  pedido.estado === 'creditado' ||
  pedido.estado === 'conciliado' ||
  (pedido.estado === 'aprovado' && nadaACarregar(pedido))
    ? movimento(pedido, 'encerrar', autoria, { estado: 'encerrado' })
    : recusar('Só se encerra um pedido creditado.')

/**
 * `envio` is tested apart from `estado`: reopening a sent order brings it back to conferencia
 * without asking for `envio` to be cleared, and while that record is there cancelling stays
 * refused.
 */
export const aindaSeCancela = (pedido: CabecalhoDoPedido): boolean =>
  !pedido.envio && (pedidoEmPreparo(pedido) || pedido.estado === 'aprovado')

export function cancelarPedido(pedido: CabecalhoDoPedido, motivo: string, autoria: Autoria): ResultadoDaTransicao {
  if (!aindaSeCancela(pedido))
    return recusar(
      'Pedido que já foi enviado à operadora não se cancela: o dinheiro já foi pedido a ela. Acerte com a operadora e no mês seguinte.',
    )
  if (!motivoEscrito(motivo)) return recusar('Diga por que está cancelando (pelo menos 10 letras).')
  return movimento(pedido, 'cancelar', autoria, { estado: 'cancelado', emAprovacao: false }, { motivo })
}

export function reabrirPedido(
  pedido: CabecalhoDoPedido,
  { motivo, ehAprovador }: { motivo: string; ehAprovador: boolean },
  autoria: Autoria,
): ResultadoDaTransicao {
  // From aprovado, `ehAprovador` makes no difference; it counts only once the order was sent, and
  // the caller has to work it out.
  if (pedido.estado !== 'aprovado' && pedido.estado !== 'enviado')
    return recusar('Só se reabre um pedido aprovado ou enviado.')
  if (pedido.estado === 'enviado' && !ehAprovador)
    return recusar(
      'Reabrir um pedido já enviado à operadora é de quem aprova (Admin, Financeiro ou a permissão "Aprovar pedido de benefício").',
    )
  if (!motivoEscrito(motivo)) return recusar('Diga por que está reabrindo (pelo menos 10 letras).')
  // With the approval wiped and the order back in conferencia, it must pass through
  // `enviarParaAprovacao` and `aprovarPedido` again before `marcarEnviado` accepts it.
  const semAprovacao = { aprovadoPorUid: null, aprovadoPorNome: null, aprovadoEm: null }
  return movimento(
    pedido,
    'reabrir',
    autoria,
    { estado: 'conferencia', emAprovacao: false, ...semAprovacao },
    { motivo },
  )
}
