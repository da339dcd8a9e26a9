/*
 * Checks the CSV rows of bills and expenses against whole lines of text, covering both the names
 * found and the fallbacks for what is missing. Fixtures carry only the fields the rows need, hence
 * the casts.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import { planoDeContasPadrao } from '../plano/planoDeContas'
import { linhasDasDespesas, linhasDoFaturamento } from './linhasDosRegistros'

const empresas = [{ id: 'e', nome: 'Vigia' }]
/**
 * Joins the values in key order, so a moved column breaks the test while a renamed one does not.
 */
const emTexto = (linhas: object[]) => linhas.map(linha => Object.values(linha).join('|'))

test('a fatura é da empresa do contrato, e o que falta sai dito', () => {
  // Bill 'a' reaches Vigia through contract 'c'; 'b' has no contract, an unknown client and no due
  // date, so it shows each fallback.
  const faturas = [
    {
      id: 'a',
      contratoId: 'c',
      clienteId: 'sol',
      valorCentavos: 123_456,
      dataVencimento: '2026-03-10',
      status: 'Paga',
    },
    { id: 'b', clienteId: 'sumiu', valorCentavos: 5, status: 'Cancelada' },
  ] as Fatura[]
  const cadastros = { empresas, clientes: [{ id: 'sol', nome: 'Sol' }], contratos: [{ id: 'c', empresaId: 'e' }] }
  expect(emTexto(linhasDoFaturamento(faturas, cadastros))).toEqual([
    'a|Vigia|Sol|1234,56|10/03/2026|Paga',
    'b|sem empresa|N/A|0,05|--/--/----|Cancelada',
  ])
})

test('a conta dividida sai numa linha por parte, com o id dela', () => {
  const conta = { status: 'Pendente', valorCentavos: 300, dataCompetencia: '2026-03-01' }
  // The parts add up to the 300 of the account; the second points at a category and a post that do
  // not exist.
  const rateio = [
    { categoriaId: 'x', postoId: 'p', centavos: 100 },
    { categoriaId: 'fora-do-plano', postoId: 'sumiu', centavos: 200 },
  ]
  // 'b' has only a free-text category. 'vales' keeps its split inside beneficioPedido, and with a
  // single part it is not marked 'sim'.
  const despesas = [
    { ...conta, id: 'a', empresaId: 'e', fornecedorNome: 'Loja', dataVencimento: '2026-03-10', rateio },
    { ...conta, id: 'b', categoria: 'Brindes' },
    { ...conta, id: 'vales', categoriaId: 'x', beneficioPedido: { rateio: [{ postoId: 'p', centavos: 300 }] } },
  ] as Despesa[]
  const categorias = [{ ...planoDeContasPadrao.at(-1)!, id: 'x', nome: 'Fardas' }]
  const cadastros = { empresas, postos: [{ id: 'p', nome: 'Doca' }], centros: [], categorias }
  expect(emTexto(linhasDasDespesas(despesas, cadastros))).toEqual([
    'a|Vigia|Doca|Fardas|1,00|01/03/2026|Loja|10/03/2026|Pendente|sim',
    'a|Vigia|SEDE|sem categoria|2,00|01/03/2026|Loja|10/03/2026|Pendente|sim',
    'b|sem empresa|SEDE|Brindes|3,00|01/03/2026|||Pendente|',
    'vales|sem empresa|Doca|Fardas|3,00|01/03/2026|||Pendente|',
  ])
})
