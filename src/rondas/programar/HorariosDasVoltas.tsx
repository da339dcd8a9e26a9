/*
 * Lets the user build the list of lap times by typing them one after another, with a button on
 * each to take it out. The list belongs to the parent and is replaced through aoMudar; only the
 * unfinished text is kept here.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { ehHoraDigitada } from '@/data/ui/formulario/dataDigitada'
import { BotaoIcone } from '@/data/ui/pagina/Botao'

interface Props {
  horarios: readonly string[]
  aoMudar: (horarios: string[]) => void
}

/** A hora inteira entra sozinha na lista: quem tem doze voltas por noite escreve uma atrás da outra. */
export function HorariosDasVoltas({ horarios, aoMudar }: Props) {
  const [hora, setHora] = useState('')

  // A complete time empties the field even when it is already listed, but a repeated one doesn't
  // change the list. The copy is sorted as text, leaving the prop untouched: adding 01:00 to 22:00
  // gives 01:00, 22:00, so hours after midnight come first.
  function digitar(escrita: string) {
    const inteira = ehHoraDigitada(escrita)
    setHora(inteira ? '' : escrita)
    if (inteira && !horarios.includes(escrita)) aoMudar([...horarios, escrita].sort())
  }

  return (
    <div className="flex flex-col gap-2">
      <CampoForm
        label="Horários das voltas"
        hint="Escreva a hora de cada volta. Sem horários, a ronda não aparece no aparelho do vigilante."
      >
        <CampoHora value={hora} aoMudar={digitar} className="max-w-40" />
      </CampoForm>
      {horarios.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {horarios.map(horario => (
            <li key={horario} className="flex items-center rounded-full bg-slate-100 pl-3 text-sm tabular-nums">
              {horario}
              <BotaoIcone
                title={`Tirar a volta das ${horario}`}
                onClick={() => aoMudar(horarios.filter(outro => outro !== horario))}
              >
                <X aria-hidden size={14} />
              </BotaoIcone>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}
