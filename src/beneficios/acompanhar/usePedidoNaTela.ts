/*
 * Gives the pedido screen its data and the single path by which it changes the pedido. Two
 * readings feed it: the frozen lines, and a server preview of how the pedido stands today. mover
 * sends an action to the server through trabalhar, which handles the busy flag and failures, and
 * turns the answer into a notice. Some refusals also trigger a new preview, because what the
 * screen showed may be out of date.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { EntradaDe } from '@nuvem/servidor/funcoes/funcao'
import { useState } from 'react'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useToast } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { pedidoSeConfere } from '../pedidos/estados'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { useLinhasDoPedido } from '../pedidos/usePedidos'

type Acao = typeof import('../pedidos/servidor/beneficioPedidoAcao.funcao')
/**
 * The conditional applies Omit to each member of the union separately. A plain Omit would keep
 * just the keys common to all actions, and avisos would be lost from ciente.
 */
type SemOPedido<E> = E extends unknown ? Omit<E, 'pedidoId' | 'linhasVersao'> : never
export type Movimento = SemOPedido<EntradaDe<Acao['default']>>

const beneficioPedidoAcao = noServidor<Acao>('beneficioPedidoAcao')
const beneficioPedidoPrevia =
  noServidor<typeof import('../pedidos/servidor/beneficioPedidoPrevia.funcao')>('beneficioPedidoPrevia')

/**
 * The first phrase completes an error message, the second announces success. The Record makes a
 * new action without phrases a compile error.
 */
const FRASES: Record<Movimento['acao'], [fazia: string, feito: string]> = {
  'editar-rascunho': ['mudar a forma de pagamento', 'mudou a forma de pagamento'],
  congelar: ['congelar as linhas', 'conferiu e congelou as linhas'],
  ajustar: ['ajustar a pessoa', 'ajustou uma pessoa à mão'],
  'liberar-direito': ['liberar a compra', 'liberou compra acima do direito do mês'],
  ciente: ['dar ciente', 'deu ciente nos avisos'],
  'enviar-para-aprovacao': ['enviar para aprovação', 'mandou para a aprovação'],
  devolver: ['devolver o pedido', 'devolveu para a conferência'],
  aprovar: ['aprovar o pedido', 'aprovou o pedido'],
  'marcar-enviado': ['marcar como enviado', 'marcou como enviado à operadora'],
  'marcar-creditado': ['marcar como creditado', 'marcou o crédito nos cartões'],
  encerrar: ['encerrar o pedido', 'encerrou o pedido'],
  cancelar: ['cancelar o pedido', 'cancelou o pedido'],
  reabrir: ['reabrir o pedido', 'reabriu o pedido'],
}

const JULGAM_O_DE_HOJE: readonly Movimento['acao'][] = ['liberar-direito', 'ciente', 'enviar-para-aprovacao', 'aprovar']

/** As linhas, o que o servidor acha delas hoje, e o caminho de todo movimento. */
export function usePedidoNaTela(pedido: CabecalhoDoPedido) {
  const { id: pedidoId, linhasVersao, estado, emAprovacao, formaPagamento } = pedido
  // The hook takes a signed-in actor for granted.
  const ator = useAuth().ator!
  const notify = useToast()
  const [ocupado, setOcupado] = useState(false)
  const [leituras, setLeituras] = useState(0)
  const congeladas = useLinhasDoPedido(pedido)
  // Any change in these values makes a new key and so a new reading; leituras is there to force
  // one when the pedido itself hasn't changed.
  const chave = [pedidoId, linhasVersao, estado, emAprovacao, formaPagamento, leituras].join()
  const { atual } = useLeitura(pedidoSeConfere(pedido) ? chave : null, () => beneficioPedidoPrevia({ pedidoId }))
  const previa = atual?.valor
  // Sends the version of the lines the user has actually seen, which may differ from the one in
  // the header.
  const versaoVista = congeladas.lidas?.versao ?? linhasVersao
  const conferirDeNovo = () => setLeituras(n => n + 1)

  /** Ocupa a tela e põe em palavras a falha; nulo quando falhou. */
  async function trabalhar<T>(fazia: string, trabalho: () => Promise<T>): Promise<T | null> {
    setOcupado(true)
    try {
      return await trabalho()
    } catch (erro) {
      notify(mensagemDeErro(erro, fazia), 'error')
      return null
    } finally {
      setOcupado(false)
    }
  }

  async function mover(movimento: Movimento): Promise<boolean> {
    const [fazia, feito] = FRASES[movimento.acao]
    const resposta = await trabalhar(fazia, () =>
      beneficioPedidoAcao({ ...movimento, pedidoId, linhasVersao: versaoVista }),
    )
    // Three outcomes: accepted, refused with a motivo, or null after an exception. For null
    // nothing is said here, since trabalhar has already shown the error.
    if (resposta?.ok) notify(movimento.acao === 'ciente' ? `ciente de ${movimento.avisos.length} aviso(s)` : feito)
    else if (resposta) {
      notify(resposta.motivo, 'error')
      // A recusa pode vir de uma trava ou de um aviso que surgiu depois de a tela abrir.
      if (!linhasVersao || JULGAM_O_DE_HOJE.includes(movimento.acao)) conferirDeNovo()
    }
    // True only when the server accepted, so a caller can keep a form open after a refusal or a
    // failure.
    return !!resposta?.ok
  }

  return {
    pedido,
    ator,
    ocupado,
    mover,
    trabalhar,
    conferirDeNovo,
    congeladas: congeladas.data,
    /** No rascunho, as de hoje. */
    listas: congeladas.lidas ?? previa?.deHoje ?? null,
    /** O rascunho guarda os do dia em que foi montado; o que se congela é o de hoje. */
    totais: previa?.totaisDeHoje ?? pedido.totais,
    conferido: !!previa,
    semAbatimento: previa?.semAbatimento,
    travas: previa?.travas ?? [],
    avisos: previa?.avisos ?? [],
    diferencas: previa?.diferencas ?? [],
    erro: congeladas.erro ?? atual?.erro ?? null,
  }
}

export type PedidoNaTela = ReturnType<typeof usePedidoNaTela>
