/*
 * Checks that what a company owes on a card, or loaded in excess, is settled once when the person
 * moves to another company. The setup buys June at the matriz, records the punches and only then
 * moves people; the tests close months and read the settlements in later orders. They share one
 * database and run in order: later tests count on the June closings and on the orders the first
 * one leaves behind.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { avisosSemCiente } from '../../pedidos/travasEAvisos'
import { empresaDeEnsaio } from './paraTestes'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const paginas = { rh: await abrirPagina(servidor, 'RH'), financeiro: await abrirPagina(servidor, 'Financeiro') }
afterAll(() => Promise.all(Object.values(paginas).map(pagina => pagina.fechar())))
const matriz = await empresaDeEnsaio(servidor.banco, AMBIENTE_DE_TESTE, '2026-06', paginas)
await servidor.banco.mesclar(`${RAIZ}/empresas/filial`, { nome: 'Alfa Filial', cnpj: '11222333000262' })
await servidor.banco.mesclar(`${RAIZ}/empresas/outra`, { nome: 'Beta Limpeza', cnpj: '45543915000181' })

/**
 * The check sits inside the helper, so a refused closing fails at once instead of showing up later
 * as a wrong settlement.
 */
async function apurar(competencia: Mes, empresaId = 'ensaio') {
  const pedido = { competencia, empresaId, gravar: true }
  const apurado = await noServidor<typeof import('./beneficioApurar.funcao')>('beneficioApurar', paginas.rh)(pedido)
  expect(apurado.recusa).toBeNull()
}
/**
 * Zero also stands for a person with no settlement in the order at all.
 */
const acertoDe = async (id: string, pedido: string) =>
  (await matriz.ler(pedido)).acertos.find(({ funcionarioId }) => funcionarioId === id)?.centavos ?? 0

/**
 * A departure by transfer counts up to the month before its last day: 2026-06-17 gives ate
 * 2026-05. Without a transferenciaId it counts up to the month of the last day itself.
 */
const saiu = (empresaId: string, ultimoDia: string, transferenciaId = 't') => ({
  transferenciaId,
  empresaId,
  ultimoDia,
  ate: transferenciaId ? mesAnterior(ultimoDia.slice(0, 7)) : ultimoDia.slice(0, 7),
})
/**
 * Replaces the whole list of earlier companies; fields not mentioned keep their values.
 */
const passar = (id: string, empresaId: string, empresasAnteriores: ReturnType<typeof saiu>[], ficha: object = {}) =>
  servidor.banco.mesclar(`${RAIZ}/funcionarios/${id}`, { empresaId, empresasAnteriores, ...ficha })
/**
 * With no argument it writes an empty list, and the tests then go back to handling the other
 * companies' orders.
 */
const rhCuidaDe = (...empresasPermitidas: string[]) =>
  servidor.banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas } })

await matriz.admitir('ana', '52998224725')
await matriz.admitir('bia', '11144477735')
await matriz.admitir('caio', '39053344705')
await matriz.admitir('davi', '16899535009')
await matriz.admitir('eva', '71428793860')
// Comes before the moves, while all five still belong to the matriz. June has 15 odd days, so each
// card gets 150.00.
await matriz.comprar('2026-06', 'VT')
// Two covers on even days make 17 days worked: 170.00 used against 150.00 bought, 20.00 owed.
await matriz.trabalhar('ana', { coberturas: [8, 10] })
// Two absences leave 13 days, 130.00 used.
await matriz.trabalhar('bia', { faltas: [25, 27] })
await matriz.trabalhar('caio', { coberturas: [8] })
await matriz.trabalhar('davi', {})
await matriz.trabalhar('eva', { coberturas: [8, 10] })

const NA_FILIAL = [saiu('ensaio', '2026-06-17')]
await passar('ana', 'filial', NA_FILIAL)
await passar('bia', 'filial', NA_FILIAL)
// No posto novo ela trabalha mais dias, e a filial compra os que faltam do mesmo mês.
await servidor.banco.mesclar(`${RAIZ}/escalas/bia`, { tipoJornada: '5x2' })
const complementar = await matriz.comprar('2026-06', 'VT', 'filial')
await servidor.banco.mesclar(`${RAIZ}/escalas/davi`, { tipoJornada: '5x2' })
const contratosAnteriores = [{ admissao: '2026-06-01', desligamentoEm: '2026-06-30' }]
// Caio is not transferred: his contract ended in June and another began in August, so the 10.00 of
// his cover must not follow him.
await passar('caio', 'filial', [saiu('ensaio', '2026-06-30', '')], { admissao: '2026-08-01', contratosAnteriores })

test('o que a matriz deve no cartão, ou carregou a mais, a filial acerta uma vez; o do contrato que acabou, não', async () => {
  await apurar('2026-06')
  await apurar('2026-06', 'filial')
  await rhCuidaDe('filial')
  const agosto = await matriz.congelar('2026-08', 'VT', 'filial')
  const acertos = (pedido: string) => Promise.all(['ana', 'bia', 'caio'].map(id => acertoDe(id, pedido)))
  // Bia's June was bought twice over, 150.00 by the matriz plus the complement from the filial,
  // and all of it is set against the 130.00 she used.
  const [comprado, usado] = [150_00 + (await matriz.ler(complementar)).direito!.bia!.centavos, 130_00]
  expect(await acertos(agosto)).toEqual([20_00, usado - comprado, 0])
  // Freezing again must neither double the settlement nor lose it.
  await matriz.agir('rh', agosto, 'congelar')
  expect(await acertos(agosto)).toEqual([20_00, usado - comprado, 0])
  // August is not approved yet, but it already holds these settlements, so September must not
  // repeat them.
  expect(await acertos(await matriz.congelar('2026-09', 'VT', 'filial'))).toEqual([0, 0, 0])
  await rhCuidaDe()

  await matriz.agir('rh', agosto, 'enviar-para-aprovacao')
  await matriz.agir('financeiro', agosto, 'aprovar')
  // Once August is approved and closed, the settlement passes from the order to the closing;
  // October must still find nothing left.
  await apurar('2026-08', 'filial')
  expect(await acertos(await matriz.congelar('2026-10', 'VT', 'filial'))).toEqual([0, 0, 0])
})

test.each([
  ['volta à matriz', [...NA_FILIAL, saiu('filial', '2026-10-15')]],
  ['nunca se transferiu, afinal', []],
])('quem %s não recebe outra vez o que a filial já carregou', async (_, passagens) => {
  await passar('ana', 'ensaio', passagens)
  const pedido = await matriz.congelar('2026-11', 'VT')
  expect(await acertoDe('ana', pedido)).toBe(0)
  // Both cases ask for the same month and benefit, so the order is cancelled before the next one
  // builds its own.
  await matriz.agir('rh', pedido, 'cancelar')
})

test('a apuração da matriz que mudou não dá nada até se refazer; depois, só a diferença', async () => {
  // Undoes the record left by the previous cases.
  await passar('ana', 'filial', NA_FILIAL)
  // Removes the entry and exit of the cover on day 10, taking Ana from 17 days to 16.
  for (const hora of [10, 22]) await servidor.banco.apagar(`${RAIZ}/pontos/ana-10-${hora}`)
  // The routine runs only after the triggers set off by the deletions have finished.
  await servidor.gatilhos.esperar()
  await servidor.rotinas.rodar('apuracoesQueMudaram', AMBIENTE_DE_TESTE, new Date())
  const dezembro = await matriz.congelar('2026-12', 'VT', 'filial')
  expect(await acertoDe('ana', dezembro)).toBe(0)
  const porRefazer = async () =>
    (await matriz.previa(dezembro)).avisos.find(({ chave }) => chave === 'outra-por-refazer')
  const aviso = (await porRefazer())!
  expect(aviso.pessoas).toContain('ana Lima — 06/2026 de Alfa Segurança')
  // The notice informs but does not hold the order back: it asks for no acknowledgement.
  expect(avisosSemCiente({ cientes: [] }, [aviso])).toEqual([])
  await apurar('2026-06')
  await matriz.agir('rh', dezembro, 'congelar')
  // June now owes 10.00, and August had already paid 20.00, so 10.00 comes back.
  expect(await acertoDe('ana', dezembro)).toBe(-10_00)
  expect(await porRefazer()).toBeUndefined()
})

test('corrigida a empresa errada da ficha, sem transferência, o mês que as duas compraram também se conta uma vez', async () => {
  // Changes the company alone, with no entry in empresasAnteriores, unlike passar.
  await servidor.banco.mesclar(`${RAIZ}/funcionarios/davi`, { empresaId: 'outra' })
  await matriz.comprar('2026-06', 'VT', 'outra')
  await apurar('2026-06', 'outra')
  expect(await acertoDe('davi', await matriz.congelar('2026-08', 'VT', 'outra'))).toBe(0)
})

test('de quem estava na empresa errada, o que ela deve no cartão acerta-o a certa, uma vez', async () => {
  await servidor.banco.mesclar(`${RAIZ}/funcionarios/eva`, { empresaId: 'outra' })
  const outubro = await matriz.comprar('2026-10', 'VT', 'outra')
  // Eva also worked two covers, so the 20.00 owed by the matriz enters the first order of her
  // right company.
  expect(await acertoDe('eva', outubro)).toBe(20_00)
  expect(await acertoDe('eva', await matriz.congelar('2026-11', 'VT', 'outra'))).toBe(0)
})
