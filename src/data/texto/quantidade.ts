/** "10", "3,5" ou "3.5"; nulo para o que não é um número sem sinal. */
export function lerQuantidade(digitado: unknown): number | null {
  const texto = String(digitado ?? '').trim()
  return /^\d+([.,]\d+)?$/.test(texto) ? Number(texto.replace(',', '.')) : null
}

/** Em horas: "3:30", "3h30" e "3,5" são todos 3,5. */
export function lerHoras(digitado: unknown): number | null {
  const texto = String(digitado ?? '').trim()
  const comMinutos = /^(\d+)\s*[:h]\s*([0-5]\d)(?::00|\s*min)?$/i.exec(texto)
  return comMinutos ? Number(comMinutos[1]) + Number(comMinutos[2]) / 60 : lerQuantidade(texto.replace(/\s*h$/i, ''))
}

// Criado a cada número, custaria mais do que a conta de quem o pede aos milhares.
const COM_DUAS_CASAS = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 2, useGrouping: false })

export const quantidadeEmTexto = (quantidade: number): string => COM_DUAS_CASAS.format(quantidade)
