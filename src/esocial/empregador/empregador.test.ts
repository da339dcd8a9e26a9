/*
 * Checks the company's own eSocial tables from the record to the XML. A ready company is built
 * once, and each case changes just the field under test, so a pendency that appears comes from
 * that change. Most cases compare pendency keys or the start of a message; one validates the XML
 * against the official schemas. The rules on which system sends, on repeated rubrics and on the
 * FAP are tested here too.
 */
import { expect, test } from 'vitest'
import type { EsocialDaEmpresa } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { montarS3000 } from '../eventos/montarS3000'
import { contextoDeEnsaio } from '../montagem/contexto'
import { errosDoEvento, testeComEsquemas } from '../montagem/paraTestes'
import { pendenciasDaMontagem, type ResultadoDaMontagem } from '../montagem/resultado'
import { rubricasRepetidas } from '../rubricas/rubricasRepetidas'
import { bloqueioDaConvivencia } from './convivencia'
import { entradaDoEmpregador, montarS1000 } from './empregador'
import { entradaDoEstabelecimento, fapDoEstabelecimento, montarS1005 } from './estabelecimento'
import { entradaDaLotacao, lotacoesDaEmpresa, montarS1020 } from './lotacao'
import { empresaPronta } from './paraTestes'
import { pendenciasDaEmpresaNoEsocial } from './prontidao'

const DIA = '2026-10-30'
/**
 * Shared by the whole file, so the tests spread these objects into new ones instead of changing
 * them.
 */
const EMPRESA = empresaPronta({ fapForaDaBase: 1.2 })
const CONTEXTO = contextoDeEnsaio(EMPRESA, DIA)!
const EMPREGADOR = entradaDoEmpregador(EMPRESA)!
const LOTACAO = entradaDaLotacao(lotacoesDaEmpresa(EMPRESA, [])[0]!, EMPRESA)
const noTomador = (nrInsc: string) => ({ ...LOTACAO, tpLotacao: '04', tomador: { tpInsc: '1', nrInsc } })
const chaves = (resultado: ResultadoDaMontagem) => pendenciasDaMontagem(resultado).map(({ chave }) => chave)
/**
 * Fails with the pendency keys as its message, so a refused event shows what was missing.
 */
const xmlDe = (resultado: ResultadoDaMontagem) => (resultado.ok ? resultado.xml : expect.fail(chaves(resultado).join()))

/**
 * `resto` is spread last, so passing `conferidaEm: undefined` erases the default and gives a
 * rubric nobody has checked.
 */
const rubrica = (codigo: string, natRubr = '1000', resto: Partial<RubricaDaEmpresa> = {}): RubricaDaEmpresa => ({
  id: codigo,
  tipo: 'rubrica',
  empresaId: 'norte',
  codigo,
  iniValid: '2024-01',
  conferidaEm: DIA,
  dados: {
    codRubr: codigo,
    ideTabRubr: 'T',
    dscRubr: 'Salário',
    natRubr,
    tpRubr: '1',
    codIncCP: '11',
    codIncIRRF: '11',
    codIncFGTS: '11',
  },
  ...resto,
})

// Three operations by four documents, plus three exclusions, make 15 XMLs. The lotação code `A &
// <B>` is there to prove that text is escaped.
testeComEsquemas('as tabelas, nas três operações, e a exclusão passam nos esquemas oficiais', () => {
  const novaValidade = { iniValid: '2023-05', fimValid: '2030-01' }
  const tabelas = (['inclusao', 'alteracao', 'exclusao'] as const).flatMap(operacao => {
    const contexto = contextoDeEnsaio(EMPRESA, DIA, operacao)!
    return [
      montarS1000({ ...EMPREGADOR, indPorte: 'S', novaValidade }, contexto),
      montarS1005({ ...entradaDoEstabelecimento(EMPRESA), novaValidade }, contexto),
      montarS1020(LOTACAO, contexto),
      montarS1020({ ...noTomador('11.444.777/0001-61'), codLotacao: 'A & <B>' }, contexto),
    ]
  })
  const exclusoes = [
    { tpEvento: 'S-2200' },
    { tpEvento: 'S-1200', perApur: '2026' },
    { tpEvento: 'S-1210', perApur: '2026-09' },
  ].map(alvo => montarS3000({ ...alvo, nrRecEvt: `1.1.${'0'.repeat(19)}`, cpfTrab: '52998224725' }, CONTEXTO))
  expect([...tabelas, ...exclusoes].map(xmlDe).flatMap(errosDoEvento)).toEqual([])
  // Proves that the check can fail: without it, a validator that accepted everything would pass
  // the line above.
  expect(errosDoEvento(xmlDe(tabelas[0]!).replace('<classTrib>99', '<classTrib>x'))).not.toEqual([])
})

// An empty start of validity is charged once per table. `05` is outside the table, while `21`
// exists but belongs to a natural person. The nature 2143 alone leaves the cooperative question
// open, and `indCoop: '1'` without that nature contradicts it. A branch passes even with no
// classification, since it uses the S-1000 of its parent company.
test.each<[EsocialDaEmpresa, string[]]>([
  [{}, []],
  [{ iniValid: '' }, ['s1000.validade.inicio', 's1005.validade.inicio', 's1020.validade.inicio']],
  [{ classTrib: '05' }, ['empresa.classTrib']],
  [{ classTrib: '21' }, ['empresa.classTrib']],
  [{ classTrib: '02', indDesFolha: '1', codTercs: '0000' }, []],
  [{ classTrib: '04', indDesFolha: '1' }, ['empresa.indDesFolha', 'empresa.codTercs']],
  [{ natJurid: '2143' }, ['empresa.indCoop']],
  [{ indCoop: '1' }, ['empresa.indCoop']],
  [{ indOptRegEletron: '', fpas: '', fapForaDaBase: 3 }, ['empresa.indOptRegEletron', 'empresa.fap', 'empresa.fpas']],
  [{ filialDe: 'matriz', classTrib: '' }, []],
  [{ jaNoGoverno: { desde: '2020-01' } }, []],
])('a prontidão de uma empresa com %j', (esocial, esperadas) => {
  expect(pendenciasDaEmpresaNoEsocial(empresaPronta(esocial), [rubrica('1')], DIA).map(({ chave }) => chave)).toEqual(
    esperadas,
  )
})

// The mismatch is checked in both directions and only warns, with severity `atencao`; with no
// regime on record there is nothing to compare.
test.each([
  [
    '02',
    'presumido',
    'A classificação tributária (02) é do Simples, e o regime tributário da empresa é Lucro Presumido',
  ],
  [
    '99',
    'simples',
    'A classificação tributária (99) não é do Simples, e o regime tributário da empresa é Simples Nacional',
  ],
  ['04', 'simples', null],
  ['99', 'real', null],
  ['99', undefined, null],
] as const)('a classificação %s de uma empresa do regime %s', (classTrib, regimeTributario, frase) => {
  // Compares as text: `02` and `04` come before `05` and receive the `codTercs` that keeps another
  // pendency out of the result, while `99` does not.
  const empresa = empresaPronta({ classTrib, ...(classTrib < '05' && { codTercs: '0000' }) }, { regimeTributario })
  const avisos = pendenciasDaEmpresaNoEsocial(empresa, [rubrica('1')], DIA)
  expect(avisos.map(({ gravidade, oQueFalta }) => [gravidade, oQueFalta])).toEqual(
    frase ? [['atencao', `${frase}: confirme com o contador.`]] : [],
  )
})

test('a prontidão conta as rubricas ativas, e aceita o CNPJ com letras', () => {
  const comLetras = empresaPronta({}, { cnpj: '12.ABC.345/01DE-35' })
  const linhas = [
    rubrica('1', ''),
    rubrica('2', ''),
    rubrica('3', '1000', { conferidaEm: undefined }),
    rubrica('4', '12'),
  ]
  // Only the first 30 characters are compared. The two rubrics with an empty nature are counted in
  // one line, and no line complains about the CNPJ with letters.
  expect(pendenciasDaEmpresaNoEsocial(comLetras, linhas, DIA).map(({ oQueFalta }) => oQueFalta.slice(0, 30))).toEqual([
    'Falta a natureza (Tabela 03, 4',
    '2 rubricas estão sem natureza ',
    '1 rubrica ainda não foi confer',
  ])
  // A deactivated rubric does not count, so a table holding only that one is reported as if it had
  // none.
  const desativada = rubrica('1', '1000', { desativada: { em: DIA, por: 'x', motivo: 'y' } })
  expect(pendenciasDaEmpresaNoEsocial(EMPRESA, [desativada], DIA)).toMatchObject([{ chave: 'rubrica.tabela' }])
  // There are no rubrics here either, yet the CNPJ is the only pendency returned: toMatchObject
  // also compares the length of the list.
  expect(pendenciasDaEmpresaNoEsocial({ ...EMPRESA, cnpj: '123' }, [], DIA)).toMatchObject([{ chave: 'empresa.cnpj' }])
})

test('o registro eletrônico sai do leiaute, e zerar só existe na restrita', () => {
  // The first day after the 22/11/2026 named in the pendency message, so the field must be gone
  // even though the company has it filled in.
  expect(xmlDe(montarS1000(EMPREGADOR, contextoDeEnsaio(EMPRESA, '2026-11-23')!))).not.toContain('indOptRegEletron')
  const zerar = { ...EMPREGADOR, zerarRestrita: true, indDesFolha: '1' }
  // The `1` given for `indDesFolha` comes out as 0, and nothing stands between the two tags
  // because the cooperative and construction fields are left out.
  expect(xmlDe(montarS1000(zerar, CONTEXTO))).toContain('<classTrib>00</classTrib><indDesFolha>0</indDesFolha>')
  expect(chaves(montarS1000(zerar, { ...CONTEXTO, tpAmb: '1' }))).toEqual(['s1000.zerar'])
  expect(chaves(montarS1000({ ...EMPREGADOR, jaNoGoverno: true }, CONTEXTO))).toEqual(['s1000.jaNoGoverno'])
})

// The branch number enters the code only when it is not 0001, which keeps the lotações of one CNPJ
// root apart.
test.each([
  ['11.222.333/0001-81', 'GERAL'],
  ['11.222.333/0002-62', 'GERAL-0002'],
])('a lotação de %s tem um código só dela na tabela do CNPJ', (cnpj, codigo) =>
  expect(lotacoesDaEmpresa(empresaPronta({}, { cnpj }), [])).toMatchObject([{ codigo, dados: { codLotacao: codigo } }]),
)

test('o tomador é outra empresa, e o FAP tem quatro casas', () => {
  // Refused for two different reasons under the same key: the tomador is the company itself, and
  // then a number that is not a CNPJ.
  expect(chaves(montarS1020(noTomador(EMPRESA.cnpj), CONTEXTO))).toEqual(['lotacao.tomador'])
  expect(chaves(montarS1020(noTomador('1'), CONTEXTO))).toEqual(['lotacao.tomador'])
  // 0.5 and 2 are accepted as limits. `2,00001` is refused even though it would round to 2.0000,
  // so the range is checked before rounding.
  expect(['0,5', 2, '2,00001', '0,4999'].map(fapDoEstabelecimento)).toEqual(['0.5000', '2.0000', null, null])
})

// With the switch in 2026-10, only periodic events look at the month: the S-2200 of September
// passes and the S-1200 is held. October itself passes, and the year `2026` is read as 2026-12,
// after the switch.
test.each([
  ['restrita', '', 'S-2200', '2026-10', null],
  ['producao', '', 'S-2200', '2026-10', 'Esta empresa ainda manda'],
  ['producao', '', 'S-1010', '2026-10', null],
  ['producao', 'este', 'S-2200', '2026-09', null],
  ['producao', 'este', 'S-1200', '2026-09', 'A competência 2026-09 é '],
  ['producao', 'este', 'S-1200', '2026-10', null],
  ['producao', 'este', 'S-1200', '2026', null],
] as const)('convivência em %s, enviando "%s": %s de %s', (ambiente, quemEnvia, codigo, competencia, comeco) => {
  const esocialDaEmpresa = { jaNoGoverno: { desde: '2020-01', quemEnvia, primeiraCompetencia: '2026-10' } }
  expect(bloqueioDaConvivencia({ ambiente, esocialDaEmpresa, codigo, competencia })?.slice(0, 24) ?? null).toBe(comeco)
})

// `a` and `d` repeat the nature of `P`. `b` is deactivated, and `Q` and `c` both have an empty
// nature, which must not count as a match.
test('a rubrica do padrão aponta as ativas da empresa que a repetem', () => {
  const doPadrao = { origemDaLinha: { tipo: 'padrao' } } as const
  const desativada = { em: DIA, por: 'x', motivo: 'y' }
  const linhas = [
    rubrica('P', '1000', doPadrao),
    rubrica('Q', '', doPadrao),
    rubrica('a'),
    rubrica('b', '1000', { desativada }),
    rubrica('c', ''),
    rubrica('d'),
  ]
  expect([...rubricasRepetidas(linhas)]).toEqual([['P', ['a', 'd']]])
})
