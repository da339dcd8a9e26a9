// O Intl põe um espaço que não quebra depois do "R$"; quem procura ou cola o valor digita o espaço comum.
const comEspacoComum = (texto: string) => texto.replace(/\s/g, ' ')

/** "1234.56", montado dos dígitos: dividir por cem perde centavos nos valores grandes. */
export function decimalDosCentavos(centavos: number): string {
  const total = BigInt(Math.round(centavos))
  const digitos = String(total < 0n ? -total : total).padStart(3, '0')
  return `${total < 0n ? '-' : ''}${digitos.slice(0, -2)}.${digitos.slice(-2)}`
}

const MILHARES = /\B(?=(\d{3})+(?!\d))/g

/** "4.567,89", para quem escreve o "R$" por conta própria. */
export function formatarCentavosSemMoeda(centavos: number): string {
  if (!Number.isFinite(centavos)) return '—'
  const [inteiro = '', decimais] = decimalDosCentavos(centavos).split('.')
  return `${inteiro.replace(MILHARES, '.')},${decimais}`
}

/** "R$ 4.567,89"; um valor ilegível sai como "—", nunca como zero. */
export function formatarCentavos(centavos: number): string {
  const texto = formatarCentavosSemMoeda(centavos)
  if (texto === '—') return texto
  return texto.startsWith('-') ? `-R$ ${texto.slice(1)}` : `R$ ${texto}`
}

const compacto = (casas: number) =>
  new Intl.NumberFormat('pt-BR', {
    style: 'currency',
    currency: 'BRL',
    notation: 'compact',
    minimumFractionDigits: 0,
    maximumFractionDigits: casas,
  })
const COMPACTO_SEM_CASAS = compacto(0)
const COMPACTO_COM_CASA = compacto(1)

/** "R$ 12,3 mil": para eixos e totais grandes. */
export function formatarCentavosCurto(centavos: number): string {
  if (!Number.isFinite(centavos)) return '—'
  const formato = Math.abs(centavos) < 100_000 ? COMPACTO_SEM_CASAS : COMPACTO_COM_CASA
  // Somar zero tira o sinal de um "-0".
  return comEspacoComum(formato.format(Math.round(centavos) / 100 + 0))
}

const UNIDADES_CURTAS: Record<string, string> = { ' mil': 'k', ' mi': 'M', ' bi': 'B', ' tri': 'T' }

/** "R$12k": para a célula de um dia e o rótulo de uma barra. */
export function formatarCentavosMinimo(centavos: number): string {
  if (!Number.isFinite(centavos)) return '—'
  return comEspacoComum(COMPACTO_SEM_CASAS.format(Math.round(centavos) / 100 + 0))
    .replace(/ [a-z]+$/, unidade => UNIDADES_CURTAS[unidade] ?? unidade)
    .replace('R$ ', 'R$')
}

export const comSinal = (centavos: number): string =>
  `${centavos < 0 ? '−' : '+'}${formatarCentavos(Math.abs(centavos))}`
