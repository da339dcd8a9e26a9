interface Titulo {
  fatura: { dataVencimento?: string | null }
  pagamento: { saldoCentavos: number }
  /** A cobrança de várias por que se paga. */
  cobrancaAgrupada: string | null
}

const DEPOIS_DE_TODOS = '9999'
const vencimento = ({ fatura }: Titulo) => fatura.dataVencimento || DEPOIS_DE_TODOS

/** O que se deve, a começar pelo mais antigo: quem paga pela ordem não deixa nada para trás. O resto, do mais novo ao mais antigo. */
export function naOrdemDePagar<T extends Titulo>(titulos: readonly T[]): T[] {
  const porVencimento = titulos.toSorted((a, b) => vencimento(a).localeCompare(vencimento(b)))
  const devidos = porVencimento.filter(({ pagamento }) => pagamento.saldoCentavos > 0)
  return [
    ...devidos.filter(({ cobrancaAgrupada }) => !cobrancaAgrupada),
    ...devidos.filter(({ cobrancaAgrupada }) => cobrancaAgrupada),
    ...porVencimento.filter(titulo => !devidos.includes(titulo)).reverse(),
  ]
}
