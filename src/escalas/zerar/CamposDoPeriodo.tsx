/*
 * Edits the dates of a zeroed period and delegates the reason fields, keeping all values as
 * strings in one object owned by the parent. Before sending, that object is converted to the
 * request format.
 */
import type { Dispatch, SetStateAction } from 'react'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import type { ErrosDoPeriodo } from '../jornada/escalaZerada'
import { CamposDoMotivo } from './CamposDoMotivo'
import { fimPelaVolta } from './planoDeZerar'

/**
 * Empty strings stand for unanswered fields, which keeps the inputs controlled.
 */
export const PERIODO_EM_BRANCO = { inicio: '', volta: '', motivo: '', observacao: '', salario: '' }
export type FormularioDoPeriodo = typeof PERIODO_EM_BRANCO

/**
 * The user gives the return date, but the request carries the last day without a schedule: a
 * return on 2026-03-10 gives `fim` 2026-03-09. A note of only spaces becomes null.
 */
export const pedidoDoFormulario = ({ inicio, volta, motivo, observacao, salario }: FormularioDoPeriodo) => ({
  inicio,
  fim: fimPelaVolta(volta),
  motivo,
  observacao: observacao.trim() || null,
  salario: salario || null,
})

interface Props {
  form: FormularioDoPeriodo
  erros: ErrosDoPeriodo
  mudar: Dispatch<SetStateAction<FormularioDoPeriodo>>
}

export function CamposDoPeriodo({ form, erros, mudar }: Props) {
  // The updater form is required: changing the reason calls this twice in a row, for `motivo` and
  // `salario`, and with a captured `form` the second call would undo the first.
  const no = (campo: keyof FormularioDoPeriodo) => (valor: string) => mudar(atual => ({ ...atual, [campo]: valor }))
  return (
    <>
      <GradeDoFormulario minimo="12rem">
        <CampoForm label="Primeiro dia sem escala" error={erros.inicio}>
          <CampoData value={form.inicio} aoMudar={no('inicio')} />
        </CampoForm>
        <CampoForm label="Volta ao trabalho em" error={erros.volta} hint="Vazio enquanto não se sabe.">
          <CampoData value={form.volta} aoMudar={no('volta')} />
        </CampoForm>
      </GradeDoFormulario>
      <CamposDoMotivo
        erros={erros}
        motivo={form.motivo}
        aoMudarMotivo={no('motivo')}
        observacao={form.observacao}
        aoMudarObservacao={no('observacao')}
        salario={form.salario}
        aoMudarSalario={no('salario')}
      />
    </>
  )
}
