/*
 * Carries a price model into form values and back, and checks them between the two. Amounts stay
 * in cents throughout; a null client becomes an empty string for the form and null again on
 * saving. The errors block saving in JanelaDoPreco, while the margin warning does not.
 */
import { custoDoPreco, lucroDoPreco } from '../noite/contasDaNoite'
import { VIGILANTE } from '../noite/textosDosLinks'
import { valor } from '../noite/valores'
import type { PrecoDeEvento } from '../tipos'

export type FormularioDoPreco = Omit<PrecoDeEvento, 'id' | 'ativo' | 'clienteId'> & { clienteId: string }

export const formularioDoPreco = (preco?: PrecoDeEvento | null): FormularioDoPreco => ({
  funcao: preco?.funcao ?? VIGILANTE,
  rotulo: preco?.rotulo ?? '',
  diariaCentavos: valor(preco?.diariaCentavos),
  cobradoCentavos: valor(preco?.cobradoCentavos),
  refeicaoCentavos: valor(preco?.refeicaoCentavos),
  comissaoCentavos: valor(preco?.comissaoCentavos),
  clienteId: preco?.clienteId ?? '',
})

const FALTA_O_VALOR = 'Informe quanto se PAGA e quanto se COBRA.'

/**
 * The negated test catches NaN as well as zero and negatives; false means the field has no error.
 */
export const errosDoPreco = ({ diariaCentavos, cobradoCentavos }: FormularioDoPreco) => ({
  diariaCentavos: !(diariaCentavos > 0) && FALTA_O_VALOR,
  cobradoCentavos: !(cobradoCentavos > 0) && FALTA_O_VALOR,
})

/**
 * Equality warns too: charging 20000 against a cost of 20000 leaves nothing. It keeps quiet until
 * both amounts are filled in.
 */
export const avisoDaMargem = (form: FormularioDoPreco): string | null =>
  form.cobradoCentavos > 0 && form.diariaCentavos > 0 && form.cobradoCentavos <= custoDoPreco(form)
    ? 'Atenção: com diária + refeição + comissão, a margem fica zero ou NEGATIVA.'
    : null

/** Salvar uma linha desativada também a traz de volta. */
export const precoParaGravar = (form: FormularioDoPreco): Omit<PrecoDeEvento, 'id'> => ({
  ...form,
  rotulo: form.rotulo.trim(),
  clienteId: form.clienteId || null,
  ativo: true,
})

/** Quanto do que se cobra sobra, em porcento. */
export const margemDoPreco = (preco: PrecoDeEvento): { lucroCentavos: number; pct: number } => {
  const { lucroCentavos } = lucroDoPreco(preco)
  const cobrado = valor(preco.cobradoCentavos)
  // A profit of 5000 on 20000 charged gives 25; with nothing charged, pct is 0 instead of a
  // division by zero.
  return { lucroCentavos, pct: cobrado > 0 ? Math.round((lucroCentavos / cobrado) * 100) : 0 }
}
