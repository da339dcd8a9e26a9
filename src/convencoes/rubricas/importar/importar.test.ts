// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { rubricaDeTeste } from '../paraTestes'
import { compararImportacao } from './compararImportacao'
import { lerExportacaoAlterdata } from './lerExportacaoAlterdata'
import { lerPlanilhaDeRubricas } from './lerPlanilhaDeRubricas'
import { lerXmlDoS1010 } from './lerXmlDoS1010'
import { rubricasDaExportacaoAlterdata } from './rubricasDaExportacaoAlterdata'

// The expected text joins type, INSS, IRRF and FGTS with spaces, and an unread value leaves its
// place blank. In the first case '1' is taken as a code and comes out as '01' and '1', while 'sim'
// or 'x' leads to deduced codes. With 9201, '31' and '41' survive a 'não'.
test.each([
  [['1003', 'Provento', '1', '1', ''], '1 01 1 '],
  [['1003', 'V', 'sim', 'não', ''], '1 11 9 11'],
  [['5005', '1', 'x', 'x', ''], '1 12 12 00'],
  [['9201', 'Desconto', 'não', 'não', 'não'], '2 31 41 00'],
  [['1003', 'outro', '11', '11', '11'], ' 11 11 11'],
])('a planilha com %j', (celulas, esperado) => {
  const [linha] = lerPlanilhaDeRubricas([[' '], celulas], { natureza: 0, tipo: 1, inss: 2, irrf: 3, fgts: 4 })
  const { tpRubr, codIncCP, codIncIRRF, codIncFGTS } = linha!.dados
  // The row is second in the array but its origin is 'linha 3': the blank row is skipped yet still
  // counted, and one more line is allowed for ahead of the data.
  expect([linha!.origem, [tpRubr, codIncCP, codIncIRRF, codIncFGTS].join(' ')]).toEqual(['linha 3', esperado])
})

/**
 * Uses a namespace prefix on the elements, so the reader has to cope with prefixed names. The
 * description carries the month, which shows which event was kept.
 */
const evento = (operacao: string, codigo: string, mes: string) =>
  `<e:evtTabRubrica xmlns:e="urn:e"><e:infoRubrica><e:${operacao}><e:ideRubrica><e:codRubr>${codigo}</e:codRubr><e:iniValid>${mes}</e:iniValid></e:ideRubrica><e:dadosRubrica><e:dscRubr>De ${mes}</e:dscRubr></e:dadosRubrica></e:${operacao}></e:infoRubrica></e:evtTabRubrica>`

// The newer event comes first in the file, so keeping whichever is read last would fail here. Code
// 2 has just an exclusion and disappears, and the two discards are each reported in a warning.
test('do XML fica a vigência mais nova de cada código, sem as excluídas', () => {
  const eventos = [
    evento('alteracao', '1', '2024-01'),
    evento('inclusao', '1', '2023-06'),
    evento('exclusao', '2', '2024-01'),
  ]
  expect(lerXmlDoS1010(`<lote>${eventos.join('')}</lote>`)).toMatchObject({
    linhas: [{ origem: 'evento 1', dados: { codRubr: '1', dscRubr: 'De 2024-01' } }],
    avisos: [expect.stringMatching(/^1 registro/), expect.stringMatching(/^1 rubrica/)],
  })
})

test.each([
  ['<!doctype a><a/>', 'DTD'],
  ['<a><b></a>', 'não é um XML legível'],
  ['<a/>', 'nenhum evento'],
  [evento('exclusao', '1', '2024-01'), 'só exclusões'],
])('o XML %# é recusado', (xml, motivo) =>
  expect(lerXmlDoS1010(xml)).toEqual({ ok: false, motivo: expect.stringContaining(motivo) }),
)

/**
 * Writes a number with the lowest byte first: 9901 in 4 bytes becomes 173, 38, 0, 0.
 */
const inteiro = (valor: number, bytes: number) => Array.from({ length: bytes }, (_, i) => (valor >> (8 * i)) & 255)
/**
 * One byte per character, which works while the character codes stay below 256, as 'ê' (234) does.
 */
const letras = (texto: string) => [...texto].map(letra => letra.charCodeAt(0))
/**
 * Field name, type number and the raw bytes of the value. The date is a count of days: 31 days
 * past 719163 must be read as '1970-02'. The code ' 77' has a leading blank that the result must
 * lose.
 */
const CAMPOS: [string, number, number[]][] = [
  ['cdChamada', 1, letras(' 77')],
  ['NmEvento', 1, letras('Base da Previdência')],
  ['sttipo', 1, letras('A')],
  ['natureza_tributaria_rubrica', 3, inteiro(9901, 4)],
  ['envia_para_esocial', 5, [0, 0]],
  ['data_inicio_validade_rubrica', 9, inteiro(719_163 + 31, 4)],
]
/**
 * Order of the bytes: a header holding the number of fields, the description of each field with
 * its name length in 2 bytes, the number of records in 4 bytes, and then the values, each preceded
 * by its length in 4 bytes. A value of the wrong length would shift everything read after it.
 */
const EXPORTACAO = Uint8Array.from([
  1,
  0,
  CAMPOS.length,
  0,
  ...CAMPOS.flatMap(([nome, tipo]) => [...inteiro(nome.length, 2), ...letras(nome), ...inteiro(tipo, 4), 0, 0, 0, 0]),
  0,
  0,
  ...inteiro(1, 4),
  ...CAMPOS.flatMap(([, , valor]) => [...inteiro(valor.length, 4), ...valor]),
])

test('a exportação binária se lê inteira, e cortada em qualquer byte é recusada com a sua frase', () => {
  const lida = lerExportacaoAlterdata(EXPORTACAO)
  expect(lida.ok && rubricasDaExportacaoAlterdata(lida.registros)).toMatchObject([
    {
      dados: { codRubr: '77', dscRubr: 'Base da Previdência', tpRubr: '3' },
      extra: { vaiAoEsocial: false, tipoIncerto: true, iniValid: '1970-02' },
    },
  ])
  // Tries all the shorter lengths, from 0 up to one byte less than the whole. The refusal must not
  // fall back on the general 'não pôde ser lido' message, so the reader has to notice the cut
  // itself wherever it falls.
  for (let fim = 0; fim < EXPORTACAO.length; fim++)
    expect(lerExportacaoAlterdata(EXPORTACAO.subarray(0, fim))).toEqual({
      ok: false,
      motivo: expect.not.stringContaining('não pôde ser lido'),
    })
})

// The states are listed in the order of `linhas`. The two options change the last three:
// 'conflito' to 'atualiza' for code 3, nothing for the deactivated code 4, and 'recusada' to
// 'pendente' for code 5.
test.each([
  [{}, 'fora entra recusada igual conflito conflito recusada'],
  [{ atualizarExistentes: true, trazerSemNatureza: true }, 'fora entra recusada igual atualiza conflito pendente'],
])('a comparação com %j', (opcoes, estados) => {
  const desativada = { em: '', por: '', motivo: '' }
  const tabela = [
    rubricaDeTeste('2', 'B'),
    rubricaDeTeste('3', 'C', { verba: 'horaExtra' }),
    rubricaDeTeste('4', 'D', {}, { desativada }),
  ]
  // Code 1 comes three times: the first stays out without claiming the code, the second enters and
  // the third is a repeat. Code 2 arrives without a nature, borrows the saved one and so ends up
  // 'igual'.
  const linhas = [
    { ...rubricaDeTeste('1', 'A'), extra: { vaiAoEsocial: false } },
    rubricaDeTeste('1', 'A', { verba: 'horaExtra' }),
    rubricaDeTeste('1', 'De novo'),
    rubricaDeTeste('2', 'B', { natRubr: '' }),
    rubricaDeTeste('3', 'Outro nome'),
    rubricaDeTeste('4', 'Outro nome'),
    rubricaDeTeste('5', 'E', { natRubr: '' }),
  ]
  const { itens } = compararImportacao(linhas, tabela, { iniValid: '2026-03', ideTabRubr: 'T', ...opcoes })
  expect(itens.map(({ estado }) => estado).join(' ')).toBe(estados)
  // Rubric 3 already holds 'horaExtra', so the new rubric 1 enters without it.
  expect(itens[1]).toMatchObject({ dados: { verba: null }, avisos: ['A verba da folha continua na rubrica 3.'] })
})

// Both rows ask for the same change of type. The one tied to a verba is refused even with updating
// allowed, and the free one goes through, which shows that the link causes the refusal.
test('a rubrica de uma verba não passa de vencimento a desconto por uma importação', () => {
  const tabela = [rubricaDeTeste('1', 'Horas extras', { verba: 'horaExtra' }), rubricaDeTeste('2', 'Livre')]
  const linhas = ['1', '2'].map(codigo => rubricaDeTeste(codigo, 'Outro nome', { tpRubr: '2' }))
  const { itens } = compararImportacao(linhas, tabela, {
    iniValid: '2026-03',
    ideTabRubr: 'T',
    atualizarExistentes: true,
  })
  expect(itens).toMatchObject([
    { estado: 'conflito', motivo: expect.stringContaining('a rubrica 1 é de outro tipo') },
    { estado: 'atualiza' },
  ])
})
