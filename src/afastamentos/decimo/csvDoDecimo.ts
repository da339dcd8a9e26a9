/*
 * Writes the 13th salary sheet as semicolon-separated text, with a title, the headings, one row
 * per person and a total row.
 */
import { celulaCsv, centavosParaCsv } from '@/data/csv/csv'
import { type ItemDoDecimo, somaDosItens } from './itensDoDecimo'

/**
 * Item rows and totals both follow this order, so it must match the last six headings.
 */
const VALORES = [
  'brutoCentavos',
  'primeiraParcelaAPagarCentavos',
  'inssCentavos',
  'irrfCentavos',
  'segundaParcelaAPagarCentavos',
  'fgtsCentavos',
] as const

/** Este arquivo vai sem aspas; só as leva o texto que mudaria de coluna ou viraria fórmula. */
const celula = (texto = ''): string => (/[;"\r\n]|^[=+\-@\t]/.test(texto) ? celulaCsv(texto) : texto)

export function csvDoDecimo(ano: number, itens: readonly Pick<ItemDoDecimo, 'func' | 'r'>[]): string {
  // The IRRF total is left blank, but its cell stays so that later columns keep their place.
  const totais = VALORES.map(campo => (campo === 'irrfCentavos' ? '' : centavosParaCsv(somaDosItens(itens, campo))))
  return [
    ['13º salário', ano],
    [],
    ['Nome;Cargo;Avos;13º bruto;1ª parcela;INSS;IRRF;2ª parcela;FGTS'],
    ...itens.map(({ func, r }) => [
      celula(func.nome),
      celula(func.cargo),
      r.avos,
      ...VALORES.map(campo => centavosParaCsv(r[campo])),
    ]),
    ['', `TOTAL (${itens.length})`, '', ...totais],
  ]
    .map(celulas => celulas.join(';'))
    .join('\n')
}
