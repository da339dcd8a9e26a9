import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { useState } from 'react'
import { DesdeQuando } from '../formulario/DesdeQuando'
import { erroDoDesdeQuando, type RespostaDesdeQuando } from '../formulario/respostaDesdeQuando'
import { Confirmacao, type PedidoDeConfirmacao } from './Confirmacao'
import { pedirConfirmacao, perguntar } from './perguntas'

interface PedidoDaData extends PedidoDeConfirmacao {
  /** O valor de antes, como se lê na tela; vazio quando não havia nenhum: só se confirma, e sempre foi assim. */
  valia: string
  porMes?: boolean
}

/** Para o que se grava com um gesto só, sem formulário onde perguntar desde quando vale. Nulo: a pessoa desistiu. */
export async function pedirDesdeQuando(pedido: PedidoDaData): Promise<ValeDesde | null> {
  if (!pedido.valia) return (await pedirConfirmacao(pedido)) ? SEMPRE : null
  return perguntar<ValeDesde | null>(null, responder => <PerguntaDaData pedido={pedido} responder={responder} />)
}

interface Props {
  pedido: PedidoDaData
  responder: (resposta: ValeDesde | null) => void
}

function PerguntaDaData({ pedido, responder }: Props) {
  const [resposta, setResposta] = useState<RespostaDesdeQuando>(null)
  const [cobrada, setCobrada] = useState(false)
  const erro = erroDoDesdeQuando(resposta)
  return (
    <Confirmacao
      pedido={pedido}
      responder={aceitou => {
        if (aceitou && erro) setCobrada(true)
        else responder(aceitou ? resposta : null)
      }}
    >
      <DesdeQuando
        valor={resposta}
        aoMudar={setResposta}
        valia={pedido.valia}
        porMes={pedido.porMes}
        error={cobrada && erro}
        className="mt-4"
      />
    </Confirmacao>
  )
}
