/*
 * Draws one field of years for each entry of prazosDeGuarda, labelled by its category, with two
 * fixed notices below. The list lives in the form's draft: an edit replaces the entry at the same
 * index and keeps its category.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { AVISO_DA_PROVA, AVISO_DOS_PRAZOS, anosMaximosDeGuarda, CATEGORIAS_DE_GUARDA } from '../envelope/guarda'
import type { PartesDoFormulario } from './FormularioDosAjustes'

export function PrazosDeGuarda({ form, mudar, erros }: PartesDoFormulario) {
  // The error belongs to the whole list, so a row shows it only when its own anos is over the
  // limit; the negated comparison also catches NaN. An emptied field becomes 0, which is a valid
  // term.
  const { prazosDeGuarda } = form
  return (
    <>
      {prazosDeGuarda.map(({ categoria, anos }, i) => (
        <CampoForm
          key={categoria}
          label={CATEGORIAS_DE_GUARDA[categoria].rotulo}
          hint={CATEGORIAS_DE_GUARDA[categoria].base}
          error={!(anos <= anosMaximosDeGuarda) && erros.prazosDeGuarda}
        >
          <CampoTexto
            inputMode="numeric"
            className="max-w-24"
            maxLength={3}
            value={anos}
            aoMudar={texto =>
              mudar({ prazosDeGuarda: prazosDeGuarda.with(i, { categoria, anos: Number(texto.replace(/\D/g, '')) }) })
            }
          />
        </CampoForm>
      ))}
      <NotaDoFormulario>{AVISO_DOS_PRAZOS}</NotaDoFormulario>
      <Aviso>{AVISO_DA_PROVA}</Aviso>
    </>
  )
}
