/*
 * Checks who can read, write and act on the eSocial and Reinf data, by signing in with test roles
 * against a test server. One document per company is seeded in each collection before the tests
 * run, and entrar gives back small helpers that read, list or call the server action as that role.
 * The server and its data are shared by the tests, so what one of them writes is still there for
 * the next.
 */
import {
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  lerDocumento,
  onde,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { empresaPronta } from './empregador/paraTestes'
import { COLECOES_DA_BAIXA_DO_ESOCIAL, COLECOES_DA_FILA, COLECOES_DO_ESOCIAL } from './eventos/colecoes'

const servidor = await abrirServidorDosTestes()
const banco = servidor.banco.semGatilhos()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const RECUSADA = { code: 'permission-denied' }
const EMPRESAS = ['norte', 'sul']

const DO_DP = [...Object.values(COLECOES_DO_ESOCIAL), ...Object.values(COLECOES_DA_BAIXA_DO_ESOCIAL)]
const DA_REINF = ['reinf_config', 'reinf_eventos']
/**
 * The queue collections and cofre are added here but not to the lists of open collections in the
 * table below, which is how the test expects them to be closed even to Admin.
 */
const TODAS = [...DO_DP, ...DA_REINF, ...Object.values(COLECOES_DA_FILA), 'cofre']

for (const id of EMPRESAS) {
  await banco.gravar(`${RAIZ}/empresas/${id}`, empresaPronta({}, { id }))
  // One shape serves all the collections. The code S-5011 matters for the totals: the finance role
  // reads only company totals there, and another code could make its rows fail.
  const dados = { empresaId: id, empresaOrigemId: id, empresaDestinoId: id, codigo: 'S-5011' }
  for (const colecao of TODAS) await banco.gravar(`${RAIZ}/${colecao}/${id}`, dados)
}

/**
 * The company limit is written to the profile before signing in and cleared when the test ends,
 * because the same user serves the other tests.
 */
async function entrar(papel: PapelDeTeste, empresasPermitidas?: string[]) {
  const perfil = `${RAIZ}/usuarios/${servidor.uids[papel]}`
  if (empresasPermitidas) {
    await banco.atualizar(perfil, { permissoes: { empresasPermitidas } })
    onTestFinished(() => banco.atualizar(perfil, { permissoes: {} }).then(() => {}))
  }
  const { banco: dele, nuvem } = await entrarNoTeste(servidor, papel)
  const documento = (colecao: string, id: string) => documentoPorCaminho(dele, `${RAIZ}/${colecao}/${id}`)
  return {
    documento,
    pedir: noServidor<typeof import('./servidor/esocialAcao.funcao')>('esocialAcao', { nuvem }),
    // A refused query becomes an empty list, so callers can't tell refusal from no match. The ids
    // are sorted to compare with EMPRESAS, which is already in order.
    listar: (colecao: string, ...filtros: ReturnType<typeof onde>[]) =>
      lerConsulta(consulta(colecaoPorCaminho(dele, `${RAIZ}/${colecao}`), ...filtros)).then(
        ({ docs }) => docs.map(({ id }) => id).sort(),
        () => [],
      ),
    // False means either refused or absent, so it proves a refusal only for a document known to
    // have been seeded.
    le: (colecao: string, id: string) =>
      lerDocumento(documento(colecao, id)).then(
        lido => lido.exists(),
        () => false,
      ),
  }
}

const DO_FINANCEIRO = ['esocial_competencias', 'esocial_totalizadores', ...DA_REINF]

// Each row gives the role, the collections open to it and, optionally, the companies it is limited
// to. The last rows are built from the server's remaining roles, so a new role is expected to read
// nothing until it gets a row of its own.
test.each<[PapelDeTeste, string[], string[]?]>([
  ['Admin', [...DO_DP, ...DA_REINF]],
  ['RH', [...DO_DP, ...DA_REINF]],
  ['RH', [...DO_DP, ...DA_REINF], ['norte']],
  ['Financeiro', DO_FINANCEIRO],
  ['Financeiro', DO_FINANCEIRO, ['norte']],
  ...(Object.keys(servidor.uids) as PapelDeTeste[])
    .filter(papel => !['Admin', 'RH', 'Financeiro'].includes(papel))
    .map((papel): [PapelDeTeste, string[]] => [papel, []]),
])('%s lê só o que é seu, e não grava nada (caso %#)', async (papel, abertas, empresas) => {
  const { listar, le, documento } = await entrar(papel, empresas)
  for (const colecao of TODAS) {
    // Without a limit both companies are expected; with norte only, sul must read as false even in
    // an open collection.
    const suas = abertas.includes(colecao) ? (empresas ?? EMPRESAS) : []
    for (const id of EMPRESAS) expect(await le(colecao, id), `${colecao}/${id}`).toBe(suas.includes(id))
    // The listing has to be a subset of what is allowed, not equal to it: an unfiltered query may
    // be refused whole and come back empty, but one id too many fails.
    expect(suas, colecao).toEqual(expect.arrayContaining(await listar(colecao)))
    await expect(gravarDocumento(documento(colecao, 'norte'), { empresaId: 'norte' })).rejects.toMatchObject(RECUSADA)
  }
})

// A query passes only when its filter stays within the company codes. Adding S-5001 empties the
// result, although the S-5011 documents alone would match. The extra document is written after the
// table test above, whose listings would otherwise find an id outside EMPRESAS.
test('o Financeiro vê os totais da empresa, e não os de cada trabalhador, nem age no eSocial', async () => {
  await banco.gravar(`${RAIZ}/esocial_totalizadores/ana`, { empresaId: 'norte', codigo: 'S-5001' })
  const { listar, le, pedir } = await entrar('Financeiro')
  const totais = (...codigos: string[]) => listar('esocial_totalizadores', onde('codigo', 'in', codigos))
  expect(await totais('S-5011', 'S-5012')).toEqual(EMPRESAS)
  expect(await totais('S-5011', 'S-5001')).toEqual([])
  expect(await le('esocial_totalizadores', 'ana')).toBe(false)
  await expect(pedir({ acao: 'situacao', empresaId: 'norte' })).rejects.toMatchObject(RECUSADA)
})

test('quem só cuida de uma empresa não pede nada pela outra', async () => {
  await banco.gravar(`${RAIZ}/esocial_lotes/sul`, { empresaId: 'sul' })
  const { pedir } = await entrar('RH', ['norte'])
  // Carries the fields of the various actions at once, and the message is matched too, so a
  // refusal for some other reason does not pass.
  const pedido = { empresaId: 'sul', loteId: 'sul', porGerarId: 'sul', codigo: 'S-1000', ambiente: 'falso', teto: 1 }
  for (const acao of [
    'situacao',
    'gerar',
    'configurarAmbiente',
    'baixarDoEsocial',
    'consultarAgora',
    'alteracaoInformada',
  ])
    await expect(pedir({ acao, ...pedido })).rejects.toThrow('não alcança')
})

test('a produção só liga com as quatro condições, e só o Admin entra nela ou sai dela', async () => {
  await banco.gravar(`${RAIZ}/empresas/norte`, empresaPronta({}, { cnpj: '12.ABC.345/01DE-35' }))
  const admin = await entrar('Admin')
  const rh = await entrar('RH')
  const ligar = { acao: 'configurarAmbiente', empresaId: 'norte', ambiente: 'producao' }
  // The confirmation is the digits of the CNPJ with its letters dropped: 12.ABC.345/01DE-35 gives
  // 123450135.
  const inteiro = { ...ligar, motivo: 'Dia da virada', confirmacao: '123450135' }
  expect(await admin.pedir(inteiro)).toMatchObject({
    pendencias: [{ chave: 'producao.teste' }, { chave: 'producao.rubricas' }],
  })
  await banco.mesclar(`${RAIZ}/esocial_lotes/norte`, { situacao: 'processado', ambiente: 'restrita' })
  const rubrica = { tipo: 'rubrica', conferidaEm: '2026-01-01', dados: { natRubr: '1000' } }
  await banco.mesclar(`${RAIZ}/esocial_tabelas/norte`, rubrica)
  // Each round spoils one field of a request that is otherwise complete: first the reason, then
  // the last digit of the confirmation.
  for (const falta of [{ motivo: 'não' }, { confirmacao: '123450136' }])
    expect((await admin.pedir({ ...inteiro, ...falta })).ok).toBe(false)
  await expect(rh.pedir(inteiro)).rejects.toMatchObject(RECUSADA)
  expect((await admin.pedir(inteiro)).ok).toBe(true)
  // Production is already on at this point, so this checks the way out as well as the way in.
  await expect(rh.pedir({ ...inteiro, ambiente: 'falso' })).rejects.toMatchObject(RECUSADA)
})
