/*
 * Exercises the trigger that marks a transport route as outdated when an employee moves, against a
 * real test server. Each case writes a record, updates it and checks the flag once the triggers
 * have settled.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const servidor = await abrirServidorDeTeste()
const { banco, gatilhos } = servidor
afterAll(() => servidor.fechar())

/**
 * A calculated route with a summary but no `trechos`; the constant below is the opposite case,
 * rides entered by hand with no calculation date.
 */
const VELHA = { rotaResumo: 'Ônibus 483', rotaCalculadaEm: '2026-06-01T10:00:00Z' }
const onibus = [{ id: 't', descricao: '483', modo: 'onibus', tarifaId: null, tarifaCentavos: 500, viagensDia: 2 }]

// Columns: title, initial `valeTransporte`, update, and whether the flag is expected. In the
// spreadsheet case the postcode and number stay equal and `R. A` still contains the last word of
// `Rua A`, so it counts as the same door.
test.each<[string, object, object, boolean]>([
  ['mudou de casa', VELHA, { logradouro: 'Rua B' }, true],
  ['mudou de casa, com a rota escrita à mão', { trechos: onibus }, { cep: '24020-000' }, true],
  ['mudou de casa, e de rota', { trechos: onibus }, { logradouro: 'Rua B', 'valeTransporte.trechos': [] }, false],
  ['traçou a nova de uma vez', VELHA, { numero: '9', 'valeTransporte.rotaCalculadaEm': '2026-07-01T10:00:00Z' }, false],
  ['só tem o mesmo endereço escrito de outro modo', VELHA, { logradouro: 'RUA A.', cep: '20920040' }, false],
  ['veio de uma planilha que abrevia a rua', VELHA, { logradouro: 'R. A', cidade: 'Rio' }, false],
  ['só completou o endereço', VELHA, { bairro: 'Centro' }, false],
  ['não tem rota', {}, { logradouro: 'Rua B' }, false],
])('a rota do vale ainda sai da casa de antes? Quem %s', async (titulo, valeTransporte, muda, desatualizada) => {
  // The title becomes the record id, which keeps the cases from sharing a record.
  const caminho = `${RAIZ}/funcionarios/${titulo.replace(/\W/g, '-')}`
  // No city or district is stored at first, so an update that adds `bairro` completes the address
  // rather than changing it.
  await banco.gravar(caminho, { nome: 'Ana', logradouro: 'Rua A', numero: '7', cep: '20920-040', valeTransporte })
  // Lets the triggers of the first write finish, so that what is checked comes from the update
  // alone.
  await gatilhos.esperar()
  await banco.atualizar(caminho, muda)
  await gatilhos.esperar()
  // A record that was never flagged has no such field, hence the fallback to false.
  expect((await banco.ler<Funcionario>(caminho))?.valeTransporte?.rotaDesatualizada ?? false).toBe(desatualizada)
})
