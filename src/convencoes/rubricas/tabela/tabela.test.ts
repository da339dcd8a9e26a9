/*
 * Checks the built-in tables, the default rubrics, the validation messages, the choice of table
 * identifier and the separation between environments. The comparison with the official tables
 * depends on CSV files outside the project folder and is skipped where they are absent; the other
 * tests need no such files.
 */
import { existsSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { TABELA_03 } from '@/esocial/rubricas/tabela03'
import { textoDaIncidencia } from '../incidencias'
import { rubricaDeTeste } from '../paraTestes'
import { RUBRICAS_PADRAO } from '../rubricasPadrao'
import { situacaoDaRubrica } from './situacaoDaRubrica'
import { type CamposDaRubrica, identificadorDaTabela, validarRubrica } from './validarRubrica'

const OFICIAIS = '../shared/dados/esocial/tabelas'
/**
 * Drops the header and splits on semicolons, so each row becomes an array of columns in file
 * order.
 */
const oficial = (tabela: string) =>
  readFileSync(`${OFICIAIS}/${tabela}.csv`, 'utf8')
    .trim()
    .split(/\r?\n/)
    .slice(1)
    .map(linha => linha.split(';'))

test('as Tabelas 03 e 21 são as publicadas', ({ skip }) => {
  skip(!existsSync(OFICIAIS), 'as tabelas oficiais não estão nesta máquina')
  // A missing end becomes empty text to match the empty CSV column. Row order is compared too.
  expect(TABELA_03.map(({ codigo, nome, inicio, fim = '' }) => [codigo, nome, inicio, fim])).toEqual(
    oficial('tabela-03'),
  )
  // A text must exist exactly for codes that have no end date and fewer than four characters; for
  // any other code, finding one fails the test.
  for (const [codigo, , , fim] of oficial('tabela-21'))
    expect(!!textoDaIncidencia('codIncIRRF', codigo), codigo).toBe(!fim && codigo!.length < 4)
})

test('toda rubrica padrão passa na validação, e nenhum código se repete', () => {
  // Comparing the filtered list with an empty one makes a failure show which rubrics did not pass.
  expect(RUBRICAS_PADRAO.filter(padrao => !validarRubrica(padrao, { iniValid: '2026-01' }).ok)).toEqual([])
  expect(new Set(RUBRICAS_PADRAO.map(({ codRubr }) => codRubr)).size).toBe(RUBRICAS_PADRAO.length)
})

// Each case changes a few fields of a test rubric and validates it for 2026-03; null means it must
// pass. The array in the expectation also requires exactly one reason. The constructor case
// ensures that a name every object inherits is not taken for a verba.
test.each<[CamposDaRubrica, string | null]>([
  [{ codIncIRRF: '9' }, null],
  [{ natRubr: '9253', tpRubr: '2', codIncFGTS: '31' }, null],
  [{ natRubr: '9253', tpRubr: '2' }, 'tem de ser desconto e FGTS 31'],
  [{ codIncFGTS: '31' }, 'só vale para a natureza 9253'],
  [{ codRubr: 'hora extra' }, 'não serve'],
  [{ natRubr: '1002' }, 'ENCERRADA pelo governo em 30/04/2024'],
  [{ natRubr: '4052' }, 'só passa a valer em 01/12/2026'],
  [{ natRubr: '1234' }, 'não existe na Tabela 03'],
  [{ tpRubr: '4' }, 'a observação é obrigatória'],
  [{ codIncIRRF: '9011' }, 'exige o S-1070'],
  [{ codIncCP: '77' }, 'não vale neste leiaute'],
  [{ verba: 'constructor' }, 'não existe no sistema'],
])('validar %j', (campos, motivo) =>
  expect(validarRubrica({ ...rubricaDeTeste('1', 'Extra').dados, ...campos }, { iniValid: '2026-03' })).toMatchObject(
    motivo ? { motivos: [expect.stringContaining(motivo)] } : { ok: true },
  ),
)

// The names stay within eight characters: branch 0002 gives TARVO002, but 1002 shortens the base
// to TARV1002. The second case shows that spaces and lower case do not make a name different.
test.each([
  ['11.222.333/0001-81', '', 'TARVO'],
  ['11.222.333/0001-81', ' tarvo', 'TARVO2'],
  ['11.222.333/0002-62', '', 'TARVO002'],
  ['11.222.333/0002-62', 'TARVO002', '002TARVO'],
  ['11.222.333/1002-07', '', 'TARV1002'],
])(
  'a tabela nova de %s não toma o nome da de outra filial nem o de "%s", que já está no governo',
  (cnpj, anterior, nome) => {
    const empresa = { cnpj, esocial: { jaNoGoverno: { desde: '2020-01', ideTabRubrAnterior: anterior } } }
    // With a row already in the table, the answer is T in every case, whatever the CNPJ or the
    // earlier identifier.
    expect([identificadorDaTabela(empresa, []), identificadorDaTabela(empresa, [rubricaDeTeste('1', 'A')])]).toEqual([
      nome,
      'T',
    ])
  },
)

test('o aceite do ensaio não vale na produção', () => {
  const linha = rubricaDeTeste('1', 'A', {}, { ambiente: 'falso' })
  expect(situacaoDaRubrica(linha, null, 'falso').governo).toBe('aceita')
  // Read for producao, the acceptance obtained in falso is ignored, and the queued event alone
  // leads to enviada.
  expect(situacaoDaRubrica(linha, { situacao: 'na_fila' }, 'producao').governo).toBe('enviada')
})
