import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { useEffect, useState } from 'react'
import { DesdeQuando } from '../formulario/DesdeQuando'
import { erroDoDesdeQuando, type RespostaDesdeQuando } from '../formulario/respostaDesdeQuando'
import { irAoPrimeiroErro } from '../formulario/useErrosDoFormulario'
import { Confirmacao, type PedidoDeConfirmacao } from './Confirmacao'
import { pedirConfirmacao, perguntar } from './perguntas'

/** As duas respostas, onde o que se faz não é mudar um valor. */
type Respostas = { mudou: string; sempre: string } | { mudou?: undefined; sempre?: undefined }

type PedidoDaData = Respostas &
  PedidoDeConfirmacao & {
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
  const { valia, porMes, mudou, sempre } = pedido
  const [resposta, setResposta] = useState<RespostaDesdeQuando>(null)
  const [cobrancas, setCobrancas] = useState(0)
  const erro =
    erroDoDesdeQuando(resposta) && (mudou ? `Diga o dia, ou marque "${sempre}".` : erroDoDesdeQuando(resposta))
  useEffect(() => {
    if (cobrancas) irAoPrimeiroErro()
  }, [cobrancas])
  return (
    <Confirmacao
      pedido={pedido}
      responder={aceitou => {
        if (aceitou && erro) setCobrancas(cobrancas + 1)
        else responder(aceitou ? resposta : null)
      }}
    >
      <DesdeQuando
        valor={resposta}
        aoMudar={setResposta}
        valia={valia}
        porMes={porMes}
        mudou={mudou}
        sempre={sempre}
        error={cobrancas > 0 && erro}
        className="mt-4"
      />
    </Confirmacao>
  )
}
