/*
 * Closes one person's payroll again and, if the server answers that there is a difference to pay,
 * asks for the day and tries once more with it. The first attempt goes without a day, and the
 * refusal itself brings the amount and the date already paid that the question shows. Any other
 * error goes on to the caller, as does a failure of the second attempt.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { irAoPrimeiroErro } from '@/data/ui/formulario/useErrosDoFormulario'
import { Confirmacao } from '@/data/ui/janelas/Confirmacao'
import { perguntar } from '@/data/ui/janelas/perguntas'
import { validarDiaDaDiferenca } from '../diaDoPagamento'
import type { DiferencaPorPagar } from '../partesDoPagamento'

interface Props {
  nome: string
  diferenca: DiferencaPorPagar
  /**
   * Null means the person went back; a string is a day that has passed validation.
   */
  responder: (dia: string | null) => void
}

function PerguntaDoDia({ nome, diferenca: { centavos, pagoEm }, responder }: Props) {
  const [dia, setDia] = useState('')
  // Turns true on the first attempt to confirm without a valid day, so the field does not complain
  // of being empty as soon as the question opens.
  const [cobrado, setCobrado] = useState(false)
  const { iso, erro } = validarDiaDaDiferenca(dia, pagoEm, hoje())
  return (
    <Confirmacao
      pedido={{
        titulo: `Há ${formatarCentavos(centavos)} a pagar a ${nome}`,
        mensagem: `O que já se pagou continua em ${diaBr(pagoEm)}.`,
        confirmar: 'Fechar com esta data',
        cancelar: 'Voltar',
      }}
      responder={aceitou => {
        if (!aceitou) return responder(null)
        if (iso) return responder(iso)
        // No answer is given here, so the promise keeps waiting and the person can still correct
        // the day.
        setCobrado(true)
        irAoPrimeiroErro()
      }}
    >
      <CampoForm
        className="mt-4"
        label="Dia em que se paga a diferença"
        required
        hint="Sai no contracheque e vai ao eSocial."
        error={erro || (cobrado && !iso && 'Diga o dia em que se paga a diferença.')}
      >
        <CampoData value={dia} aoMudar={setDia} className="sm:max-w-48" />
      </CampoForm>
    </Confirmacao>
  )
}

/** Só o servidor sabe se há mais que pagar a quem se fecha de novo sozinho. Nulo: a pessoa voltou. */
export const dizendoODiaDaDiferenca = <R,>(nome: string, fechar: (dia?: string) => Promise<R>): Promise<R | null> =>
  fechar().catch(async erro => {
    const diferenca: DiferencaPorPagar | undefined = erro?.details?.diferenca
    if (!diferenca) throw erro
    const dia = await perguntar<string | null>(null, responder => (
      <PerguntaDoDia nome={nome} diferenca={diferenca} responder={responder} />
    ))
    return dia ? fechar(dia) : null
  })
