import { hoje } from '@/data/calendario/fuso'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import type { FormularioDaFicha } from '../ficha/tipos'
import { situacaoDaExperiencia } from './experiencia'

/** Quando a experiência acaba e o que decidir até lá, pelos dias que estão no formulário. */
export function NotaDaExperiencia({ form }: { form: FormularioDaFicha }) {
  const { admissao, experienciaDias, experienciaProrrogacaoDias } = form
  const experiencia = situacaoDaExperiencia(
    { admissao, dias: Number(experienciaDias), prorrogacaoDias: Number(experienciaProrrogacaoDias) },
    hoje(),
  )
  if (!experiencia) return null
  return (
    <NotaDoFormulario tom={experiencia.problemas.length ? 'atencao' : 'neutro'}>{experiencia.frase}</NotaDoFormulario>
  )
}
