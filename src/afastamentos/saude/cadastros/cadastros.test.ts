/*
 * Exercises the registry from typed data to stored documents: cleaning and refusals, council
 * recognition, spreadsheet reading, and finally saving and permissions on a test server. The tests
 * before the last one are plain function calls. The last one runs in a fixed order, because its
 * later steps rely on documents written by the earlier ones.
 */
import { apagarDocumento, atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { normalizarLocalDeAtendimento, normalizarProfissional, type ProfissionalDeSaude } from './cadastroDeSaude'
import {
  lerPlanilhaDeProfissionais,
  reconhecerConselho,
  separarImportacaoDeProfissionais,
} from './planilhaDeProfissionais'
import { importarProfissionais, salvarProfissional } from './salvarCadastro'

/**
 * Name, number and state all need cleaning here; the tables spread their changes over this base,
 * so a row lists just what differs.
 */
const RUI = { nome: ' Rui   Matos ', conselho: 'CRM', numero: '0012.345-x', uf: 'rj' }
type Mudanca = Partial<ProfissionalDeSaude>

// With RMS, the 'rj' of the base is discarded and '000' keeps one zero. The end '5/1' is not an
// ISO day, so it becomes null without an error.
test.each<[Mudanca, Mudanca]>([
  [{}, { id: 'p_CRM_RJ_12345X', nome: 'Rui Matos', ativo: true, origem: 'tela' }],
  [
    { conselho: 'RMS', numero: '000' },
    { id: 'p_RMS_BR_0', uf: null },
  ],
  [
    { pcmso: [{ empresaId: 'e', de: '2026-01-05', ate: '5/1' }] },
    { pcmso: [{ empresaId: 'e', de: '2026-01-05', ate: null }] },
  ],
])('profissional %j', (mudanca, esperado) =>
  expect(normalizarProfissional({ ...RUI, ...mudanca }).profissional).toMatchObject(esperado),
)

// toEqual compares the whole list, so an extra phrase or another order fails too. 'CRFA' is
// refused because the match is exact and the list has 'CRFa'; the CPF has 10 digits. In the last
// row, one line is dropped for lacking a start and the other ends a day before it begins.
test.each<[Mudanca, string[]]>([
  [{ nome: 'Zé', conselho: 'CRFA', numero: '-' }, ['Escreva o nome', 'Escolha o conselho', 'Escreva o número']],
  [{ uf: 'XX', cpf: '1234567890', email: 'rui@casa' }, ['UF do CRM', 'O CPF', 'O e-mail']],
  [
    {
      pcmso: [
        { empresaId: 'e', de: '', ate: null },
        { empresaId: 'e', de: '2026-02-01', ate: '2026-01-31' },
      ],
    },
    ['cada linha precisa', 'o fim tem de ser'],
  ],
])('profissional recusado %j', (mudanca, erros) =>
  expect(normalizarProfissional({ ...RUI, ...mudanca })).toEqual({
    profissional: null,
    erros: erros.map(trecho => expect.stringContaining(trecho)),
  }),
)

// 'UPA' has exactly the three letters required, so the name passes and only the field under test
// decides.
test('no local, a UF estranha some calada; o CNES curto, não', () => {
  expect(normalizarLocalDeAtendimento({ nome: 'UPA', tipo: 'upa', uf: 'XX' }).local).toMatchObject({ uf: null })
  expect(normalizarLocalDeAtendimento({ nome: 'UPA', tipo: 'upa', cnes: '123' }).local).toBeNull()
})

// '12' is not code 1 because the pattern wants a word boundary after the digit, and 'micro'
// contains 'cro' only inside a word. 'Medicina e fonoaudiologia' shows that the more specific
// pattern is tried first.
test('o conselho, como cada planilha o escreve', () => {
  const escritos = ['2 - CRO', '12', 'Medicina e fonoaudiologia', 'médico', 'Ministério', 'micro']
  expect(escritos.map(reconhecerConselho)).toEqual(['CRO', null, 'CRFa', 'CRM', 'RMS', null])
})

// The header is the third row. 'Ana Luz' and 'Ana' share an id because '01' loses its zero, and
// the first name stays. The row with only a state is skipped as blank. Caio has no state, so the
// error points to row 8 as counted in the sheet.
test('a planilha se lê do cabeçalho em diante, e a coluna "CRM" diz o conselho', () => {
  const folha = [
    ['Relatório'],
    [],
    ['Médico', 'CRM', 'UF'],
    ['Ana Luz', '01', 'RJ'],
    ['', '', 'RJ'],
    ['Ana', '1', 'rj'],
    ['Bia', '2', 'SP'],
    ['Caio', '3'],
  ]
  expect(
    separarImportacaoDeProfissionais(lerPlanilhaDeProfissionais(folha).linhas, [{ id: 'p_CRM_SP_2' }]),
  ).toMatchObject({
    novos: [{ id: 'p_CRM_RJ_1', nome: 'Ana Luz', origem: 'importacao' }],
    jaExistem: [{ nome: 'Bia' }],
    repetidosNaPlanilha: 1,
    comErro: [{ linha: 8 }],
  })
})

// Fifteen empty rows push the header to the sixteenth, one past those searched. The second sheet
// lacks a number column; the third has a good header but only a blank row.
test.each([
  [[...Array(15).fill([]), ['Nome', 'CRM'], ['Ana', '1']], 'coluna "Nome"'],
  [[['Nome', 'UF']], 'número do registro'],
  [
    [
      ['Nome', 'Número'],
      ['', ''],
    ],
    'nenhuma linha',
  ],
])('planilha que não se importa %#', (folha, erro) => expect(lerPlanilhaDeProfissionais(folha).erro).toContain(erro))

test('um registro existe uma vez só, corrige-se sem apagar, e só o DP mexe', async () => {
  const { servidor, pagina } = await entrarNoAmbienteDeTeste('RH')
  const colecao = `orgs/${AMBIENTE_DE_TESTE}/cadastros_saude`
  const de = (numero: string, nome = 'Rui Matos') => normalizarProfissional({ ...RUI, nome, numero }).profissional!
  // This record must exist before the next import, which then writes just number 2 and leaves the
  // name 'Rui Matos' untouched by 'Outro'.
  await importarProfissionais([de('1')])
  expect(await importarProfissionais([de('1', 'Outro'), de('2')])).toMatch(/^1 profissional.*; 1 já estava/)
  // Number 2 is taken, so the correction throws before writing and number 1 is still active for
  // the next step.
  await expect(salvarProfissional({ ...de('1'), numero: '2' }, de('1'))).rejects.toThrow('Já existe um cadastro')
  await salvarProfissional({ ...de('1'), numero: '3' }, de('1'))
  expect(await servidor.banco.buscar(colecao, {})).toMatchObject([
    { id: 'p_CRM_RJ_1', nome: 'Rui Matos', ativo: false, observacao: 'Registro corrigido para CRM 3/RJ.' },
    { id: 'p_CRM_RJ_2', ativo: true },
    { id: 'p_CRM_RJ_3', ativo: true },
  ])

  const operacao = await abrirPagina(servidor, 'Operacional')
  const recusa = { code: 'permission-denied' }
  const caminho = `${colecao}/p_CRM_RJ_2`
  // Another role cannot change a record, and even the RH page cannot delete one.
  await expect(
    atualizarDocumento(documentoPorCaminho(operacao.banco, caminho), { ativo: false }),
  ).rejects.toMatchObject(recusa)
  await expect(apagarDocumento(documentoPorCaminho(pagina.banco, caminho))).rejects.toMatchObject(recusa)
  await operacao.fechar()
})
