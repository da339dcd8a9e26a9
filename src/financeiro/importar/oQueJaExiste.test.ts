/*
 * Runs the search for existing bills against the test environment, with bills and fixed bills
 * really recorded in it. The first test follows one sheet through the kinds of match and then
 * imports one of its rows to see that it stays unreported. The second checks that the company,
 * reached through the `posto`, separates bills that otherwise look the same.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { addItem, setItem } from '@/data/gravacao/itens'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { gravarOuFalhar } from '../pagar/chamadas'
import { despesaDaContaFixa } from '../recorrentes/mesesDaContaFixa'
import { CRIADORES } from './criarTitulos'
import { avisosDoQueJaExiste } from './oQueJaExiste'
import { lerPlanilhaDeAgendamentos } from './planilhaDeAgendamentos'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')

const CNPJ = '11.222.333/0001-81'
const planilha = (...linhas: [string, number, string, string?][]) =>
  lerPlanilhaDeAgendamentos([
    ['Vencimento', 'Valor', 'Fornecedor', 'CNPJ'],
    ...linhas.map(([dia, valor, nome, cnpj]) => [dia, valor, nome, cnpj]),
  ]).linhas.map(linha => ({ linha, destino: { naoApontados: [] } }))

test('a planilha diz que contas já existem, antes de se gravar alguma coisa', async () => {
  const campos = {
    descricao: 'Aluguel',
    valorCentavos: 4_000_00,
    dataVencimento: '2040-05-10',
    dataCompetencia: '2040-05-10',
  }
  const deles = { fornecedorNome: 'Imóveis Sul', fornecedorDocumento: CNPJ }
  await gravarOuFalhar([{ op: 'criar', id: 'aluguel', campos: { ...campos, ...deles } }])
  const luz = { descricao: 'Luz', fornecedorNome: 'Luz', valorCentavos: 90_00, valorEstimado: true, ativo: true }
  // It takes effect in June 2040, so the May row for "Luz" has nothing to repeat, while the June
  // one is reported even though 80 differs from the estimated 90.
  await addItem('contas_fixas', { ...luz, diaVencimento: 20, vigenciaInicio: '2040-06' })
  // O dia 30 é um sábado: já lançada, a conta de junho vence em julho.
  const agua = { ...luz, descricao: 'Água', fornecedorNome: 'Água', diaVencimento: 30, vigenciaInicio: '2040-06' }
  const id = await addItem('contas_fixas', agua)
  await gravarOuFalhar([
    { op: 'criar', id: 'agua', campos: despesaDaContaFixa({ ...agua, id }, '2040-06', {}, 'tela') },
  ])

  const linhas = planilha(
    ['10/05/2040', 4000, 'IMOVEIS SUL LTDA', CNPJ],
    ['10/06/2040', 4000, 'Imóveis Sul', CNPJ],
    ['21/05/2040', 80, 'Luz'],
    ['21/06/2040', 80, 'Luz'],
    ['30/06/2040', 80, 'Água'],
  )
  expect(await avisosDoQueJaExiste(linhas)).toEqual([
    expect.stringMatching(/^Linha 2: Já existe um lançamento de Imóveis Sul com o MESMO valor/),
    expect.stringMatching(/^Linha 5: "Luz" se repete/),
    expect.stringMatching(/^Linha 6: Já há uma conta de R\$.90,00 a Água, .*vence em 02\/07\/2040/),
  ])
  // Importada a do mês seguinte, o mesmo ficheiro não a aponta: ela não entra outra vez.
  await CRIADORES.pagar.criar(linhas.slice(1, 2))
  expect((await avisosDoQueJaExiste(linhas)).map(aviso => aviso.slice(0, 7))).toEqual(['Linha 2', 'Linha 5', 'Linha 6'])
})

test.each([
  ['de outra empresa', 'a', 0],
  ['da mesma', 'b', 1],
])('a conta que se repete num posto, e a linha que só diz o posto, %s', async (_, postoId, avisos) => {
  // The path to the company is `posto`, then `contrato`, then `empresaId`. The fixed bill belongs
  // to 'b', so a row in 'a' owes through another company and gets no warning.
  for (const id of ['a', 'b']) {
    await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/contratos/${id}`, { empresaId: id })
    await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/postos/${id}`, { nome: id, contratoId: id })
  }
  const rede = { descricao: 'Internet', fornecedorNome: 'Rede', valorCentavos: 100_00, postoId: 'b', ativo: true }
  // The id is fixed, so the second case rewrites this record instead of adding another that would
  // change the count.
  await setItem('contas_fixas', 'rede', { ...rede, diaVencimento: 20, vigenciaInicio: '2040-06' })
  const linhas = planilha(['20/06/2040', 100, 'Rede']).map(uma => ({ ...uma, destino: { naoApontados: [], postoId } }))
  expect(await avisosDoQueJaExiste(linhas)).toHaveLength(avisos)
})
