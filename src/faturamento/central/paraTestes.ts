/*
 * Builds complete invoices, billing lines, withholdings and credit notes for the tests, which then
 * state only the fields that matter to them.
 */
import type { ItemAFaturar } from '../emitir/tipos'
import type { Fatura } from '../tipos'

/**
 * The overrides are spread last, so passing a field as undefined removes its default, as a test
 * does with contratoId.
 */
export const fatura = (id: string, campos: Partial<Fatura> = {}): Fatura => ({
  id,
  status: 'Emitida',
  clienteId: 'a',
  contratoId: 'k',
  competencia: '2026-02',
  dataEmissao: '2026-03-02',
  dataVencimento: '2026-03-10',
  valorCentavos: 100_000,
  ...campos,
})

export const linha = (chave: string, campos: Partial<ItemAFaturar> = {}): ItemAFaturar => ({
  chave,
  origem: 'contrato',
  clienteId: 'a',
  contratoId: 'k',
  postoIds: [],
  descricao: 'Portaria',
  competencia: '2026-03',
  previstoCentavos: 100_000,
  glosaCentavos: 0,
  brutoCentavos: 100_000,
  retencoes: null,
  retidoCentavos: 0,
  liquidoCentavos: 100_000,
  dataPrevista: '2026-04-01',
  dataVencimento: '2026-04-10',
  envioAte: '',
  limiteDoCliente: '',
  situacao: 'no_prazo',
  motivos: [],
  alertas: [],
  ...campos,
})

/**
 * Returns just the retencoes field, to be spread into an invoice. Keep the gross equal to the
 * invoice's value when that is not 100,000.
 */
export const retendo = (totalRetidoCentavos: number, brutoCentavos = 100_000): Pick<Fatura, 'retencoes'> => ({
  retencoes: {
    brutoCentavos,
    totalRetidoCentavos,
    liquidoCentavos: brutoCentavos - totalRetidoCentavos,
    creditoInssCentavos: 0,
    itens: [],
  },
})

export const ato = (em: string) => ({ em, por: 'Ana', motivo: 'engano' })

export const credito = (em: string, valorCentavos: number) => ({
  ...ato(em),
  id: 'n1',
  seq: 1,
  descricao: 'falta no posto',
  competencia: em.slice(0, 7),
  valorCentavos,
})
