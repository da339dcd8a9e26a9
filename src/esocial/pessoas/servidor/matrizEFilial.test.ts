/*
 * Follows one guard from head office to a branch across the turn of the year, moving the clock by
 * hand. The module-level code seeds both companies, their tables and one badge model each; the
 * single test then admits, transfers, walks through the days, checks who pays each month and
 * finally dismisses. The steps build on each other: the S-2200 is accepted before the transfer,
 * and the S-2206 before the dismissal.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { RUBRICAS_PADRAO } from '@/convencoes/rubricas/rubricasPadrao'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { modeloDoPronto, modelosProntos } from '@/documentos/crachas/prontos/modelosProntos'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { CARGOS_COM_CBO, fichaPronta } from '../../admissao/paraTestes'
import { empresaPronta } from '../../empregador/paraTestes'
import { aceitarEvento } from '../../eventos/servidor/aceite'
import { naMesaDoServidor } from '../../eventos/servidor/mesa'
import type { EventoDaPessoa } from '../vinculo'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const { banco, gatilhos, rotinas } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * 15:00 UTC is noon in Brasília, so the calendar day is the same in both zones.
 */
const irPara = (dia: string) => vi.setSystemTime(new Date(`${dia}T15:00:00Z`))
// Only `Date` is faked: real timers keep running, so asynchronous work that waits on them does not
// hang. The clock starts two days before the last day at head office.
vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: new Date('2026-12-29T15:00:00Z') })
afterAll(() => void vi.useRealTimers())

const registrar =
  noServidor<typeof import('@/documentos/crachas/servidor/registrarCrachasEmitidos.funcao')>('registrarCrachasEmitidos')
const verificar = noServidor<typeof import('@/documentos/crachas/servidor/verificarCracha.funcao')>('verificarCracha')

/**
 * Seeds and acceptances written through this handle fire no triggers; those set off by the
 * transfer are awaited explicitly further down.
 */
const quieto = banco.semGatilhos()
const comQr = modelosProntos.find(({ id }) => id === 'minimo')!
const modelos = []
// Both CNPJs begin with 11.222.333 and differ only in the establishment and check digits, which
// makes them two places of one employer. That is why the move yields an S-2206 and not an exit
// plus an admission.
for (const [id, cnpj] of [
  ['matriz', '11.222.333/0001-81'],
  ['filial', '11.222.333/0002-62'],
] as const) {
  await quieto.gravar(`${RAIZ}/empresas/${id}`, empresaPronta({}, { id, nome: id, cnpj }))
  await quieto.gravar(`${RAIZ}/esocial_config/${id}`, { ambiente: 'producao' })
  // The model takes the company's id, which lets `cracha` send the same value as `empresaId` and
  // `modeloId`.
  modelos.push({ ...modeloDoPronto(comQr, { cor: '', nome: id, empresaId: id, paraVigilante: false }), id })
  for (const rubrica of RUBRICAS_PADRAO)
    await quieto.gravar(`${RAIZ}/esocial_tabelas/${id}${rubrica.codRubr}`, {
      tipo: 'rubrica',
      empresaId: id,
      codigo: rubrica.codRubr,
      iniValid: '2024-01',
      dados: { ...rubrica, ideTabRubr: 'TARVO' },
    })
}
await quieto.gravar(`${RAIZ}/config/dp`, { cargos: CARGOS_COM_CBO })
await quieto.gravar(`${RAIZ}/config/crachas`, { modelos })

const eventos = async (...situacoes: string[]) =>
  (
    await banco.buscar<EventoDaPessoa>(`${RAIZ}/esocial_eventos`, {
      filtros: [['referencia.funcionarioId', '==', 'ivo']],
    })
  ).filter(({ situacao }) => situacoes.includes(situacao))
const aceitar = (evento: EventoDaPessoa | undefined) =>
  naMesaDoServidor(quieto, AMBIENTE_DE_TESTE, mesa => aceitarEvento(mesa, evento!, { recibo: `1.1.${'1'.repeat(19)}` }))

async function cracha(empresaId: string) {
  const pedido = { empresaId, modeloId: empresaId, funcionarioIds: ['ivo'], emissaoISO: hoje() }
  // The path is cut at the slashes; the first two pieces are skipped and the next two are the
  // organisation and the token.
  const [, , orgId = '', token = ''] = (await registrar(pedido)).caminhos.ivo!.split('/')
  // Each call verifies the same badge anew, so its answer follows the simulated day.
  return async () => (await verificar({ orgId, token })).estado
}

test('o vigilante que passa à filial na virada do ano: o crachá vale todos os dias, dezembro é da matriz, e a saída chega ao governo', async () => {
  const ficha = fichaPronta({ id: 'ivo', empresaId: 'matriz', admissao: '2024-03-10', status: 'Ativo' })
  await quieto.gravar(`${RAIZ}/funcionarios/ivo`, ficha)
  await quieto.gravar(`${RAIZ}/escalas/ivo`, { funcionarioId: 'ivo', status: 'Ativo' })
  const referencia = { tipo: 'pessoa', funcionarioId: 'ivo' }
  await pedirAoEsocial<typeof import('../../eventos/servidor/gerar.acao')>({
    ...{ acao: 'gerar', codigo: 'S-2200', empresaId: 'matriz', referencia },
  })
  await aceitar((await eventos('rascunho'))[0])
  const daMatriz = await cracha('matriz')

  await pedirAoEsocial<typeof import('../transferencia/servidor/transferir.acao')>({
    ...{ acao: 'transferir', funcionarioId: 'ivo', empresaId: 'matriz' },
    ...{ empresaDestinoId: 'filial', ultimoDiaNaOrigem: '2026-12-31' },
  })
  await gatilhos.esperar()
  const daFilial = await cracha('filial')
  // ISO dates sort as text. The upper bound is excluded, so the loop covers six days, from 29
  // December to 3 January.
  for (let dia = '2026-12-29'; dia < '2027-01-04'; dia = somarDias(dia, 1)) {
    irPara(dia)
    const ainda = dia <= '2026-12-31'
    // The head office badge is valid up to and including 31 December, while the branch badge
    // already works on the 29th, leaving no day without a valid one.
    expect([dia, await daMatriz(), await daFilial()]).toEqual([dia, ainda ? 'valido' : 'desligado', 'valido'])
    // O governo só aceita o local novo quando ele já vale.
    await rotinas.rodar('eventosPorGerar', AMBIENTE_DE_TESTE)
    // The routine runs on every simulated day, yet on 2 and 3 January there is still a single
    // S-2206: repeating it creates no duplicate.
    expect((await eventos('rascunho')).map(({ codigo }) => codigo)).toEqual(ainda ? [] : ['S-2206'])
  }
  // With `empresaId` null the month is read without choosing a company, so the answer shows which
  // one holds the person.
  const quemPaga = async (competencia: string) =>
    (await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia, empresaId: null, hoje: hoje() })).quadro.get('ivo')
      ?.empresaId
  expect([await quemPaga('2026-12'), await quemPaga('2027-01')]).toEqual(['matriz', 'filial'])

  await aceitar((await eventos('rascunho'))[0])
  irPara('2027-02-10')
  const desligar = async (desligamento: string) =>
    pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>({
      acao: 'confirmarDesligamento',
      funcionarioId: 'ivo',
      origem: await congelarAcerto(banco, 'ivo', { vale: '100', desligamento }),
    })
  // The last day at the origin was 31 December, so a dismissal dated 20 December falls before the
  // first day at the branch.
  await expect(desligar('2026-12-20')).rejects.toThrow('só chegou a esta empresa em 01/01/2027')
  await desligar('2027-02-08')
  // The list must have exactly one item, so the refused attempt left no draft behind.
  expect(await eventos('rascunho')).toMatchObject([
    { codigo: 'S-2299', empresaId: 'filial', entrada: { mtvDeslig: '02', dtDeslig: '2027-02-08' } },
  ])
})
