/*
 * Gives the screen the state of a payroll's batch and the actions to prepare, cancel and launch
 * it. Four readings come in, the batch, the benefit orders, the month's accounts and the accounts
 * of those orders, and the bridge is calculated once all are ready. Preparing and cancelling go
 * through gravar; launching has its own path because it returns a board to show. All three share
 * the busy flag.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { useMemo, useState } from 'react'
import { coberturaDosPedidos, idDaContaDoPedido } from '@/beneficios/pagar/contaDoPedidoBeneficio'
import { usePedidos } from '@/beneficios/pedidos/usePedidos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { ContextoDaFolha } from '../calculo/contexto'
import type { FolhaFechada } from '../folhaFechada'
import { conferirFolhaNosLivros, contasDaFolha } from './folhaNosLivros'
import { coberturaPelasContas, lancarNoContasAPagar, type QuadroDoLancamento } from './lancarNoContasAPagar'
import { mudarLote } from './mudarLote'
import { novoPedidoDaFolha, type PedidoDaFolha } from './pedidoDaFolha'
import { ponteDaFolha } from './ponteDaFolha'

export function useLoteDaFolha(contexto: ContextoDaFolha, fechada: FolhaFechada) {
  const { ator } = useAuth()
  const notificar = useToast()
  const { id, competencia, empresaId } = fechada
  // The batch has the same id as the closing, so there is one per closed payroll.
  const lote = useDoc<PedidoDaFolha & { id: string }>('folha_pedidos', id)
  const pedidos = usePedidos([['competencia', '==', competencia]])
  const doMes = useColecaoConferida('despesas', onde('competenciaFolha', '==', competencia))
  const idsDosPedidos = pedidos.data.map(pedido => idDaContaDoPedido(pedido.id))
  // With no orders there are no ids to look for, and the query goes to no collection instead of
  // using 'in' with an empty list.
  const dosPedidos = useColecaoConferida(
    idsDosPedidos.length ? 'despesas' : semColecao,
    onde(CAMPO_ID, 'in', idsDosPedidos),
  )
  const [ocupado, setOcupado] = useState(false)
  const [quadro, setQuadro] = useState<QuadroDoLancamento | null>(null)
  const { carregando, erro } = juntarLeituras(lote, pedidos, doMes, dosPedidos)
  const pronto = !carregando && !erro
  const leOsLivros = !doMes.semAcesso
  const ponte = useMemo(() => {
    if (!pronto) return null
    // Whoever can read the books gets the coverage from the accounts of the orders; without that
    // access, it comes from the orders alone.
    const cobertos = leOsLivros
      ? coberturaPelasContas(pedidos.data, competencia, mapaPorId(dosPedidos.data))
      : coberturaDosPedidos(pedidos.data, competencia)
    return ponteDaFolha({ fechada, cobertos })
  }, [pronto, leOsLivros, fechada, competencia, pedidos.data, dosPedidos.data])
  const contas = contasDaFolha(fechada, doMes.data)
  // Either sign is enough: accounts of this payroll in the books, or the batch marked as launched.
  const foiLancada = contas.length > 0 || lote.data?.estado === 'lancado'
  // Null means there was nothing to compare, not that the books agree.
  const nosLivros = ponte && leOsLivros && foiLancada ? conferirFolhaNosLivros(ponte, contas) : null
  const quem = (area: string) => ator?.nome || ator?.email || area

  // Receives a write already under way. A failure becomes an error notice instead of a rejection,
  // so the busy flag is released in both cases.
  async function gravar(gravacao: Promise<unknown>, feito: string, acao: string) {
    setOcupado(true)
    await gravacao.then(
      () => notificar(feito),
      falha => notificar(mensagemDeErro(falha, acao), 'error'),
    )
    setOcupado(false)
  }

  function preparar() {
    // Until the readings are ready there is no total to record, and the request does nothing.
    if (!ponte) return
    const { despesas, totalCentavos } = ponte
    const novo = novoPedidoDaFolha({
      competencia,
      quantos: despesas.length,
      totalCentavos,
      por: quem('DP'),
      em: agoraEmISO(),
    })
    const feito = 'Preparado. O Financeiro vê este lote na mesma tela e confirma.'
    // The batch goes along as it was seen on screen, so a change made by someone else meanwhile
    // makes the write fail instead of being overwritten.
    return gravar(mudarLote(id, lote.data, { ...novo, empresaId }), feito, 'preparar o lote da folha')
  }

  function cancelar() {
    const marca = { estado: 'cancelado', canceladoPor: quem('DP'), canceladoEm: agoraEmISO() } as const
    return gravar(mudarLote(id, lote.data, marca), 'Pedido cancelado.', 'cancelar o lote da folha')
  }

  async function lancar() {
    setOcupado(true)
    setQuadro(null)
    // In the map of names the posts of the context come after those of the closing, so the current
    // name replaces the frozen one; a post missing from the context keeps the name it had at
    // closing.
    const desfecho = await lancarNoContasAPagar({
      fechada,
      fechadas: contexto.fechadas,
      lote: lote.data,
      nomeDoPosto: new Map([
        ...fechada.linhas.map(({ postoId, postoNome }) => [postoId ?? '', postoNome] as const),
        ...[...contexto.postos.values()].map(({ id, nome }) => [id, nome] as const),
      ]),
      nomeDaEmpresa: outra => contexto.empresas.find(({ id }) => id === outra)?.nome ?? 'outra empresa',
      fechadoAte: contexto.config.fechadoAte,
      feriadosExtras: contexto.config.feriadosExtras,
      quem: quem('Financeiro'),
      confirmar: pedirConfirmacao,
    })
    setOcupado(false)
    // Without an outcome the board stays empty and no notice is shown.
    setQuadro(desfecho?.quadro ?? null)
    if (desfecho) notificar(desfecho.frase, desfecho.deuCerto ? 'success' : 'error')
  }

  return { lote: lote.data, ponte, nosLivros, erro, ocupado, quadro, preparar, cancelar, lancar }
}
