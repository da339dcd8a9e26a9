/**
 * Labels for the ways of setting the salary day; their keys form the type.
 */
export const FORMAS_DO_SALARIO = {
  diaUtil: 'Dia útil do mês seguinte (o sábado conta, como na CLT)',
  diaFixo: 'Dia fixo (até o 15, do mês seguinte; depois, do próprio mês)',
  ultimoDiaUtil: 'Último dia útil do próprio mês',
}

export type FormaDoSalario = keyof typeof FORMAS_DO_SALARIO
