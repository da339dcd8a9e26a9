/*
 * Works out what the current person can do with an order in its present state, and shows it beside
 * the sentence describing that state. Permissions, state and pending checks fill two lists of
 * gestures: the first that fits in `adiante` becomes the main button, and those that fit in
 * `outros` go to the menu. A gesture calls `mover`, asks a question first, or opens a window kept
 * in local state that receives the same `tela`.
 */
import { type ComponentType, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { nadaACarregar, posicaoDoEstado } from '../pedidos/estados'
import { aindaSePrepara, emConferencia, naFila } from '../pedidos/movimento'
import {
  adminAprovaOProprio,
  aprovaPedidos,
  movePedidos,
  podeAprovarPedido,
  preparaPedidos,
  recusadoPorPreparar,
} from '../pedidos/quemPode'
import { aindaSeCancela } from '../pedidos/transicoes'
import { avisosSemCiente } from '../pedidos/travasEAvisos'
import { faixaDoPedido } from './faixaDoPedido'
import { JanelaDaForma, JanelaDoCredito, JanelaDoEnvio, type PropsDaJanela } from './janelas'
import { confirmarAprovacao, mandarParaAprovacao, moverComMotivo } from './perguntas'
import type { PedidoNaTela } from './usePedidoNaTela'

/**
 * Translates the tone given by `faixaDoPedido` into the severity `Aviso` takes. `as const` keeps
 * the literal types, so a tone without an entry here fails type checking.
 */
const GRAVIDADES = { neutro: 'info', atencao: 'atencao', ok: 'certo' } as const

/**
 * `cabe` says whether the gesture is offered, `pronto` whether it can be pressed yet: one that
 * fits but is not ready still shows, disabled. Leaving `pronto` out means ready. The menu does not
 * read it, so it has an effect just in `adiante`.
 */
type Gesto = [cabe: boolean, rotulo: string, fazer: () => unknown, pronto?: boolean]

/** A frase do estado, com o gesto que leva o pedido adiante e, no menu, os que o trazem de volta. */
export function ProximoPasso({ tela }: { tela: PedidoNaTela }) {
  const { pedido, ator, ocupado, conferido, travas, avisos, listas, mover } = tela
  const { estado } = pedido
  const notify = useToast()
  const { config } = useParametrosDP()
  // The component is wrapped in an object because a React state setter treats a bare function as
  // an updater and would call it instead of storing it.
  const [janela, setJanela] = useState<{ Aberta: ComponentType<PropsDaJanela> } | null>(null)
  const abrir = (Aberta: ComponentType<PropsDaJanela>) => () => setJanela({ Aberta })
  const prepara = preparaPedidos(ator)
  const aprova = aprovaPedidos(ator)
  const move = movePedidos(ator)
  // Computed once and used both in the sentence and to enable "Aprovar", so the text and the
  // button rest on the same answer.
  const aprovacao = podeAprovarPedido(pedido, ator, travas, { adminAprovaOProprio: adminAprovaOProprio(config) })
  const temValor = !!listas?.linhas.length
  const { texto, tom } = faixaDoPedido(pedido, {
    uid: ator.uid,
    hoje: hoje(),
    prepara,
    gravando: ocupado,
    conferido,
    temValor,
    aprovacao,
    travas: travas.length,
    semCiente: avisosSemCiente(pedido, avisos).length,
  })

  const aprovar = async () => (await confirmarAprovacao(pedido)) && mover({ acao: 'aprovar' })
  // Having the permission to prepare is not enough to send the order for approval: this person's
  // uid must also be among its `preparadores`.
  const preparou = prepara && pedido.preparadores.includes(ator.uid)
  // Order matters, because the first entry that fits wins. For someone who can move orders, an
  // 'aprovado' one with something to load fits both "Marcar como enviado" and "Encerrar o pedido",
  // and gets the former; with nothing to load, the former drops out and closing becomes the main
  // button.
  const adiante: Gesto[] = [
    [prepara && estado === 'rascunho', 'Conferir e congelar', () => mover({ acao: 'congelar' }), temValor],
    [
      preparou && emConferencia(pedido),
      'Mandar para aprovação',
      () => mandarParaAprovacao(tela, notify),
      conferido && !travas.length,
    ],
    [aprova && naFila(pedido), 'Aprovar', aprovar, conferido && aprovacao.pode],
    [move && estado === 'aprovado' && !nadaACarregar(pedido), 'Marcar como enviado', abrir(JanelaDoEnvio)],
    [move && estado === 'enviado', 'Marcar como creditado', abrir(JanelaDoCredito)],
    [
      move && (estado === 'aprovado' || posicaoDoEstado(estado) === posicaoDoEstado('creditado')),
      'Encerrar o pedido',
      () => mover({ acao: 'encerrar' }),
    ],
  ]
  // "Reabrir" depends on a different permission in each state: from 'aprovado' it takes `move`,
  // from 'enviado' it takes `aprova`, and in other states it is not offered.
  const outros: Gesto[] = [
    [prepara && aindaSePrepara(pedido), 'Mudar a forma de pagamento', abrir(JanelaDaForma)],
    [prepara && emConferencia(pedido), 'Refazer a conferência', () => moverComMotivo(tela, 'congelar')],
    [estado === 'aprovado' ? move : aprova && estado === 'enviado', 'Reabrir', () => moverComMotivo(tela, 'reabrir')],
    [move && aindaSeCancela(pedido), 'Cancelar o pedido', () => moverComMotivo(tela, 'cancelar')],
  ]
  // With no fitting gesture, `?? []` leaves `fazer` undefined and the main button is not drawn,
  // though the menu can still appear on its own.
  const [, rotulo, fazer, pronto = true] = adiante.find(([cabe]) => cabe) ?? []
  // The label doubles as the item id, so labels within `outros` have to stay distinct.
  const itens = outros.flatMap(([cabe, rotulo, aoClicar]) => (cabe ? { id: rotulo, rotulo, aoClicar } : []))
  const acoes = (fazer || itens.length > 0) && (
    <>
      {fazer && (
        <Botao disabled={ocupado || !pronto} onClick={fazer}>
          {rotulo}
        </Botao>
      )}
      {aprova && naFila(pedido) && (
        <Botao variante="secundario" disabled={ocupado} onClick={() => void moverComMotivo(tela, 'devolver')}>
          Devolver
        </Botao>
      )}
      {itens.length > 0 && <MenuDeAcoes rotulo="Mais" rotuloAcessivel="Mais ações do pedido" itens={itens} />}
    </>
  )
  return (
    <>
      <Aviso gravidade={GRAVIDADES[tom]} acoes={acoes}>
        {texto}
        {recusadoPorPreparar(pedido, ator, adminAprovaOProprio(config)) && (
          <p className="mt-1">
            Só há você para aprovar? Em <LinkDeRota to="/app/alcadas">Financeiro → Alçadas de aprovação</LinkDeRota>, a
            empresa pode deixar o Admin aprovar o pedido de benefício que ele mesmo preparou.
          </p>
        )}
      </Aviso>
      {janela && <janela.Aberta tela={tela} aoFechar={() => setJanela(null)} />}
    </>
  )
}
