/*
 * Finds out, before a person leaves a post, which day was their last one there. The flow starts by
 * guessing a day from today's clock-ins, offers it in a dialog where it can be changed, and then
 * passes the chosen day to a second confirmation covering the months that the following days
 * touch. Nothing is written here: the caller receives the day, or null if either question was
 * refused, and does the saving itself.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { type Dia, ehDiaIso, mesesEntre, somarDias } from '@/data/calendario/dias'
import { hoje as diaDeHoje, instanteDoDia, paraISO } from '@/data/calendario/fuso'
import { seVierATempo } from '@/data/gravacao/leituraAnterior'
import { lerComValores } from '@/data/leituras/umaVez'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Confirmacao } from '@/data/ui/janelas/Confirmacao'
import { type PedidoDeConfirmacao, pedirConfirmacao, perguntar } from '@/data/ui/janelas/perguntas'
import { ehEntrada } from '../batidas/tiposDeBatida'
import { confirmarSeMesFechado } from '../mesFechado/confirmarSeMesFechado'
import type { QuemPaga } from '../mesFechado/mesFechado'

/** Quem entrou hoje ainda é do posto hoje; dos outros, o último dia já passou. */
export async function ultimoDiaProvavel(funcionarioIds: readonly string[]): Promise<Dia> {
  const hoje = diaDeHoje()
  const desde = onde('data', '>=', paraISO(instanteDoDia(hoje, 0)))
  // A failed read also ends as an empty list, so the question still opens, with yesterday
  // proposed.
  const batidas = await seVierATempo(
    () => lerComValores('pontos', 'funcionarioId', funcionarioIds, desde),
    async () => [],
  ).catch(() => [])
  // Disregarded punches and those that are not entries do not count. With several ids, one valid
  // entry from any of them is enough to make it today for the whole group.
  return batidas.some(({ tipo, desconsiderada }) => !desconsiderada && ehEntrada(tipo)) ? hoje : somarDias(hoje, -1)
}

/**
 * Returns false when the day is acceptable, and today is. The ISO check must come first: it stops
 * an undefined day from reaching the comparison, which relies on ISO dates sorting as text.
 */
export const erroNoUltimoDia = (dia: Dia | undefined): string | false =>
  (!ehDiaIso(dia) && 'Diga o último dia em que a pessoa foi do posto.') ||
  (dia! > diaDeHoje() && 'Uma saída do posto não se marca para a frente: registre-a no próprio dia.')

interface PropsDoCampo {
  valor: Dia
  aoMudar: (dia: Dia) => void
  erro?: string | false | null
  className?: string
}

export const CampoDoUltimoDia = ({ valor, aoMudar, erro, className }: PropsDoCampo) => (
  <CampoForm label="Último dia no posto" required error={erro} className={className}>
    <CampoData value={valor} max={diaDeHoje()} aoMudar={aoMudar} />
  </CampoForm>
)

interface PropsDaPergunta {
  pedido: PedidoDeConfirmacao
  provavel: Dia
  responder: (dia: Dia | null) => void
}

function PerguntaDoUltimoDia({ pedido, provavel, responder }: PropsDaPergunta) {
  // The guess only seeds the field; after that the state belongs to whoever is typing.
  const [dia, setDia] = useState(provavel)
  // Keeps the error hidden until the first attempt to confirm. That attempt leaves the dialog
  // unanswered, while refusing answers null even if the day is invalid.
  const [cobrado, setCobrado] = useState(false)
  const erro = erroNoUltimoDia(dia)
  return (
    <Confirmacao
      pedido={pedido}
      responder={aceitou => (aceitou && erro ? setCobrado(true) : responder(aceitou ? dia : null))}
    >
      <CampoDoUltimoDia valor={dia} aoMudar={setDia} erro={cobrado && erro} className="mt-4 w-56" />
    </Confirmacao>
  )
}

/** Os dias de depois deixam de ser do posto, e podem estar num mês já pago. Falso: a pessoa desistiu. */
export function confirmarOUltimoDia(ultimoDia: Dia, quem: QuemPaga | readonly QuemPaga[]): Promise<boolean> {
  // The span runs from the day after the last one up to yesterday. With a last day of 28 April and
  // today 3 May, it goes from 29 April to 2 May, touching April and May. If the last day is today
  // or yesterday, the start falls after the end and no month is checked.
  const [de, ate] = [somarDias(ultimoDia, 1), somarDias(diaDeHoje(), -1)]
  const meses = de <= ate ? mesesEntre(de.slice(0, 7), ate) : []
  return confirmarSeMesFechado(
    meses.map(mes => `${mes}-01`),
    quem,
    pedirConfirmacao,
  )
}

/** Antes de tirar alguém de um posto. Nulo: a pessoa desistiu. */
export async function pedirUltimoDia(
  pedido: PedidoDeConfirmacao,
  funcionarioId: string,
  ficha: QuemPaga,
): Promise<Dia | null> {
  const provavel = await ultimoDiaProvavel([funcionarioId])
  const dia = await perguntar<Dia | null>(null, responder => (
    <PerguntaDoUltimoDia pedido={pedido} provavel={provavel} responder={responder} />
  ))
  // A refused first question skips the second one.
  return dia && (await confirmarOUltimoDia(dia, ficha)) ? dia : null
}
