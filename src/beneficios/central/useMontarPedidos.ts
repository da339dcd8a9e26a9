/*
 * Sends the proposals to the server one at a time and gathers the ids of the drafts created and of
 * those it reports as repeated. If at least one draft is new, it shows the count, closes the
 * window and navigates; otherwise the run ends as an error with its reason.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { FormaDePagamento } from '../operadoras/fornecedoras'
import type { AvulsoDoPedido, PropostaDoPedido } from '../pedidos/tipos'
import { LISTA_DOS_PEDIDOS, linkDoPedido } from './enderecos'

const montarNoServidor =
  noServidor<typeof import('../pedidos/servidor/beneficioPedidoMontar.funcao')>('beneficioPedidoMontar')

const NADA_PARA_MONTAR = 'Nada para montar: o direito do mês de todos já foi comprado, ou falta escolher a fornecedora.'
const JA_EM_RASCUNHO = 'Nada novo para montar: um rascunho igual já espera a conferência.'

const MENSAL = {
  feitos: 'pedido(s) em rascunho. Confira e congele cada um para mandar à aprovação.',
  acao: 'montar o pedido',
  lista: LISTA_DOS_PEDIDOS,
}
const AVULSO = {
  feitos: 'pedido(s) avulso(s) em rascunho. Abra cada um, confira e congele; outra pessoa aprova.',
  acao: 'montar o pedido avulso',
  lista: `${LISTA_DOS_PEDIDOS}?tipo=avulso`,
}

interface Montagem {
  forma: FormaDePagamento
  /** Só as pessoas das propostas, e não todas as da empresa. */
  selecao: boolean
  avulso?: AvulsoDoPedido
}

/** A página só diz o que comprar: os valores e o número do pedido saem do servidor. */
export function useMontarPedidos(aoFechar?: () => void) {
  const navegar = useNavigate()
  // One id for as long as the component is mounted. Sending the same proposal again with the same
  // number of lines and total repeats its chave, while a different total gives another.
  const [chaveDaJanela] = useState(novoId)
  const { gravar, gravando: montando } = useGravacao()

  async function montar(propostas: readonly PropostaDoPedido[], { forma, selecao, avulso }: Montagem) {
    const textos = avulso ? AVULSO : MENSAL
    // Kept outside montarUmAUm so that parou can still count what was created before a failure.
    const feitos: string[] = []
    const repetidos: string[] = []
    async function montarUmAUm() {
      for (const { chave, competencia, beneficio, empresaId, operadora, linhas, totalCentavos } of propostas) {
        // VT may go without an operadora; VR and VA are skipped until one is chosen.
        if (!linhas.length || (beneficio !== 'VT' && !operadora)) continue
        const resposta = await montarNoServidor({
          chave: [chaveDaJanela, chave, linhas.length, totalCentavos].join('_'),
          competencia,
          beneficio,
          empresaId,
          operadora,
          forma,
          avulso: avulso ?? null,
          pessoasIds: selecao ? linhas.map(({ funcionarioId }) => funcionarioId) : null,
        })
        feitos.push(...resposta.ids)
        repetidos.push(...resposta.repetidos)
      }
      // Repeated drafts alone count as nothing new, but a single new id is enough for success.
      if (!feitos.length) throw new Error(repetidos.length ? JA_EM_RASCUNHO : NADA_PARA_MONTAR)
      return `${feitos.length} ${textos.feitos}`
    }
    // If two drafts were created and the third call fails, the message says 2 were made; with
    // none, the original error passes unchanged.
    const parou = (erro: unknown) => {
      if (!feitos.length) throw erro
      throw new Error(`Montei ${feitos.length} e parei. ${mensagemDeErro(erro, textos.acao)}`, { cause: erro })
    }
    // When gravar does not succeed, the window stays open and nobody is taken elsewhere.
    if (!(await gravar(() => montarUmAUm().catch(parou), textos.acao))) return
    aoFechar?.()
    await navegar(feitos.length === 1 ? linkDoPedido(feitos[0]!) : textos.lista)
  }
  return { montar, montando }
}
