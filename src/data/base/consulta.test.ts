/*
 * Pins down how a value is chosen from the Base: which date decides, which row wins on that date,
 * and what is answered when none does. The first half builds small bases by hand, so each rule is
 * seen alone; the closing tests read the tables from fonteDaBase, and their numbers must follow
 * that data. Answers come back as a value, a pendency or a "no", and the tests check who has to
 * act as well as the amount.
 */
import { expect, test } from 'vitest'
import {
  consultarBase,
  consultarBaseNaData,
  consultarPelaDataDoFato,
  valorDaBase,
  valorVigenteDaChave,
} from './consulta'
import { type DatasDoDocumento, dataDoFato } from './dataDoFato'
import { fonteDaBase } from './fonte'
import {
  type BaseParaCalculo,
  citacaoDaLinha,
  type LinhaDeCalculo,
  linhaDaPublicacao,
  type PublicacaoDoContador,
} from './linhas'

/**
 * 2023 is not a leap year, so this month has to end on the 28th.
 */
const mes = '2023-02'
// 01:00 UTC on 2 March is still the evening of 1 March in Brazil, hence the first row. When the
// payment date is missing, another date stands in and is flagged as a forecast. Between payment
// and credit the earlier wins, and a tie is reported as payment.
test.each<[string, DatasDoDocumento, string, string, boolean]>([
  ['emissao', { emissao: '2024-03-02T01:00:00Z' }, '2024-03-01', 'emissao', false],
  ['pagamento', { pagamento: '2024-05-10', vencimento: '2024-05-01' }, '2024-05-10', 'pagamento', false],
  ['pagamento', { vencimento: '2024-05-01', emissao: '2024-04-01' }, '2024-05-01', 'vencimento', true],
  ['pagamento_adm_publica', { emissao: '2024-04-01' }, '2024-04-01', 'emissao', true],
  ['pagamento_ou_credito', { credito: '2024-05-10', pagamento: '2024-05-12' }, '2024-05-10', 'credito', false],
  ['pagamento_ou_credito', { credito: '2024-05-10', pagamento: '2024-05-10' }, '2024-05-10', 'pagamento', false],
  ['pagamento_ou_credito', { vencimento: '2024-05-20' }, '2024-05-20', 'vencimento', true],
  ['prestacao', { competencia: mes }, '2023-02-28', 'fim_da_competencia', false],
  ['competencia', { competencia: ` ${mes}-10` }, '2023-02-28', 'fim_da_competencia', false],
  ['fato_gerador_ibscbs', { vencimento: '2027-05-20', pagamento: '2027-05-18' }, '2027-05-18', 'pagamento', false],
  ['fato_gerador_ibscbs', { competencia: mes }, '2023-02-28', 'fim_da_competencia', false],
])('pela regra "%s" de %o vale %s', (regra, documento, dia, usada, previsao) =>
  expect(dataDoFato(regra, documento)).toEqual({ ok: true, dia, usada, previsao }),
)

// Failure comes back as a reason to show, not as an exception, whether the rule is unknown or the
// month does not exist.
test.each([
  ['lua', 'regra de data do fato desconhecida ("lua")'],
  ['competencia', 'Não consegui ler a competência — a regra depende dela. Corrija a data no documento.'],
])('a regra "%s" que não se resolve explica por quê', (regra, motivo) =>
  expect(dataDoFato(regra, { competencia: '2024-13' })).toEqual({ ok: false, motivo }),
)

const CHAVE = 'retencao.teste'
/**
 * A confirmed, global row open since 2024, which each case changes in one or two fields. Its
 * 10_000 reads as 1%: percentages are stored as whole numbers.
 */
const linha = (linhaId: string, campos: Partial<LinhaDeCalculo> = {}): LinhaDeCalculo => ({
  linhaId,
  chave: CHAVE,
  dimensoes: {},
  escopo: { tipo: 'global', id: null },
  valor: 10_000,
  unidade: 'percentual',
  vigencia: { inicio: '2024-01-01', fim: null, inicio_conferido: true, vale_sem_confirmacao_desde: null },
  situacao: 'confirmado',
  entraNoCalculo: true,
  fonte: null,
  ...campos,
})
/**
 * Replaces only the dates and keeps the other vigencia fields, which also take part in deciding
 * whether a row covers a day.
 */
const desde = (inicio: string, fim: string | null = null) => ({ ...linha('').vigencia, inicio, fim })
/**
 * The definition has no `quemResolve`, so a missing value is put down to the platform.
 */
const base = (...linhas: LinhaDeCalculo[]): BaseParaCalculo => ({
  linhas,
  definicoes: { [CHAVE]: { rotulo: 'Teste', unidade: 'percentual', dataDoFato: 'pagamento' } },
})
/**
 * Reduces an answer to one word, so the table below can name either the winning row or the kind of
 * refusal.
 */
const idDaResposta = (r: ReturnType<typeof consultarBase>) => (r.tipo === 'valor' ? r.linhaId : r.tipo)

/**
 * Each row tests one reason to win or lose: `b` covers only 2025, on top of `a`; `rascunho` starts
 * later still but is unconfirmed; `rio` answers for one municipality; `empresa` for one company.
 */
const BASE_COMPLETA = base(
  linha('a'),
  linha('b', { vigencia: desde('2025-01-01', '2025-12-31') }),
  linha('rascunho', { vigencia: desde('2025-06-01'), situacao: 'a_confirmar' }),
  linha('rio', { dimensoes: { municipio_ibge: 3304557 } }),
  linha('empresa', { escopo: { tipo: 'cnpj', id: 'e1' }, vigencia: desde('2024-06-01') }),
)

// In July 2025 both `a` and `b` apply, and the later start wins; when `b` ends, `a` is back. Scope
// outranks start date, so `empresa` beats `b` despite starting earlier. A municipality without a
// row is pending: the general row does not answer for it. The code matches as text or as number.
test.each([
  ['2024-07-01', {}, 'a'],
  ['2025-07-01', {}, 'b'],
  ['2026-01-01', {}, 'a'],
  ['2023-12-31', {}, 'pendente'],
  ['2025-07-01', { municipio_ibge: '3304557' }, 'rio'],
  ['2025-07-01', { municipio_ibge: '3550308' }, 'pendente'],
  ['2025-07-01', { escopos: [{ tipo: 'cnpj', id: 'e1' }] }, 'empresa'],
  ['2024-05-01', { escopos: [{ tipo: 'cnpj', id: 'e1' }] }, 'a'],
  ['2025-07-01', { escopos: [{ tipo: 'cnpj', id: 'e2' }] }, 'b'],
])('em %s com %o responde "%s"', (dia, opcoes, id) =>
  expect(idDaResposta(consultarBaseNaData(CHAVE, dia, BASE_COMPLETA, opcoes))).toBe(id),
)

// 1.5 is not a whole number, so it is refused. The row was found, yet the answer is a blocking
// pendency.
test('um valor estragado na base para a conta em vez de entrar nela', () =>
  expect(consultarBaseNaData(CHAVE, '2024-07-01', base(linha('x', { valor: 1.5 })))).toMatchObject({
    tipo: 'pendente',
    motivo: 'Teste: o valor que está na Base não é um percentual válido',
    bloqueante: true,
  }))

test('a regra que a lei diz não valer responde "não", e não uma pendência', () => {
  // `comoRegra` makes the difference: without it, the same row would return the value false.
  const regra = base(linha('x', { valor: false, unidade: 'booleano' }))
  expect(consultarBaseNaData(CHAVE, '2024-07-01', regra, { comoRegra: true }).tipo).toBe('nao')
})

test('a memória começa pela data usada e avisa que é previsão', () => {
  // The rule asks for the payment date, but only the due date is known, so the forecast flag is
  // set and the step about the date goes before the one about the value.
  const { r, dia, previsao } = consultarPelaDataDoFato(CHAVE, { vencimento: '2024-07-01' }, base(linha('a')))
  expect([dia, previsao]).toEqual(['2024-07-01', true])
  expect(r.memoria.map(passo => passo.texto)).toEqual([
    'Teste: data usada — o vencimento (previsão; a baixa recalcula pela data do pagamento)',
    'Teste: 1%',
  ])
})

test('sem data a culpa é de quem digitou; sem regra no catálogo, da plataforma', () => {
  // Here the rule exists and the document has no date to feed it. Below, the key has no definition
  // at all. consultarPelaDataDoFato tells them apart by how the reason begins, so rewording that
  // text can change who is asked to act.
  expect(consultarPelaDataDoFato(CHAVE, {}, BASE_COMPLETA).r).toMatchObject({ quemResolve: 'quem_digitou' })
  expect(consultarPelaDataDoFato('outra.chave', {}, BASE_COMPLETA).r).toMatchObject({
    quemResolve: 'plataforma',
    motivo: 'o catálogo do sistema não diz qual data decide outra.chave',
    bloqueante: true,
  })
})

test('o que o contador publicou vira linha; o que ele ainda não publicou, não', () => {
  const publicacao: PublicacaoDoContador = {
    situacao: 'publicado',
    escopo: { tipo: 'cnpj', id: 'e1' },
    chave: CHAVE,
    valor: 5,
    unidade: 'percentual',
    vigencia: { inicio: '2024-01-01' },
  }
  // The limits for the key are copied onto the row, where consultarBase later checks the value
  // against them.
  const faixas = { [CHAVE]: { min: 0, max: 1_000_000 } }
  const publicada = linhaDaPublicacao('p1', publicacao, faixas)
  expect(publicada).toMatchObject({ complemento: { origemDaPublicacao: 'manual' }, faixa: faixas[CHAVE] })
  // Only the status differs from the publication above, so the null comes from it alone.
  expect(linhaDaPublicacao('p1', { ...publicacao, situacao: 'rascunho' }, faixas)).toBeNull()
})

test('a citação só leva a endereços seguros', () => {
  const base_legal = [{ norma: 'Lei 1', dispositivo: 'art. 2º' }, { norma: 'Lei 3' }]
  // The first two addresses are skipped for their scheme, although they come first; only https is
  // taken.
  const fontes = ['javascript:alert(1)', 'http://a.gov.br', 'https://b.gov.br'].map(url => ({
    url,
    consultadoEm: null,
  }))
  // Article and law are joined by a comma and laws by semicolons; a law without an article stands
  // alone.
  expect(citacaoDaLinha({ base_legal, fontes })).toEqual({ norma: 'Lei 1, art. 2º; Lei 3', url: 'https://b.gov.br' })
  expect(citacaoDaLinha({ base_legal: [], fontes: [] })).toEqual({ norma: 'sem citação na Base', url: null })
})

test('sem olhar o dia vale a linha aberta, ou a última a começar', () => {
  // No date is passed, so these depend on the day the tests run: a row in force today is preferred
  // to one merely left open.
  expect(valorVigenteDaChave('folha.salario_minimo')?.valor).toBe(162_100)
  expect(valorVigenteDaChave('agenda.fgts.mensal.recolhimento')?.valor).toMatchObject({ dia: 20 })
  expect(valorVigenteDaChave('não.existe')).toBeNull()
  // valorDaBase promises a map, so anything else, including no row at all, becomes an empty one.
  expect(valorDaBase('reforma.cbs.aliquota_referencia_2027')).toEqual({})
})

// A month is read as its last day, so 2024-12 means 31 December and still gets the old wage. The
// last two rows sit on either side of a change, one day apart.
test.each([
  ['folha.salario_minimo', '2024-12', 141_200],
  ['folha.salario_minimo', '2025-01', 151_800],
  ['folha.salario_minimo', '2026-12', 162_100],
  ['retencao.csrf.aliquota_total', '2026-12-31', 46_500],
  ['retencao.csrf.aliquota_total', '2027-01-01', 10_000],
])('%s em %s é %d', (chave, data, valor) => expect(consultarBase({ chave, data })).toMatchObject({ valor }))

// January 2027 is read as the 31st, and no confirmed row covers it. Last year's table is not
// stretched to fill the gap, which would give a plausible but wrong figure.
test('valor que ainda não saiu é pendência da plataforma, nunca o do ano anterior', () =>
  expect(consultarBase({ chave: 'folha.inss_empregado.tabela', data: '2027-01' }, fonteDaBase())).toMatchObject({
    tipo: 'pendente',
    quemResolve: 'plataforma',
    motivo: expect.stringContaining('ainda não está na Base'),
  }))
