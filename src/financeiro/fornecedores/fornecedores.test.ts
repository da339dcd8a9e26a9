/*
 * Checks the supplier rules directly on plain objects: certificate states, filters and ordering,
 * totals, loose names, the record to be saved and the match between an expense and a supplier. The
 * day is fixed, and two small builders fill in the fields that the cases share.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { situacaoDasCertidoes } from './certidoes'
import { fornecedorDaDespesa } from './fornecedorDaDespesa'
import { filtrarFornecedores, nomesSoltos, ordenarFornecedores, resumoDosLancamentos } from './listaDeFornecedores'
import { registroDoFornecedor } from './registroDoFornecedor'

const hoje = '2026-05-01'
/**
 * The only certificate is 'fgts', so requiring another type makes it stop counting.
 */
const com = (nome: string, validade: string, documentosExigidos: string[] = []) => ({
  id: nome,
  nome,
  documentosExigidos,
  documentos: [{ id: 'fgts', validade }],
})
const conta = (campos: Partial<Despesa>): Despesa => ({ id: 'd', status: 'Pendente', valorCentavos: 100, ...campos })

// In order: expiring today is still regular; an expired one counts even when nothing is required;
// an undated one is missing, not expired; and with only 'federal' required, the expired 'fgts' is
// ignored.
test.each([
  [hoje, ['fgts'], { regular: true, vencendo: ['fgts'] }],
  ['2026-04-30', [], { regular: false, vencidos: ['fgts'] }],
  ['', ['fgts'], { regular: false, faltando: ['fgts'] }],
  ['2026-04-30', ['federal'], { vencidos: [], documentosIrregulares: ['federal'] }],
])('válida até "%s", exigindo %j', (validade, exigidos, situacao) =>
  expect(situacaoDasCertidoes(com('A', validade, exigidos), hoje)).toMatchObject(situacao),
)

// A requires a type it does not have, so its near date is ignored: it fails the filter and sorts
// last. The 30 days end on 2026-05-31, which takes in C and leaves out B. D has already expired,
// so it fails the filter but comes first in the order.
test('filtro e ordem só olham as certidões que contam', () => {
  const todos = [
    com('A', '2026-05-02', ['federal']),
    com('B', '2026-06-01'),
    com('C', '2026-05-31'),
    com('D', '2026-04-30'),
  ]
  const resumos = new Map()
  expect(filtrarFornecedores(todos, { certidao: 'vence-30', hoje, resumos }).map(({ id }) => id)).toEqual(['C'])
  expect(ordenarFornecedores(todos, 'certidao-proxima', resumos).map(({ id }) => id)).toEqual(['D', 'C', 'B', 'A'])
})

test('o resumo separa o pago do que falta, sem as canceladas', () => {
  // The first expense gives 30 paid and 70 open, the second 100 paid, and the cancelled one
  // nothing.
  const contas = [
    conta({ pagamentos: [{ em: hoje, valorCentavos: 30 }] }),
    conta({ status: 'Pago', dataPagamento: hoje, valorPagoCentavos: 100 }),
    conta({ status: 'Cancelada' }),
  ]
  expect(resumoDosLancamentos(contas)).toEqual({
    totalCentavos: 200,
    pagoCentavos: 130,
    emAbertoCentavos: 70,
    lancamentos: 2,
  })
})

test('só está solta a conta com nome digitado e sem cadastro', () => {
  const exclusao = { motivo: '', por: 'Ana', porUid: 'a', em: '', statusAnterior: 'Pendente' as const }
  // After the first, each expense has a single trait that rules it out: a link, an origin or an
  // exclusion.
  const contas = [{ id: 'solta' }, { fornecedorId: 'f' }, { origem: 'folha' }, { exclusao }].map(campos =>
    conta({ fornecedorNome: 'Luz', ...campos }),
  )
  expect(nomesSoltos(contas)).toEqual([{ nome: 'Luz', quantas: 1 }])
})

test('quem não vê a chave Pix não a apaga ao salvar', () =>
  expect(registroDoFornecedor({ nome: ' Sol ' }, false)).not.toHaveProperty('chavePix'))

// Fourteen digits get the CNPJ punctuation and eleven the CPF one; other text is only trimmed.
test.each([
  [' 11222333/0001-81 ', '11.222.333/0001-81'],
  ['52998224725', '529.982.247-25'],
  ['pela metade 12', 'pela metade 12'],
])('o documento digitado %s guarda-se %s', (cnpj, guardado) =>
  expect(registroDoFornecedor({ nome: 'Sol', cnpj }, false)).toMatchObject({ cnpj: guardado }),
)

// The id and the document find nobody in these rows, so the name decides, unless both sides have
// documents with different roots. The two branches share the root 11.444.777.
test.each([
  ['de um homônimo', '529.982.247-25', '111.444.777-35', false],
  ['de quem a ficha não diz o documento', '529.982.247-25', '', true],
  ['sem documento na conta', '', '111.444.777-35', true],
  ['da filial', '11.444.777/0001-61', '11.444.777/0002-42', true],
])('a conta cujo fornecedor foi apagado vai pelo nome: %s', (_, fornecedorDocumento, cnpj, achou) => {
  const despesa = { fornecedorId: 'apagado', fornecedorNome: 'José da Silva', fornecedorDocumento }
  const fornecedor = { id: 'f', nome: 'JOSE DA SILVA', cnpj }
  expect(fornecedorDaDespesa(despesa, [fornecedor])).toBe(achou ? fornecedor : null)
})
