import type { FormularioDoItem } from './formularioDoItem'

type CampoEscrito = Exclude<keyof FormularioDoItem, 'grade'>

/** O que todo campo escrito do item diz ao controle dele. */
export function camposDeTexto(form: FormularioDoItem, trocar: (campos: Partial<FormularioDoItem>) => void) {
  const texto = (campo: CampoEscrito, maxLength = 120) => ({
    value: form[campo],
    maxLength,
    autoComplete: 'off',
    aoMudar: (novo: string) => trocar({ [campo]: novo }),
  })
  const numero = (campo: CampoEscrito) => ({ ...texto(campo, 9), inputMode: 'decimal' as const })
  return { texto, numero }
}
