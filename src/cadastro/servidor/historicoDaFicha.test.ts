/*
 * Checks the ficha history function end to end: a test server is opened with one page per role,
 * RH's page writes a ficha, and each test reads its history back through the same call the client
 * makes. The tests share that one ficha and depend on their order. The first two compare the whole
 * list left by the setup, while the later ones add writes of their own and look only at the newest
 * entries.
 */
import { atualizarDocumento, documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import {
  AMBIENTE_DE_TESTE,
  abrirServidorDeTeste,
  type PapelDeTeste,
  type ServidorDeTeste,
} from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test } from 'vitest'

const FICHA = `orgs/${AMBIENTE_DE_TESTE}/funcionarios/ana`

let servidor: ServidorDeTeste
let paginas: Record<'RH' | 'Operacional' | 'Colaborador', PaginaDeTeste>
beforeAll(async () => {
  servidor = await abrirServidorDeTeste()
  const abrir = (papel: PapelDeTeste) => abrirPagina(servidor, papel)
  const [RH, Operacional, Colaborador] = await Promise.all([abrir('RH'), abrir('Operacional'), abrir('Colaborador')])
  paginas = { RH, Operacional, Colaborador }

  const ficha = documentoPorCaminho(RH.banco, FICHA)
  const esocial = { jornada: { qtdHrsSem: 44 } }
  await gravarDocumento(ficha, { nome: 'Ana Lima', salarioCentavos: 200_000, conta: '123', esocial })
  await atualizarDocumento(ficha, { salarioCentavos: 250_000, cargo: 'Vigia', 'esocial.jornada.qtdHrsSem': 36 })
  await atualizarDocumento(ficha, { conta: '999' })
  // Repeats the value already stored, so it must leave no entry: four writes, three entries
  // expected.
  await atualizarDocumento(ficha, { conta: '999' })
})
afterAll(async () => {
  await Promise.all(Object.values(paginas).map(pagina => pagina.fechar()))
  await servidor.fechar()
})

/**
 * Asks for the first page only, which holds at most 50 entries, newest first.
 */
async function historico(papel: keyof typeof paginas) {
  const resposta = await noServidor<typeof import('./historicoDaFicha.funcao')>('historicoDaFicha', {
    nuvem: paginas[papel].nuvem,
  })({ fichaId: 'ana', depoisDe: null })
  return resposta.registros
}

test('cada gravação que muda a ficha deixa uma entrada, com quem a fez e os dois valores', async () => {
  const registros = await historico('RH')
  expect(registros.map(({ tipo, autorNome, mexeuNoBanco }) => [tipo, autorNome, mexeuNoBanco])).toEqual([
    ['mudou', 'RH', true],
    ['mudou', 'RH', false],
    ['cadastrou', 'RH', true],
  ])
  // Index 1 is the second write, since the list runs backwards. Values arrive as text, a nested
  // field goes by its dotted path, and a field that did not exist before has an empty "de".
  expect(registros[1]!.mudancas).toEqual([
    { campo: 'salarioCentavos', de: '200000', para: '250000' },
    { campo: 'esocial.jornada.qtdHrsSem', de: '44', para: '36' },
    { campo: 'cargo', de: '', para: 'Vigia' },
  ])
})

test('quem não vê salários recebe que ele mudou, e nada de valores, contas nem do que está fora do quadro', async () => {
  const registros = await historico('Operacional')
  // The entry that changed only "conta" disappears whole, leaving two. A hidden salary shows as
  // "•", but stays empty where there was none before.
  expect(registros.map(({ mudancas }) => mudancas)).toEqual([
    [
      { campo: 'salarioCentavos', de: '•', para: '•' },
      { campo: 'cargo', de: '', para: 'Vigia' },
    ],
    [
      { campo: 'nome', de: '', para: 'Ana Lima' },
      { campo: 'salarioCentavos', de: '', para: '•' },
    ],
  ])
  await expect(historico('Colaborador')).rejects.toThrow('não permite')
})

test('o que uma função do servidor grava fica em nome de quem a chamou; uma rotina, no do sistema', async () => {
  await servidor.banco.emNomeDe({ uid: 'u1', nome: 'Rosana' }).atualizar(FICHA, { setor: 'BASE' })
  await servidor.banco.atualizar(FICHA, { setor: 'RESERVA' })
  // The routine wrote last, so it comes first.
  const [rotina, pessoa] = await historico('RH')
  expect([rotina?.origem, rotina?.autorNome, pessoa?.autorNome]).toEqual(['sistema', undefined, 'Rosana'])
})

test('a ficha que ficou conta também o que se fez na que foi juntada a ela', async () => {
  const juntada = `orgs/${AMBIENTE_DE_TESTE}/funcionarios/repetida`
  await servidor.banco.gravar(juntada, { nome: 'ANA LIMA', matricula: '7' })
  await servidor.banco.apagar(juntada)
  // This link makes the query include the entries of "repetida", and is itself the newest change
  // to "ana". The function drops "apagou" entries of joined fichas, so "cadastrou" comes next.
  await servidor.banco.atualizar(FICHA, { juntouFichas: ['repetida'] })
  const registros = await historico('RH')
  expect(registros.slice(0, 2).map(({ fichaId, tipo }) => [fichaId, tipo])).toEqual([
    ['ana', 'mudou'],
    ['repetida', 'cadastrou'],
  ])
})
