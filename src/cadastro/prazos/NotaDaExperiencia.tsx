/*
 * Shows a note under the trial-period fields that follows what is being typed, and replaces it
 * with a warning when the first term had already run out.
 */
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import type { FormularioDaFicha } from '../ficha/tipos'
import type { Funcionario } from '../tipos'
import { primeiroPrazoPerdido, situacaoDaExperiencia } from './experiencia'

interface Props {
  form: FormularioDaFicha
  /** Como a ficha está gravada. */
  guardada: Funcionario | null | undefined
}

/** Quando a experiência acaba e o que decidir até lá, pelos dias que estão no formulário. */
export function NotaDaExperiencia({ form, guardada }: Props) {
  const { admissao, experienciaDias, experienciaProrrogacaoDias } = form
  // Form values pass through Number, so a blank field counts as 0 days.
  const experiencia = situacaoDaExperiencia(
    { admissao, dias: Number(experienciaDias), prorrogacaoDias: Number(experienciaProrrogacaoDias) },
    hoje(),
  )
  if (!experiencia) return null
  // Reads the saved record, not the form, and only when the form asks for an extension.
  const perdido = Number(experienciaProrrogacaoDias) > 0 && primeiroPrazoPerdido(guardada, hoje())
  // Problems in the typed days take precedence, so the missed-term warning waits until they are
  // solved.
  if (perdido && !experiencia.problemas.length)
    return (
      <NotaDoFormulario tom="atencao">
        {`O primeiro prazo acabou em ${diaBr(perdido)}: a prorrogação só vale se foi assinada até esse dia. Se não foi, mude o vínculo para prazo indeterminado.`}
      </NotaDoFormulario>
    )
  return (
    <NotaDoFormulario tom={experiencia.problemas.length ? 'atencao' : 'neutro'}>{experiencia.frase}</NotaDoFormulario>
  )
}
