/*
 * Asks on which day a payment was made, showing a confirmation whose content is rebuilt for each
 * day chosen. The promise resolves with a valid day, not later than today, or with null.
 */
import { useState } from 'react'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Confirmacao, type PedidoDeConfirmacao } from '@/data/ui/janelas/Confirmacao'
import { perguntar } from '@/data/ui/janelas/perguntas'

/** O que se confirma muda com o dia: o imposto é o do mês em que se paga. */
type Pedido = (dia: Dia) => PedidoDeConfirmacao

/** Nulo: a pessoa desistiu. */
export const pedirODiaDoPagamento = (pedido: Pedido, inicial: Dia): Promise<Dia | null> =>
  perguntar<Dia | null>(null, responder => <PerguntaDoDia pedido={pedido} inicial={inicial} responder={responder} />)

interface Props {
  pedido: Pedido
  inicial: Dia
  responder: (dia: Dia | null) => void
}

/**
 * Returns an empty text when the day will do. ISO days compare as text, and today itself is
 * accepted.
 */
function erroDoDia(dia: Dia): string {
  if (!ehDiaIso(dia)) return 'Informe o dia do pagamento.'
  return dia > hoje() ? 'Esse dia ainda não chegou: registre o pagamento depois de o fazer.' : ''
}

function PerguntaDoDia({ pedido, inicial, responder }: Props) {
  const [dia, setDia] = useState(inicial)
  // Keeps the error hidden until the first attempt to confirm, so nobody is scolded while still
  // typing.
  const [cobrado, setCobrado] = useState(false)
  const erro = erroDoDia(dia)
  // With an invalid day the content is built for `inicial`, so the caller's calculation does not
  // receive a half-typed date.
  return (
    <Confirmacao
      pedido={pedido(erro ? inicial : dia)}
      responder={aceitou => {
        // Confirming with an error keeps the window open and reveals it; giving up answers null
        // whatever the field holds.
        if (aceitou && erro) setCobrado(true)
        else responder(aceitou ? dia : null)
      }}
    >
      <CampoForm label="Dia do pagamento" required error={cobrado && erro} className="mt-4">
        <CampoData className="w-44" value={dia} max={hoje()} aoMudar={setDia} />
      </CampoForm>
    </Confirmacao>
  )
}
