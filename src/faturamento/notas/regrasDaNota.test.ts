/*
 * Checks the rules for notas against a shared default one: id a, autorizada, of homologacao, worth
 * 10.000,00 and authorised on 2026-11-20. The cases change a few facts of that nota, of FATURA or
 * of EMPRESA and compare the verdict, list or text that comes out. Changing those fixtures
 * therefore moves the dates and amounts expected here.
 */
import { expect, test } from 'vitest'
import { baseCom } from '../fiscal/paraTestes'
import type { Fatura, NotaFiscalServico as Nota } from '../tipos'
import { alertasDasNotas } from './alertasDasNotas'
import { divergenciasDaNota } from './divergenciasDaNota'
import {
  chipsDosFiltrosDasNotas,
  gravarFiltrosDasNotas,
  lerFiltrosDasNotas,
  notaPassaNosFiltros,
  semOChip,
} from './filtrosDasNotas'
import { linhasCsvDasNotas } from './linhasCsvDasNotas'
import { papelDaPreviaDaNota } from './papelDaPreviaDaNota'
import { EMPRESA, FATURA, faturaDe, notaDeTeste as nota } from './paraTestes'
import { notaViva, podeCancelarNota, podeEmitirNota, podeSubstituirNota } from './regrasDaNota'

test('a viva é a mais velha, até a substituta dela ser autorizada', () => {
  const a = nota()
  const b = nota({ id: 'b', criadaEm: '2026-11-21' })
  const substituta = nota({ id: 's', substitui: 'a', situacao: 'processando' })
  // a is older than b, so it is the live one and b a duplicate; s stays apart while it is still
  // processando.
  expect(notaViva([b, substituta, a])).toEqual({ viva: a, substituta, duplicadas: [b] })
  // Once autorizada, s takes the place of a, which leaves the result altogether: b is still the
  // only duplicate.
  expect(notaViva([b, { ...substituta, situacao: 'autorizada' }, a])).toMatchObject({
    viva: { id: 's' },
    substituta: null,
    duplicadas: [b],
  })
  expect(podeSubstituirNota(a, [a, substituta]).motivo).toBe('Já há uma nota substituta em andamento.')
  expect(podeCancelarNota(a, null, '2026-11-21', [a, substituta]).pode).toBe(false)
})

test('a nota de teste só impede outra de teste', () => {
  // With no third argument the environment is producao, where a homologacao nota does not count.
  expect(podeEmitirNota(FATURA, [nota()]).pode).toBe(true)
  expect(podeEmitirNota(FATURA, [nota()], 'homologacao').motivo).toBe('Esta fatura já tem nota de TESTE (autorizada).')
})

// Columns: today, change to the nota, ceiling for 2026, pode, foraDoPrazo and a piece of the
// reason. Authorised on 20/11 with 30 days, the last day is 20/12. In the third row 01:00 UTC on
// the 21st is still the 20th in local time, so the deadline does not move. The nota is worth
// exactly 10.000,00: a ceiling one cent higher lets it through, an equal one sends it to analysis.
test.each<[string, Partial<Nota>, number | null | undefined, boolean, boolean, string]>([
  ['2026-12-20', {}, undefined, true, false, 'Pode cancelar até 20/12/2026.'],
  ['2026-12-21', {}, undefined, true, true, 'terminou em 20/12/2026'],
  ['2026-12-21', { autorizadaEm: '2026-11-21T01:00:00Z' }, undefined, true, true, 'terminou em 20/12/2026'],
  ['2026-12-01', { situacao: 'cancelamento_indeferido' }, 10_000_01, true, false, 'Pode cancelar'],
  ['2026-12-01', {}, 10_000_00, true, true, 'só deixa a empresa cancelar direto'],
  ['2026-12-01', {}, null, true, false, 'ainda não tem o teto de 2026'],
  ['2026-12-01', { autorizadaEm: 'ontem' }, undefined, true, false, 'não veio legível'],
  ['2026-12-01', { situacao: 'em_analise_fiscal' }, undefined, false, false, 'O cancelamento já foi pedido.'],
  ['2026-12-01', { situacao: 'rejeitada' }, undefined, false, false, 'Só nota autorizada'],
])('cancelar em %s, %j, teto %s', (hoje, mudanca, teto, pode, foraDoPrazo, motivo) => {
  // undefined means a city without a ceiling; null means a ceiling whose value for the year is
  // unknown, which must add a warning to the reason.
  const base = baseCom(
    teto === undefined ? {} : { tetoDoCancelamento: { centavosPorAno: { 2026: teto }, norma: 'Lei 1' } },
  )
  const veredito = podeCancelarNota(nota(mudanca), { nome: 'Niterói', prazoCancelamentoDias: 30 }, hoje, [], base)
  expect(veredito).toMatchObject({ pode, foraDoPrazo, motivo: expect.stringContaining(motivo) })
})

test('a fatura corrigida depois da nota diverge no valor e em cada retenção', () => {
  expect(divergenciasDaNota(FATURA, nota())).toEqual([])
  // The doubled invoice is expected to give the gross and retentions of 11%, 4,65% and 5% of
  // 20.000,00, while the nota keeps the amounts of 10.000,00.
  expect(divergenciasDaNota(faturaDe(20_000_00), nota()).map(({ faturaCentavos }) => faturaCentavos)).toEqual([
    20_000_00, 2_200_00, 930_00, 1_000_00,
  ])
})

// The instant that matters lies between 11:59 and 12:01: a credit given before it is already
// reflected in the nota, a later one is not. A credit without a date is treated as later, so it
// shows up as a divergence.
test.each([
  ['2026-11-20T11:59:00.000Z', 0],
  ['2026-11-20T12:01:00.000Z', 1],
  ['', 1],
])('o crédito dado em "%s" faz a nota divergir %d vez: a substituta de depois dele já não', (em, vezes) => {
  const notasCredito = [{ em, valorCentavos: 500_00 }] as Fatura['notasCredito']
  expect(divergenciasDaNota({ ...FATURA, notasCredito }, nota())).toHaveLength(vezes)
})

const emProducao = { ...EMPRESA, fiscal: { ...EMPRESA.fiscal, ambiente: 'producao' } }

// Each row gives the alert ids in order and the facts that replace the defaults. A homologacao
// nota does not cover the invoice of a company in producao, hence sem-nota. A rejected nota raises
// nothing once its invoice is Cancelada or has a numeroNotaFiscal.
test.each<[string[], Partial<Parameters<typeof alertasDasNotas>[0]>]>([
  [[], {}],
  [['sem-nota'], { empresas: [emProducao] }],
  [[], { notas: [], faturas: [{ ...FATURA, numeroNotaFiscal: '7' }] }],
  [
    ['sem-nota', 'rejeitadas'],
    { empresas: [emProducao], notas: [nota(), nota({ situacao: 'rejeitada', ambiente: 'producao' })] },
  ],
  [[], { notas: [nota({ situacao: 'rejeitada' })], faturas: [{ ...FATURA, status: 'Cancelada' }] }],
  [[], { notas: [nota({ situacao: 'rejeitada' })], faturas: [{ ...FATURA, numeroNotaFiscal: '7' }] }],
  // A nota que ela trocaria é mais antiga do que as que se leram.
  [[], { notas: [nota({ situacao: 'rejeitada', substitui: 'antiga' })], faturas: [] }],
  [['presas'], { notas: [nota({ situacao: 'processando' })] }],
  [['certificado'], { empresas: [{ ...EMPRESA, certificadoFiscal: { validade: '2026-12-20' } as never }] }],
  [['divergencia'], { faturas: [{ ...FATURA, status: 'Cancelada' }] }],
])('alertas: %j', (ids, fatos) => {
  const quando = { desde: '2026-11-01', agoraIso: '2026-11-20T12:31:00Z', hoje: '2026-11-20' }
  // fatos is spread last so that a row can replace any default.
  const alertas = alertasDasNotas({ notas: [nota()], empresas: [EMPRESA], faturas: [FATURA], ...quando, ...fatos })
  expect(alertas.map(({ id }) => id)).toEqual(ids)
})

const nomes = { nomeDaEmpresa: () => undefined, nomeDoCliente: () => 'Condomínio Sol' }
const filtros = (busca: string) => lerFiltrosDasNotas(new URLSearchParams(busca))

// sit wins over the ver shortcut, and its unknown x is dropped. The search ignores case and
// accents and accepts a punctuated document. Unreadable values, as in the last row, filter
// nothing.
test.each([
  ['ver=rejeitadas', false],
  ['ver=rejeitadas&sit=autorizada,x', true],
  ['q=11.444', true],
  ['q=CONDOMINIO', true],
  ['q=lua', false],
  ['data=competencia&ate=2026-10-01', true],
  ['de=2026-11-21', false],
  ['de=ontem&emp=a/b&sim=nao', true],
])('o endereço %s mostra a nota: %s', (busca, passa) =>
  expect(notaPassaNosFiltros(nota(), filtros(busca), { ...nomes, agoraIso: '' })).toBe(passa),
)

test('tirar um filtro gasta o "ver" e deixa o resto do endereço', () => {
  const busca = 'x=1&ver=presas&emp=e&ate=2026-11-30'
  expect(chipsDosFiltrosDasNotas(filtros(busca), nomes).map(({ texto }) => texto)).toEqual([
    'Empresa: removida',
    'Criada em até 30/11/2026',
    'Presas na prefeitura',
  ])
  // de and ate share one chip, so removing de takes ate with it. ver=presas is rewritten as
  // presas=1, and x=1, which is no filter, survives.
  expect(String(gravarFiltrosDasNotas(semOChip(filtros(busca), 'de'), new URLSearchParams(busca)))).toBe(
    'x=1&emp=e&presas=1',
  )
})

test('a planilha e a prévia dizem o líquido da fatura', () => {
  const deUmaPessoa = { ...nota().tomador, documento: '00000000191' }
  // The net is 10.000,00 − 1.100,00 − 465,00 − 500,00 = 7.935,00. The leading apostrophe keeps the
  // access key as text, since a spreadsheet would round such a long number.
  expect(linhasCsvDasNotas([nota(), nota({ chaveAcesso: '33', tomador: deUmaPessoa })], nomes)).toMatchObject([
    {
      'NFS-e': '',
      'Documento do tomador': '11.444.777/0001-61',
      'ISS retido': 'sim',
      Líquido: '7935,00',
      'Chave de acesso': '',
    },
    { 'Chave de acesso': "'33", 'Documento do tomador': '000.000.001-91' },
  ])
  const { tomador, ...resto } = nota()
  const papel = papelDaPreviaDaNota({
    nota: { ...resto, tomador: { ...tomador, razaoSocial: '<i>Beta' } },
    avisos: [],
    marca: { empresa: 'Alfa' },
  })
  // The name has to come out escaped, or its tag would be read as markup in the preview.
  expect([papel.includes('7.935,00'), papel.includes('<i>Beta')]).toEqual([true, false])
})

test.each([
  ['presumido', 'falta a alíquota: preencha em Configuração fiscal → Municípios'],
  ['simples', 'no DAS'],
] as const)('sem a alíquota do ISS, a prévia de quem é do %s diz: %s', (regimeId, frase) => {
  const { prestador, tomador, valores, ...resto } = nota()
  const semAliquota = {
    ...resto,
    tomador: { ...tomador, razaoSocial: 'Beta' },
    prestador: { ...prestador, regimeId },
    valores: { ...valores, issPct: null },
  }
  const papel = papelDaPreviaDaNota({ nota: semAliquota, avisos: [], marca: { empresa: 'Alfa' } })
  expect(papel).toContain(frase)
})
