import { useState } from 'react'
import { paraMs } from '@/data/calendario/fuso'
import { dataHoraBrAs, diaBr, mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { useControlesDoFaturamento } from '../fechamento/useControlesDoFaturamento'
import { MINIMO_DO_MOTIVO, NINGUEM_APROVA_O_PROPRIO, vencimentoPedido } from './alcadaDoFaturamento'
import { type ContextoDaExecucao, executarPedidoAprovado } from './executarPedidoAprovado'
import { recusarPedidoDoFaturamento, retirarPedidoDoFaturamento } from './pedidos'
import { type PedidoDeAprovacaoDoFaturamento as Pedido, type Quem, ROTULOS_DA_ACAO } from './tipos'

const textosDe = (lista: unknown): string[] => (Array.isArray(lista) ? lista.filter(um => typeof um === 'string') : [])

/** Cada decisão responde o aviso do que fez; nada, se a pessoa desistiu. */
const decisoesDe = (pedido: Pedido, quem: Quem, contexto: ContextoDaExecucao) => ({
  async aprovar() {
    const confirmou = await pedirConfirmacao({
      titulo: 'Aprovar o pedido?',
      mensagem: `${pedido.descricao}. Aprovado, vale na hora.`,
      detalhes: [
        { rotulo: 'O que acontece', valor: efeitoDoPedido(pedido) },
        { rotulo: 'Valor', valor: formatarCentavos(pedido.valorCentavos) },
        { rotulo: 'Pedido por', valor: pedido.porNome },
      ],
      confirmar: 'Aprovar e executar',
    })
    return confirmou ? executarPedidoAprovado(pedido, quem, contexto) : null
  },
  async recusar() {
    const motivo = await pedirTexto({
      titulo: 'Recusar o pedido?',
      mensagem: pedido.descricao,
      rotulo: 'Motivo da recusa',
      minimo: MINIMO_DO_MOTIVO,
      tom: 'perigo',
      confirmar: 'Recusar o pedido',
    })
    if (motivo === null) return null
    await recusarPedidoDoFaturamento(pedido.id, motivo, quem)
    return 'Pedido recusado.'
  },
  async retirar() {
    await retirarPedidoDoFaturamento(pedido.id, quem)
    return 'Pedido retirado.'
  },
})

/** A descrição é texto de quem pediu; isto é o que o servidor vai fazer. */
const efeitoDoPedido = ({ acao, dados }: Pedido): string =>
  acao === 'cancelar-fatura' ? `${dados?.exclusao === true ? 'Excluir' : 'Cancelar'} fatura` : ROTULOS_DA_ACAO[acao]

function LinhaDoPedido({ pedido, quem, ...contexto }: { pedido: Pedido; quem: Quem } & ContextoDaExecucao) {
  const [falha, setFalha] = useState('')
  const { gravar, gravando } = useGravacao({ frase: mensagemDeErroDaFatura, mostrarErro: setFalha })
  const { aprovar, recusar, retirar } = decisoesDe(pedido, quem, contexto)
  const pendente = pedido.status === 'pendente'
  const proprio = pedido.porUid === quem.uid

  const botao = (rotulo: string, decidir: () => Promise<string | null>) => (
    <Botao variante="escritorio" disabled={gravando} onClick={() => gravar(decidir, 'a decisão do pedido')}>
      {rotulo}
    </Botao>
  )

  return (
    <li className="flex flex-wrap items-start gap-x-4 gap-y-2 py-3 text-sm last:pb-0">
      <div className="min-w-0 flex-1 basis-72 break-words">
        <p className="font-medium text-slate-900">{pedido.descricao}</p>
        <p className="text-slate-700">{pedido.motivo}</p>
        {textosDe(pedido.dados?.achados).map(achado => (
          <p key={achado} className="text-xs text-amber-800">
            {achado}
          </p>
        ))}
        <p className="mt-0.5 text-xs text-slate-600">
          {[
            `Pedido por ${pedido.porNome}`,
            dataHoraBrAs(pedido.criadoEm),
            mesBr(pedido.competencia) && `competência ${mesBr(pedido.competencia)}`,
            vencimentoPedido(pedido) && `vencimento em ${diaBr(vencimentoPedido(pedido))}`,
          ]
            .filter(Boolean)
            .join(' · ')}
        </p>
      </div>
      <div className="flex flex-col gap-1.5 max-sm:w-full sm:items-end">
        <div className="flex flex-wrap items-center gap-2">
          <Selo tom={pendente ? 'atencao' : 'ok'}>
            {pendente ? 'Pendente' : `Aprovado por ${pedido.decididoPorNome}`}
          </Selo>
          <span className="font-semibold text-slate-900 tabular-nums">{formatarCentavos(pedido.valorCentavos)}</span>
        </div>
        <div className="flex flex-wrap items-center gap-2">
          {proprio && pendente && <span className="text-xs text-slate-600">{NINGUEM_APROVA_O_PROPRIO}</span>}
          {proprio && pendente && botao('Retirar', retirar)}
          {!proprio && botao('Recusar', recusar)}
          {!proprio && botao(pendente ? 'Aprovar' : 'Executar de novo', aprovar)}
        </div>
      </div>
      {falha && (
        <Aviso gravidade="impede" papel="alert" className="w-full">
          {falha}
        </Aviso>
      )}
    </li>
  )
}

/** A liberação e o cancelamento de nota ficam aprovados para sempre: à vista, só os últimos. */
const APROVADOS_A_VISTA = 3

export function FilaDeAprovacoes({ emitirTriagem }: ContextoDaExecucao) {
  const { pedidos, quem, erro } = useControlesDoFaturamento()
  const [todos, setTodos] = useState(false)
  if (erro) return <Aviso>Não consegui ler o que aguarda aprovação. {erro}</Aviso>
  if (!pedidos.length) return null
  const emOrdem = (status: Pedido['status'], por: 'criadoEm' | 'decididoEm') => {
    const instante = (pedido: Pedido) => paraMs(pedido[por]) ?? Date.now()
    return pedidos.filter(pedido => pedido.status === status).sort((a, b) => instante(a) - instante(b))
  }
  const pendentes = emOrdem('pendente', 'criadoEm')
  const aprovados = emOrdem('aprovado', 'decididoEm').reverse()
  const aVista = [...pendentes, ...(todos ? aprovados : aprovados.slice(0, APROVADOS_A_VISTA))]
  return (
    <section aria-label="Aguardando aprovação" className="cartao">
      <CartaoTitulo>Aguardando aprovação ({pendentes.length})</CartaoTitulo>
      <ul className="-mt-3 divide-y divide-slate-200">
        {aVista.map(pedido => (
          <LinhaDoPedido key={pedido.id} pedido={pedido} quem={quem} emitirTriagem={emitirTriagem} />
        ))}
      </ul>
      {aVista.length < pedidos.length && (
        <Botao variante="fantasma" className="mt-2" onClick={() => setTodos(true)}>
          Mostrar todos os aprovados ({aprovados.length})
        </Botao>
      )}
    </section>
  )
}
