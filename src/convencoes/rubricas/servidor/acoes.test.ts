/*
 * Runs the rubrica actions against a real test server and checks what ends up in the database.
 * Each test seeds rows for a company of its own, acts as a signed-in user, and then reads the
 * table back or asks which code overtime resolves to. The server and the environment are shared by
 * the tests, so isolation rests on the fresh company id made before each one. The cases cover
 * permissions, linking verbas to rubricas, saving, importing, deactivating and removing.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { setItem } from '@/data/gravacao/itens'
import { codigosDasVerbas } from '@/folha/contracheques/codigosDasVerbas'
import { rubricasPorVerba } from '@/folha/rubricasPorVerba'
import { ligarAmbiente } from '@/sessao/ambiente'
import { ligarSozinhoAgoraNaEmpresa, ligarVerbasNaEmpresa } from '../ligacoes/ligarNaEmpresa'
import { rubricaDeTeste } from '../paraTestes'
import type { DadosDaRubrica, RubricaDaEmpresa } from '../rubricaDaEmpresa'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
ligarAmbiente(AMBIENTE_DE_TESTE)

/**
 * Shared by the helpers below, which read `empresaId` when called; they work only after
 * `beforeEach` has set it.
 */
let empresas = 0
let empresaId = ''

/**
 * Writes straight to the database with triggers off, merging into what is there, so that seeding
 * goes through neither the actions nor their refusals.
 */
const guardar = (caminho: string, dados: object) => servidor.banco.semGatilhos().mesclar(`${RAIZ}/${caminho}`, dados)
/**
 * Reads again on each call, so an assertion sees what was stored and not an earlier copy.
 */
const tabela = () =>
  servidor.banco.buscar<RubricaDaEmpresa>(`${RAIZ}/esocial_tabelas`, { filtros: [['empresaId', '==', empresaId]] })
const rubrica = async (codigo: string) => (await tabela()).find(linha => linha.codigo === codigo)
/**
 * With `fechadaEm` it asks for the code as it stood when that month was closed; without it, for
 * the present one. The result is undefined when no row in the table serves the verba, which
 * includes a standard rubrica that was not seeded.
 */
const codigoDaExtra = async (fechadaEm?: string) =>
  codigosDasVerbas(await tabela(), empresaId, '2026-03', fechadaEm).get('horaExtra')
const pedir = (acao: string, pedido: object) => pedirAoEsocial({ acao, empresaId, ...pedido } as { acao: string })
const ligarAExtra = (codigo: string) => ligarVerbasNaEmpresa(empresaId, [{ verba: 'horaExtra', codigo }])

/**
 * The company id prefixes the document id, so code 1 of one test does not overwrite code 1 of
 * another.
 */
async function semear(...linhas: RubricaDaEmpresa[]) {
  for (const { id, ...linha } of linhas) await guardar(`esocial_tabelas/${empresaId}-${id}`, { ...linha, empresaId })
}

/**
 * Name and permissions are written before signing in, so the session starts with them. The name
 * matters: later checks expect 'Marta' as the author of a decision.
 */
async function entrar(papel: 'RH' | 'Financeiro', permissoes: object = {}) {
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids[papel]}`, { nome: 'Marta', permissoes })
  await entrarNoTeste(servidor, papel)
}

// Returning to RH without restrictions undoes whatever role or permissions the previous test left
// behind.
beforeEach(async () => {
  empresaId = `empresa-${++empresas}`
  await guardar(`empresas/${empresaId}`, { nome: empresaId })
  await entrar('RH')
})

test('só Admin e RH, nas suas empresas e pelas ações; o pedido torto é uma recusa', async () => {
  await semear(rubricaDeTeste('1', 'Horas extras'))
  await expect(pedir('nenhuma', {})).rejects.toMatchObject({ name: 'RecusaDoEsocial' })
  await expect(pedir('ligarVerbas', { ligacoes: 1 })).rejects.toMatchObject({ name: 'RecusaDoEsocial' })
  // Even RH may not write to the table directly; changes have to pass through the actions.
  await expect(setItem('esocial_tabelas', `${empresaId}-1`, { codigo: '2' })).rejects.toThrow()
  await entrar('RH', { empresasPermitidas: ['outra'] })
  await expect(ligarAExtra('1')).rejects.toThrow('não alcança esta empresa')
  await entrar('Financeiro')
  await expect(ligarAExtra('1')).rejects.toThrow()
  // After the refusals overtime still has no code, so none of the attempts left a partial write.
  expect(await codigoDaExtra()).toBeUndefined()
})

test('trocar a ligação não muda o mês já fechado, e a recusa de uma verba não segura as outras', async () => {
  await semear(rubricaDeTeste('1', 'A', { verba: 'horaExtra' }), rubricaDeTeste('2', 'B'), rubricaDeTeste('3', 'C'))
  // One second in the past puts the closing clearly before the links made below.
  const fechadaEm = new Date(Date.now() - 1_000).toISOString()
  const ligar = (doDesconto: string) =>
    ligarVerbasNaEmpresa(empresaId, [
      { verba: 'descontoFaltas', codigo: doDesconto },
      { verba: 'horaExtra', codigo: '2' },
    ])
  // The same code for two verbas in one request rejects the whole request. With code 3 only
  // descontoFaltas is refused and overtime still goes through.
  await expect(ligar('2')).rejects.toThrow('escolhida para duas verbas')
  expect((await ligar('3')).recusadas).toMatchObject([{ verba: 'descontoFaltas' }])
  // The present answer is the new code 2, while the month closed before the change keeps code 1.
  expect([await codigoDaExtra(), await codigoDaExtra(fechadaEm)]).toEqual(['2', '1'])
  expect(await servidor.banco.ler(`${RAIZ}/esocial_config/${empresaId}`)).toMatchObject({
    decisoesDasVerbas: { horaExtra: { codigo: '2', por: 'Marta' } },
  })
})

test('a verba que perde a rubrica para outra verba volta à rubrica padrão', async () => {
  await semear(rubricaDeTeste('TV005', 'Padrão'), rubricaDeTeste('1', 'A', { verba: 'horaExtra' }))
  // Code 1 moves to the Sunday and holiday overtime verba, leaving ordinary overtime without it.
  // TV005 is seeded so that the return to the standard can be seen.
  await ligarVerbasNaEmpresa(empresaId, [{ verba: 'horaExtraDomFer', codigo: '1' }])
  expect(await codigoDaExtra()).toBe('TV005')
})

test('a rubrica com que uma folha fechou não sai da tabela; a ligada por engano, sim', async () => {
  // Neither row was ever sent, so being known to the government cannot be what keeps row 1 in the
  // table.
  const nova = { noGoverno: 'nunca_enviada' } as const
  await semear(rubricaDeTeste('1', 'A', { verba: 'horaExtra' }, nova), rubricaDeTeste('2', 'B', {}, nova))
  const fechadaEm = new Date(Date.now() - 1_000).toISOString()
  await guardar(`folhas_fechadas/${empresaId}`, { empresaId, competencia: '2026-03', fechadaEm })
  // Row 2 gets the verba after the closing and loses it again at once, so no closed payroll used
  // it. Row 1 had it at the closing, and only row 2 can be removed.
  await ligarAExtra('2')
  await ligarAExtra('TV005')
  expect(await pedir('tirarRubricas', { codigos: ['1', '2'] })).toMatchObject({ tiradas: 1 })
  expect(await codigoDaExtra(fechadaEm)).toBe('1')
})

test('a noite liga o que bate, e não religa o que uma pessoa desfez', async () => {
  const anoitecer = () => servidor.rotinas.rodar('ligarVerbasDeNoite', AMBIENTE_DE_TESTE)
  await semear(rubricaDeTeste('1', 'Horas extras'))
  await anoitecer()
  expect(await rubrica('1')).toMatchObject({ dados: { verba: 'horaExtra' }, ligadaPeloSistema: {} })
  // Going back to the standard is recorded as a person's decision, which the second night must
  // respect.
  await ligarAExtra('TV005')
  await anoitecer()
  expect(await codigoDaExtra()).toBeUndefined()
  // Here `true` lets the explicit request link again what a person had undone, and `antes` reports
  // the code to go back to.
  expect((await ligarSozinhoAgoraNaEmpresa(empresaId, true)).ligadas).toEqual([
    { verba: 'horaExtra', codigo: '1', antes: 'TV005' },
  ])
})

test('desfazer o que se ligou sozinho deixa a verba que um colega decidiu depois', async () => {
  await semear(rubricaDeTeste('1', 'Horas extras'), rubricaDeTeste('2', 'Outra'))
  const { ligadas } = await ligarSozinhoAgoraNaEmpresa(empresaId)
  // The undo request puts back the earlier code, but `seAinda` makes it depend on the verba still
  // having the code that was linked automatically.
  const desfazer = ligadas.map(({ verba, codigo, antes }) => ({ verba, codigo: antes, seAinda: codigo }))
  expect(desfazer).toMatchObject([{ verba: 'horaExtra', seAinda: '1' }])
  // A colleague's choice of code 2 breaks that condition, so the undo is refused. Once code 1 is
  // linked again the same request is accepted.
  await ligarAExtra('2')
  const { recusadas } = await ligarVerbasNaEmpresa(empresaId, desfazer)
  expect(recusadas).toMatchObject([{ verba: 'horaExtra', motivo: expect.stringContaining('código 2, e fica assim') }])
  expect(await codigoDaExtra()).toBe('2')
  await ligarAExtra('1')
  expect((await ligarVerbasNaEmpresa(empresaId, desfazer)).recusadas).toEqual([])
  expect(await codigoDaExtra()).toBeUndefined()
})

test('salvar recusa o código tomado, tira a verba da antiga e devolve a alterada ao contador e ao governo', async () => {
  await semear(rubricaDeTeste('1', 'A', { verba: 'horaExtra' }, { conferidaEm: '2026-01-01' }))
  const salvar = (nova: boolean, linha: RubricaDaEmpresa) => pedir('salvarLinhaDeTabela', { nova, linha })
  await expect(salvar(true, rubricaDeTeste('1', 'B'))).rejects.toThrow('já é da rubrica')
  // A type 2 rubrica is a discount and cannot carry overtime, which is an earning.
  await expect(salvar(true, rubricaDeTeste('2', 'B', { tpRubr: '2', verba: 'horaExtra' }))).rejects.toThrow(
    'outro tipo',
  )
  // The saved row names no verba, yet the link survives, because saving content does not alter it.
  // The accountant's check is dropped and the row is marked as changed since it was sent.
  await salvar(false, rubricaDeTeste('1', 'Outro nome'))
  expect(await rubrica('1')).toMatchObject({ noGoverno: 'alterada_depois', dados: { verba: 'horaExtra' } })
  expect(await rubrica('1')).not.toHaveProperty('conferidaEm')
  // Creating a row with a verba already in use takes it from the old one, and the answer says
  // which row lost it.
  expect(await salvar(true, rubricaDeTeste('2', 'B', { verba: 'horaExtra' }))).toMatchObject({ verbaTiradaDe: '1' })
  expect(await codigoDaExtra()).toBe('2')
})

test('adiar o "Vale a partir de" não tira a rubrica dos meses de antes', async () => {
  await semear(rubricaDeTeste('1', 'A', { verba: 'horaExtra' }, { iniValid: '2025-01' }))
  const salvar = async (iniValid: string, dados: Partial<DadosDaRubrica>) => {
    await pedir('salvarLinhaDeTabela', { linha: rubricaDeTeste('1', 'A', dados, { iniValid }) })
    const linhas = await tabela()
    // Each entry joins the CP and IRRF codes that overtime has in that month, so one array shows
    // where the change begins.
    return ['2026-12', '2027-01', '2027-02', '2027-03'].map(mes => {
      const extra = rubricasPorVerba(linhas, mes).porVerba.get('horaExtra')
      return `${extra?.codIncCP} ${extra?.codIncIRRF}`
    })
  }
  // Only `Date` is faked, so real timers go on running for the server. Restoring the clock in
  // `onTestFinished` works even when an assertion fails.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-05T12:00:00-03:00') })
  onTestFinished(() => void vi.useRealTimers())
  // The change starts in January 2027, so December keeps the old 11 in CP and the following months
  // show 00.
  expect(await salvar('2027-01', { codIncCP: '00' })).toEqual(['11 11', '00 11', '00 11', '00 11'])
  expect(await codigoDaExtra()).toBe('1')
  // Moving the start to March gives January and February back their old codes instead of leaving
  // them without a rubrica.
  expect(await salvar('2027-03', { codIncCP: '00' })).toEqual(['11 11', '11 11', '11 11', '00 11'])
  // A que está por começar muda daí em diante, e também se antecipa.
  expect(await salvar('2027-02', { codIncCP: '00', codIncIRRF: '9' })).toEqual(['11 11', '11 11', '00 9', '00 9'])
})

test('importar de novo não muda nada, e duas linhas não ficam com a mesma verba', async () => {
  await semear(rubricaDeTeste('1', 'A'))
  // Row 1 exists and gets a new name and a usage note, rows 2 and 3 compete for overtime, and row
  // 4 has no nature and must stay pending.
  const linhas = [
    { ...rubricaDeTeste('1', 'Outro nome'), extra: { usada: false } },
    ...['2', '3'].map(codigo => rubricaDeTeste(codigo, 'B', { verba: 'horaExtra' })),
    rubricaDeTeste('4', 'C', { natRubr: '' }),
  ]
  const pedido = {
    linhas,
    atualizarExistentes: true,
    trazerSemNatureza: true,
    origem: { tipo: 'xml', arquivo: 'a.xml' },
  }
  expect(await pedir('importarRubricas', pedido)).toMatchObject({
    criadas: 2,
    pendentes: 1,
    atualizadas: 1,
    usoAnotado: 1,
  })
  // The identical request must count zero throughout, which shows that rows are compared with what
  // is stored and not simply rewritten.
  expect(await pedir('importarRubricas', pedido)).toMatchObject({
    criadas: 0,
    pendentes: 0,
    atualizadas: 0,
    usoAnotado: 0,
  })
  // The first row to claim the verba keeps it; row 3 is created without one.
  expect((await tabela()).filter(({ dados }) => dados.verba)).toMatchObject([{ codigo: '2' }])
})

test('a rubrica em uso não se desativa; a que o governo conhece não sai da tabela', async () => {
  // Each code from 1 to 4 has a different reason to be refused: a verba, a release for manual
  // launch, a recurring launch and a draft event. Code 5 has none. Codes 6 and 7 were never sent
  // but are in use.
  const codigos = ['1', '2', '3', '4', '5']
  await semear(
    ...['6', '7'].map(c => rubricaDeTeste(c, c, {}, { noGoverno: 'nunca_enviada' })),
    ...codigos.map(c =>
      rubricaDeTeste(
        c,
        c,
        { verba: c === '1' ? 'horaExtra' : null },
        c === '2' || c === '3' ? {} : { noGoverno: 'nunca_enviada' },
      ),
    ),
  )
  await guardar('config/dp', {
    rubricasLancaveis: ['2', '6'].map(codRubr => ({ empresaId, codRubr, ideTabRubr: 'T' })),
  })
  // A recurring launch from March to July 2020 covers five months. The expected message names
  // months up to 05/2020 and counts the other two, June and July.
  const lancado = { empresaId, competencia: '2020-03', situacao: 'ativo', recorrente: true, ate: '2020-07' }
  for (const codRubr of ['3', '7'])
    await guardar(`lancamentos_previa/${codRubr}`, { ...lancado, rubrica: { codRubr, ideTabRubr: 'T' } })
  await guardar('esocial_eventos/e', {
    empresaId,
    codigo: 'S-1010',
    situacao: 'rascunho',
    referencia: { codRubr: '4' },
  })

  // Five codes less four refusals leave one done, and the refusals come in the order of the codes
  // asked for.
  expect(await pedir('situacaoDasRubricas', { codigos, ativa: false, motivo: 'Não se usa mais' })).toMatchObject({
    feitas: 1,
    recusadas: [
      { onde: 'verba' },
      { onde: 'contracheque' },
      { motivo: expect.stringContaining('05/2020 e mais 2.') },
      { onde: 'rascunho' },
    ],
  })
  expect((await rubrica('5'))?.desativada).toMatchObject({ por: 'Marta' })
  // Never having been sent is not enough: the release of 6 and the launch of 7 still hold them in
  // the table.
  expect(await pedir('tirarRubricas', { codigos: ['6', '7'] })).toMatchObject({
    tiradas: 0,
    recusadas: [{ onde: 'contracheque' }, { onde: 'lancamentos' }],
  })
  await pedir('situacaoDasRubricas', { codigos, ativa: true })
  expect(await rubrica('5')).not.toHaveProperty('desativada')
  // Only 5 goes. The others are still held by the reasons above, and 2 and 3 are not marked as
  // never sent either.
  expect(await pedir('tirarRubricas', { codigos })).toMatchObject({ tiradas: 1 })
  expect(await rubrica('5')).toBeUndefined()
})
