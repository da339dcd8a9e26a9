interface FormularioNaTela<F> {
  form: F
  mudar: (como: (form: F) => F) => void
}

/** O valor e a escrita de um campo de texto do formulário. */
export const ligarAoFormulario = <C extends string, F extends Record<C, string>>(
  { form, mudar }: FormularioNaTela<F>,
  campo: C,
  escrever = (texto: string) => texto,
) => ({
  value: form[campo],
  autoComplete: 'off',
  onChange: ({ target }: { target: { value: string } }) =>
    mudar(atual => ({ ...atual, [campo]: escrever(target.value) })),
})
