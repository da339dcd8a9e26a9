/*
 * Exercises the municipality trigger on a real test server: a record is written, changed, and read
 * back once the triggers have finished. The tests share one server, and each case has its own
 * record, so none sees what another left.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { Funcionario } from '../tipos'
import { caminhoDaFicha } from './fichas'

const servidor = await abrirServidorDeTeste()
const { banco, gatilhos } = servidor
afterAll(() => servidor.fechar())

const [RIO, NITEROI] = ['3304557', '3303302']

// Each row has what happened, the fields that change and the code expected afterwards. A dotted
// key changes just that nested field.
test.each<[string, object, string]>([
  ['foi para outra cidade', { cidade: 'NITEROI' }, NITEROI],
  ['foi para outra, e já trouxe o código', { cidade: 'Niterói', 'esocial.codMunicEndereco': '1' }, '1'],
  ['foi para uma cidade que a tabela não conhece', { cidade: 'Nikity' }, ''],
  ['foi para outro estado, onde há duas com o nome', { cidade: 'Bom Jesus', uf: '' }, ''],
  ['só completou o estado', { uf: 'RJ' }, RIO],
  ['veio de uma planilha que escreve o estado com a cidade', { cidade: 'RIO DE JANEIRO - RJ' }, RIO],
  ['apagou a cidade', { cidade: '' }, RIO],
])('o município que vai ao governo: quem %s', async (titulo, muda, codigo) => {
  // Turns the title into a document id of its own, with no spaces, accents or punctuation.
  const caminho = caminhoDaFicha(AMBIENTE_DE_TESTE, titulo.replace(/\W/g, '-'))
  await banco.gravar(caminho, { nome: 'Ana', cidade: 'Rio de Janeiro', esocial: { codMunicEndereco: RIO } })
  // The creation has to settle first, so that what is measured next comes from the change alone.
  await gatilhos.esperar()
  await banco.atualizar(caminho, muda)
  await gatilhos.esperar()
  const codigoDe = async () => (await banco.ler<Funcionario>(caminho))?.esocial?.codMunicEndereco
  expect(await codigoDe()).toBe(codigo)
  // Rows that ended in a blank code go on: once the city is one the table knows, the blank must be
  // filled.
  if (codigo) return
  await banco.atualizar(caminho, { cidade: 'Niterói', uf: 'RJ' })
  await gatilhos.esperar()
  expect(await codigoDe()).toBe(NITEROI)
})

test('uma cidade de cem mil letras não segura quem espera pelo servidor', async () => {
  const caminho = caminhoDaFicha(AMBIENTE_DE_TESTE, 'sem-fim')
  await banco.gravar(caminho, { nome: 'Ana', cidade: 'Rio de Janeiro', esocial: { codMunicEndereco: RIO } })
  // Eight characters 12,500 times make the hundred thousand. No municipality has that name, so the
  // code ends blank, and within the ten seconds allowed.
  await banco.atualizar(caminho, { cidade: 'Niterói '.repeat(12_500) })
  await gatilhos.esperar()
  expect((await banco.ler<Funcionario>(caminho))?.esocial?.codMunicEndereco).toBe('')
}, 10_000)
