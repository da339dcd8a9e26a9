/*
 * Exercises the contract sheet's pure functions together with the list reading, the pending months
 * and the printed paper that share its data. The fixtures at the top are spread and overridden in
 * the tests, so a change to one of them can shift several expectations. Dates are fixed strings,
 * and the reading functions receive today's date as an argument, which keeps the results
 * independent of the clock.
 */
import { expect, test } from 'vitest'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Contrato, Fatura } from '../../tipos'
import { lerContratos, resumoDosContratos } from '../leituraDosContratos'
import { mesesPendentes } from '../mesesPendentes'
import { papelDosContratos } from '../papelDosContratos'
import { contratoComOAditivo, problemaDoAditivo, type RascunhoDoAditivo } from './aditivos'
import { cartaDoReajuste } from './cartaDoReajuste'
import { linhaDoTempoDoContrato } from './linhaDoTempoDoContrato'

/**
 * Has no end date, so an end of term shows up in a result only when an amendment put it there.
 */
const CONTRATO: Contrato = {
  id: 'k',
  numero: 'CT-1',
  clienteId: 'c',
  empresaId: 'e',
  status: 'Ativo',
  fiscal: { servicoId: 's' },
  valorMensalCentavos: 1000_00,
  vigenciaInicio: '2026-03-10',
}
/**
 * The stray spaces and the trailing punctuation are deliberate: the timeline test expects them
 * cleaned from title and detail.
 */
const ADITIVO: RascunhoDoAditivo = {
  tipo: 'prazo',
  numero: ' 2 ',
  data: '2026-05-02',
  descricao: ' Prorroga.; ',
  mudarVigencia: true,
  novaVigenciaFim: '2027-03-09',
  valorMensalCentavos: 0,
}
/**
 * Starts from a contract with no amendment list, which also covers the empty fallback.
 */
const comAditivo = (mudanca: Partial<RascunhoDoAditivo>) =>
  contratoComOAditivo({}, { ...ADITIVO, ...mudanca }, 'Ana', new Date(0))
const fatura = (campos: Partial<Fatura>): Fatura => ({
  id: 'f',
  status: 'Emitida',
  clienteId: 'c',
  contratoId: 'k',
  valorCentavos: 100,
  ...campos,
})

// The first row breaks two rules at once and fixes their order: the date is reported before the
// description. The fourth uses the contract's own start day, so equality counts as too early, and
// the last accepts an empty new end because the switch is off.
test.each<[Partial<RascunhoDoAditivo>, string | null]>([
  [{ data: '', descricao: '' }, 'Informe a data da assinatura.'],
  [{ descricao: ' ' }, 'Descreva o que mudou.'],
  [{ novaVigenciaFim: '' }, 'Informe a vigência nova.'],
  [{ novaVigenciaFim: '2026-03-10' }, 'A vigência nova termina antes do início do contrato.'],
  [{ novaVigenciaFim: '', mudarVigencia: false }, null],
])('aditivo com %j', (mudanca, frase) => expect(problemaDoAditivo({ ...ADITIVO, ...mudanca }, CONTRATO)).toBe(frase))

test('só o aditivo de prazo, e com a chave ligada, mexe no contrato', () => {
  expect(comAditivo({}).vigenciaFim).toBe('2027-03-09')
  // The date typed stays recorded in the amendment even though it was not applied to the contract.
  expect(comAditivo({ mudarVigencia: false })).toEqual({
    aditivos: [expect.objectContaining({ novaVigenciaFim: '2027-03-09', aplicouVigencia: false })],
  })
  // The switch is still on here, yet type 'valor' ignores it, and an amount of 0 is stored as
  // null.
  expect(comAditivo({ tipo: 'valor' })).toEqual({
    aditivos: [expect.objectContaining({ novaVigenciaFim: null, valorMensalCentavos: null })],
  })
})

test('a linha do tempo vem do mais novo, no dia daqui, sem o arquivado nem a fatura por emitir', () => {
  // 01:00 UTC on 1 June is still 31 May in the local time zone, which the second expected line
  // relies on.
  const marcos = linhaDoTempoDoContrato({
    contrato: { ...CONTRATO, ...comAditivo({}) },
    encerramentos: [{ contratoId: 'k', tipo: 'revertido', quando: '2026-06-01T01:00:00Z', porNome: 'Ana' }],
    documentos: [{ nome: 'a.pdf', enviadoEm: '2026-04-01T12:00:00Z', arquivado: true }],
    ordens: [
      { numero: '2026/0001', titulo: 'Poda', abertaEm: '2026-04-10T12:00:00Z', concluidaEm: '2026-05-02T12:00:00Z' },
      { numero: '2026/0002', titulo: 'Poda', abertaEm: '2026-04-12T12:00:00Z', concluidaEm: null },
    ],
    faturas: [fatura({ status: 'Prevista' }), fatura({ dataNotaFiscal: '2026-05-02' })],
  })
  // Three events fall on 2026-05-02 and keep the order in which the timeline assembles them:
  // amendment, order, invoice. The finished order appears once, on its completion day, and not
  // again on its opening day.
  expect(marcos.map(({ dia, titulo }) => `${dia} ${titulo}`)).toEqual([
    '2027-03-09 Fim da vigência',
    '2026-05-31 Encerramento revertido',
    '2026-05-02 Aditivo 2 (Prazo)',
    '2026-05-02 Ordem concluída',
    '2026-05-02 Fatura emitida',
    '2026-04-12 Ordem aberta',
    '2026-03-10 Início da vigência',
  ])
  expect(marcos[2]?.detalhe).toBe('Prorroga · vigência até 09/03/2027')
})

test('a leitura conta cada pessoa uma vez, cobra o que falta e deixa o suspenso fora do mensal', () => {
  // Three people are contracted; the assignments below supply two, which is what raises 'equipe'.
  const funcoes = [{ funcao: 'Vigia', quantidade: 3, escala: '', horaInicio: '', horaFim: '', horario: '' }]
  const lidos = lerContratos({
    hoje: '2026-06-15',
    indices: null,
    documentos: null,
    encerramentos: [],
    contratos: [
      { ...CONTRATO, funcoes, enderecos: [{ postoId: 'p' }], descricao: '<b>' },
      { ...CONTRATO, id: 'parado', status: 'Suspenso' },
      { ...CONTRATO, id: 'findo', status: 'Encerrado' },
      { ...CONTRATO, id: 'por-emitir' },
      { ...CONTRATO, id: 'cobrado-noutro-sistema', empresaId: 'nova' },
    ],
    cfgFat: { inicioNoSistema: { nova: { competencia: '2026-06' } } },
    postos: ['p', 'q'].map(id => ({ id, contratoId: 'k' }) as Posto),
    escalas: ['p ana', 'q ana', 'q bia', 'p saiu'].map(
      par => ({ postoId: par[0], funcionarioId: par.slice(2) }) as Lotacao,
    ),
    pessoas: [{ id: 'saiu', status: 'Desligado' } as Funcionario],
    faturas: [
      fatura({ competencia: '2026-04', dataVencimento: '2026-05-10' }),
      fatura({ contratoId: 'por-emitir', competencia: '2026-05', status: 'Prevista' }),
    ],
  })
  // Ana is on both posts and counts once, Bia counts once, and 'saiu' is dismissed and left out:
  // 2.
  expect(lidos[0]?.efetivo).toMatchObject({ contratado: 3, lotado: 2 })
  // One row per contract, in input order. The first has an invoice due on 2026-05-10, unpaid by
  // 2026-06-15, which makes it critical. The last belongs to a company whose billing in the system
  // starts in 2026-06, so its earlier months are not claimed.
  expect(lidos.map(({ saude, pendencias }) => [saude, ...pendencias.map(({ chave }) => chave)])).toEqual([
    ['critica', 'vencidas', 'faturar', 'equipe'],
    ['atencao', 'vigencia'],
    ['encerrado'],
    ['atencao', 'emitir'],
    ['em-dia'],
  ])
  // Four of the five are alive, the suspended one included, but it adds nothing to the monthly
  // total: 3 × 1000_00 = 3000_00.
  expect(resumoDosContratos(lidos)).toMatchObject({
    vivos: 4,
    mensalCentavos: 3000_00,
    vencidas: 1,
    vencidoCentavos: 100,
  })
  // The description '<b>' must reach the paper escaped, since the result is HTML text.
  expect(papelDosContratos([{ ...lidos[0]!, cliente: 'C' }], { empresa: 'E', cor: '#000000' }, '2026-06-15')).toContain(
    '&lt;b&gt;',
  )
})

test('a quem só alcança a empresa que recebeu o contrato, os meses da outra não parecem por faturar', () => {
  const permissoes = { empresasPermitidas: ['e2'] }
  const quem = { role: 'Financeiro', permissoes, perfil: { permissoes } } as unknown as Ator
  // Builds a contract now held by 'e2' that belonged to 'e' up to the given day.
  const passou = (ate: string): Contrato =>
    Object.assign({ ...CONTRATO, empresaId: 'e2' }, { anteriores: [{ campo: 'empresaId', ate, valor: 'e' }] })
  const nada = { faturas: [], medicoes: [], encerramentos: [], postos: [], escalas: [], pessoas: [] }
  const lido = { ...nada, quem, hoje: '2026-07-15' }
  const travas = { cfgDp: null, cfgFat: null }
  // The term began in March, but the months up to May belong to 'e', which this user can't reach,
  // so June and July remain.
  expect(mesesPendentes({ ...lido, travas, contrato: passou('2026-05-31') }).map(um => um.competencia)).toEqual([
    '2026-07',
    '2026-06',
  ])
  const contratos = ['2026-05-31', '2026-06-30'].map(passou)
  const daLista = lerContratos({ ...lido, contratos, indices: null, documentos: null })
  // Handed over on 31 May, June is left to bill. Handed over on 30 June, only the running month is
  // left, and the list doesn't raise it.
  expect(daLista.map(({ pendencias }) => pendencias.map(({ chave }) => chave))).toEqual([['faturar'], []])
})

test('a carta de um reajuste é de quem tinha o contrato então', () => {
  const cadastros = {
    clientes: [
      { id: 'era', nome: 'Aurora' },
      { id: 'c', nome: 'Boreal' },
    ],
    empresas: [],
  }
  // The former client holds the contract through 2027-12-31, so the two dates tried below fall on
  // either side of the change.
  const anteriores = [{ campo: 'clienteId', ate: '2027-12-31', valor: 'era' }]
  const cartaEm = (em: string) =>
    JSON.stringify(
      cartaDoReajuste(
        { em, indice: 'IPCA', percentualPct: 5, deCentavos: 100, paraCentavos: 105, por: 'Ana' },
        { ...CONTRATO, ...{ anteriores } },
        cadastros,
      ),
    )
  expect(cartaEm('2027-03-10')).toMatch(/Aurora/)
  expect(cartaEm('2028-03-10')).toMatch(/Boreal/)
})

test('a carta de um contrato sem empresa não se assina pela primeira do grupo', () => {
  const empresas = ['Norte Ltda', 'Sul Ltda'].map(nome => ({ id: nome, nome, cnpj: '11222333000181' }) as Empresa)
  const reajuste = {
    em: '2027-03-10',
    indice: 'IPCA',
    percentualPct: 5,
    deCentavos: 100,
    paraCentavos: 105,
    por: 'Ana',
  }
  const carta = (doGrupo: Empresa[]) =>
    cartaDoReajuste(reajuste, { ...CONTRATO, empresaId: '' }, { clientes: [], empresas: doGrupo })
  // With two companies in the group and none named by the contract, neither may be assumed; with a
  // single one there is no doubt, and it signs.
  expect(carta(empresas)).not.toContain('Norte Ltda')
  expect(carta(empresas.slice(0, 1))).toContain('Norte Ltda')
})
