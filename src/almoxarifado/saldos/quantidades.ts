import { lerQuantidade } from '@/data/texto/quantidade'

/** O estoque conta em milésimos: 0,1 + 0,2 tem de dar 0,3. */
export const emMilesimos = (quantidade: number): number => Math.round(quantidade * 1000) / 1000 + 0

// "1.500" tanto pode ser mil e quinhentos como um e meio.
const PONTO_DUVIDOSO = /^[1-9]\d{0,2}\.\d{3}$/

/** O que se digitou ("1,5", "1.5" ou "1500"); nulo para o que não se lê com certeza. */
export function quantidadeDigitada(digitado: unknown): number | null {
  const texto = String(digitado ?? '').trim()
  const lida = PONTO_DUVIDOSO.test(texto) ? null : lerQuantidade(texto)
  return lida === null ? null : emMilesimos(lida)
}

/** A quantidade de uma linha guardada, sem o sinal; 0 para o que não é número. */
export const quantidadeDaLinha = ({ quantidade }: { quantidade?: unknown }): number =>
  typeof quantidade === 'number' && Number.isFinite(quantidade) ? emMilesimos(Math.abs(quantidade)) : 0

const EM_PORTUGUES = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 3 })

export const formatarQuantidade = (quantidade: number | null | undefined): string =>
  typeof quantidade === 'number' && Number.isFinite(quantidade) ? EM_PORTUGUES.format(emMilesimos(quantidade)) : '—'

export const quantosPorExtenso = (n: number, singular: string, plural: string): string =>
  `${EM_PORTUGUES.format(n)} ${n === 1 ? singular : plural}`
