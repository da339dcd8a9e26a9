/*
 * Gives a screen one confirmation window and the functions that open it. `pedir` freezes the
 * description and destinations of the events it receives, puts them in state, and the window
 * renders from there. On confirmation the requests go to the server: success raises a toast,
 * failure throws the phrase the window shows.
 */
import { useState } from 'react'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { executarPedidos } from '../eventos/executarPedidos'
import type { EventoEsocial } from '../tipos'
import { JanelaDeConfirmacao, type PedidoDeConfirmacao } from './JanelaDeConfirmacao'
import { destinosDosEventos, fraseDasFalhas, pedidoDaAcao } from './pedidoDaAcao'
import { QuemEspera } from './QuemEspera'

/**
 * In production these two skip the title suffix and the paragraph about PRODUÇÃO, since neither
 * sends an event there; the list of destinations still appears.
 */
const FICAM_AQUI = ['descartar', 'consultar']

/** A tela põe `janela` em algum lugar; `pedir` abre uma ação da fila, e `confirmar`, qualquer outra. */
export function useAcoesDoEsocial(nomeDaEmpresa: (id: string) => string = id => id) {
  const avisar = useToast()
  const [aberto, setAberto] = useState<PedidoDeConfirmacao | null>(null)

  function pedir(acao: string, eventos: readonly EventoEsocial[]): void {
    if (!eventos.length) return
    const descricao = pedidoDaAcao(acao, eventos)
    const { linhas, producao, empresasNaProducao } = destinosDosEventos(eventos, nomeDaEmpresa)
    const paraValer = producao && !FICAM_AQUI.includes(acao)
    // Lives in the closure of this opening, so it survives from one confirmation to the next and
    // starts empty at the next `pedir`.
    let lugaresQueFalharam: number[] | null = null
    setAberto({
      titulo: paraValer ? `${descricao.titulo} — PRODUÇÃO` : descricao.titulo,
      rotuloDoBotao: descricao.botao,
      perigosa: descricao.perigosa || paraValer,
      pedeMotivo: descricao.pedeMotivo,
      texto: (
        <>
          <p>{descricao.texto}</p>
          {acao === 'descartar' && <QuemEspera eventos={eventos} />}
          <Aviso gravidade={producao ? 'impede' : 'info'}>
            {paraValer && (
              <p className="font-semibold">
                Vai ao eSocial de PRODUÇÃO — o de verdade: o que for aceito vale para a fiscalização (
                {empresasNaProducao.join(', ')}).
              </p>
            )}
            <p>Para onde: {linhas.join(' · ')}</p>
          </Aviso>
        </>
      ),
      async aoConfirmar({ motivo }, aoProgresso) {
        const todos = descricao.pedido(motivo)
        const pedidos = lugaresQueFalharam?.map(lugar => todos[lugar]!) ?? todos
        const { falhas, falharam } = await executarPedidos(pedidos, pedido => pedirAoEsocial(pedido), aoProgresso)
        if (falhas.length) {
          lugaresQueFalharam = falharam.map(pedido => todos.indexOf(pedido))
          // Throwing keeps the window open for another try; the toast below is reached only with
          // no failures.
          throw new Error(fraseDasFalhas(falhas, pedidos.length))
        }
        avisar(
          `${descricao.titulo}: pedido aceito pelo servidor${pedidos.length > 1 ? ` (${pedidos.length})` : ''}.`,
          'success',
        )
      },
    })
  }

  const confirmar: (pedido: PedidoDeConfirmacao) => void = setAberto
  return { pedir, confirmar, janela: <JanelaDeConfirmacao pedido={aberto} aoFechar={() => setAberto(null)} /> }
}
