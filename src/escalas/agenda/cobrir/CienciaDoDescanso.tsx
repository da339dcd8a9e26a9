/*
 * Shows the short rests found for a cover and asks the user to acknowledge them with one checkbox.
 * The tick belongs to the parent, which decides when an earlier acknowledgement stops counting.
 */
import { diaEMes } from '@/data/calendario/textos'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import type { DescansoNoLote } from '../../conferir/conflitoDaNoite'

interface Props {
  descansos: readonly DescansoNoLote[]
  periodo: boolean
  nomeDe: (funcionarioId: string) => string
  ciente: boolean
  aoMarcar: (ciente: boolean) => void
}

export function CienciaDoDescanso({ descansos, periodo, nomeDe, ciente, aoMarcar }: Props) {
  // The day goes in front only for a period, where the same person can appear on several days; it
  // also keeps those lines apart as React keys. For a single day the entries are joined with "; "
  // into one line.
  const linhas = descansos.map(({ id, dia, texto }) => `${periodo ? `${diaEMes(dia)} — ` : ''}${nomeDe(id)} (${texto})`)
  const detalhe = (
    <>
      {(periodo ? linhas : [linhas.join('; ')]).map(linha => (
        <span key={linha} className="block">
          {linha}
        </span>
      ))}
      O art. 66 pede 11h entre jornadas e o que faltar é pago como hora extra. Fica registrado em cada um destes turnos,
      com o meu nome.
    </>
  )
  return (
    <LinhaDeMarcar checked={ciente} aoMudar={aoMarcar} detalhe={detalhe}>
      Estou ciente{periodo && ` destes ${descansos.length} turno(s) com menos de 11h de descanso`}
    </LinhaDeMarcar>
  )
}
