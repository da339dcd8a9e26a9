/*
 * Checks how raw spreadsheet cells, or last month's entries, become batch lines that are ready,
 * refused or repeated. The tests share one CONTEXTO for March 2026 and one list of PESSOAS;
 * linhaDe and lida turn a few named cells into a whole sheet and give back its first line. Two
 * tables of cases cover what gets in and what is refused. The remaining tests cover the header
 * search, repeated lines, the copy from the previous month and a rubrica used across companies.
 */
import { expect, test } from 'vitest'
import type { Celula } from '@/data/planilha/celula'
import { type ContextoDoLote, lancamentoDaLinha, type PessoaDoMes } from '../lancamentoDaLinha'
import { lancamentoDeTeste as lancamento, opcaoDeTeste } from '../paraTestes'
import { copiarDoMesAnterior } from './copiarDoMesAnterior'
import { lerPlanilhaDeLancamentos } from './lerPlanilhaDeLancamentos'
import { MODELO_DA_PLANILHA } from './nomesDaPlanilha'

const ATRASOS = opcaoDeTeste()
const CELULAR = opcaoDeTeste({
  modo: 'fixo',
  unidade: null,
  natureza: 'reembolso',
  valorPadraoCentavos: 4_500,
  rotulo: '320 — Celular',
  rubrica: { codRubr: '320', ideTabRubr: 'T', nome: 'Celular' },
})
/**
 * The CPF starts with zero on purpose: a numeric cell loses that zero, and 1234567890 as a number
 * must still find Ana, while the same ten digits as text must not.
 */
const ANA = { id: 'ana', nome: 'Ana', empresaId: 'norte', cpf: '012.345.678-90', matricula: 'A7' }
/**
 * Bia has no CPF, so she is found by matrícula, and her company offers no rubricas. The last two
 * people share a CPF, which makes it ambiguous. Order matters: the last test takes Bia as
 * PESSOAS[1].
 */
const PESSOAS: PessoaDoMes[] = [
  { ...ANA, baseDaHoraCentavos: 220_000, divisorHoras: 220 },
  { id: 'bia', nome: 'Bia', empresaId: 'sul', matricula: 'EXEMPLO' },
  ...['c', 'd'].map(id => ({ id, nome: id, cpf: '99999999999' })),
]
const CONTEXTO: ContextoDoLote = {
  competencia: '2026-03',
  quem: { nome: 'Rita', uid: 'u' },
  agoraISO: '2026-03-10T12:00:00.000Z',
  // With each month open, no refusal in these tests can come from a closed payroll.
  mesFechado: () => false,
  podeAfastamento: false,
  existentes: [],
  rubricas: empresaId => (empresaId === 'norte' ? [ATRASOS, CELULAR] : []),
}
/**
 * Case and accents differ from NOMES_DAS_COLUNAS, so recognising this header depends on
 * normalisation. Percentual is absent, and the sheet must be read all the same.
 */
const CABECALHO = ['CPF', 'Matrícula', 'TIPO', 'Horas', 'Valor (R$)', 'Referência', 'Motivo']

/**
 * The cells must keep the order of CABECALHO. The defaults give a Prêmio for Ana without a value,
 * found by 'a7' although her matrícula is 'A7', so each case states just what it changes.
 */
const linhaDe = ({
  cpf = '',
  matricula = 'a7',
  tipo = 'Prêmio',
  horas = '',
  valor = '',
  mes = '',
}: Record<string, Celula>) => [cpf, matricula, tipo, horas, valor, mes, 'Combinado']
const ler = (planilha: Celula[][], contexto = CONTEXTO) => lerPlanilhaDeLancamentos(planilha, PESSOAS, contexto)
const lida = (celulas: Record<string, Celula>) => ler([CABECALHO, linhaDe(celulas)]).linhas[0]

// The four ways of writing three and a half hours all give 3.5 × 60 = 210 minutes. The filled CPF
// wins over a matrícula that belongs to Bia. The number 510.416 rounds to 51,042 centavos. For
// Atrasos, 220,000 / 220 gives 1,000 centavos an hour, and 1.5 hours give 1,500. Celular without a
// value takes its default of 4,500.
test.each<[Record<string, Celula>, object]>([
  ...['3:30', '3,5', '3h30', 3.5].map((horas): [Record<string, Celula>, object] => [
    { tipo: 'hora  extra', horas },
    { natureza: 'horaExtraMes', quantidadeMinutos: 210 },
  ]),
  [
    { cpf: '01234567890', matricula: 'EXEMPLO', valor: 'R$ 1.234,56' },
    { funcionarioId: 'ana', valorCentavos: 123_456 },
  ],
  [
    { cpf: 1234567890, valor: 510.416 },
    { funcionarioId: 'ana', valorCentavos: 51_042 },
  ],
  [{ tipo: 'Diferença salarial', valor: 10, mes: '01/02/2026' }, { referencia: '2026-02' }],
  [
    { tipo: '397 — Atrasos', horas: '1:30' },
    { valorCentavos: 1_500, rubrica: { codRubr: '397', quantidade: 1.5 } },
  ],
  [{ tipo: 'celular' }, { natureza: 'reembolso', valorCentavos: 4_500 }],
])('da planilha entra %j', (celulas, corpo) => expect(lida(celulas)?.corpo).toMatchObject(corpo))

// A wrong CPF is refused even though the default matrícula would find Ana: there is no falling
// back from one to the other. Unreadable amounts are quoted back in the message, so the person can
// find the cell.
test.each<[Record<string, Celula>, string]>([
  [{ cpf: '1234567890' }, 'Não está na folha deste mês (desta empresa).'],
  [{ matricula: '' }, 'Não está na folha deste mês (desta empresa).'],
  [{ cpf: '999.999.999-99' }, 'Está em mais de uma ficha — lance pela tela.'],
  [{ tipo: 'Bônus' }, 'Tipo "Bônus" não reconhecido (nem como rubrica liberada da empresa).'],
  [{ tipo: '397', matricula: 'EXEMPLO' }, 'Tipo "397" não reconhecido.'],
  [{ tipo: 'Não descontar neste mês' }, 'se faz na tela'],
  [{ tipo: 'HE', horas: '3:75' }, 'Horas ilegíveis ("3:75")'],
  [{ valor: '2 diárias de 80' }, 'Valor ilegível ("2 diárias de 80")'],
  [{ tipo: '320', valor: 'metade' }, 'Valor ilegível ("metade")'],
  [{ valor: -50 }, 'Digite um valor maior que zero.'],
  [{ tipo: 'afastamentoAnterior', valor: 10, mes: '02/2026' }, '"Recalcular por afastamento o mês já pago"'],
])('da planilha não entra %j', (celulas, frase) => expect(lida(celulas)?.erro).toContain(frase))

test('o cabeçalho se acha até a décima linha, e as linhas levam o número que têm na planilha', () => {
  // With 9 filler rows the header is row 10, the blank row is 11 and the entry is 12: blank rows
  // are skipped but still counted. With 10 fillers the header falls on row 11, beyond the search.
  const depoisDe = (linhas: number) =>
    ler([...Array(linhas).fill(['Relatório']), CABECALHO, [' '], linhaDe({ valor: 1 })])
  expect(depoisDe(9)).toMatchObject({ erroDoArquivo: null, prontos: 1, linhas: [{ linha: 12 }] })
  expect(depoisDe(10).erroDoArquivo).toContain('Não achei o cabeçalho')
  expect(ler([CABECALHO.slice(0, -1)]).erroDoArquivo).toContain('Falta a coluna "Motivo"')
  expect(ler([CABECALHO]).erroDoArquivo).toBe('A planilha não tem nenhuma linha de lançamento.')
  // The template's first line has a CPF that nobody here has and is refused; the other two use the
  // matrícula EXEMPLO, which is Bia's.
  expect(ler(MODELO_DA_PLANILHA)).toMatchObject({ prontos: 2, recusados: 1 })
})

test('repetida é a linha igual a outra do lote, ou a um lançamento que já vale no mês', () => {
  // The first entry began in January and repeats, so it still holds in March and matches the line
  // of value 3. The cancelled one of 400 centavos does not count, which leaves the line of value 4
  // unmarked.
  const existentes = [
    lancamento({ valorCentavos: 300, competencia: '2026-01', recorrente: true }),
    lancamento({ valorCentavos: 400, situacao: 'cancelado' }),
  ]
  const lote = ler([CABECALHO, ...[1, 1, 2, 3, 4].map(valor => linhaDe({ valor }))], { ...CONTEXTO, existentes })
  expect(lote.linhas.map(({ repetido }) => repetido)).toEqual([true, true, false, true, false])
  // Repeated lines stay among the ready ones: being repeated is a warning, not a refusal.
  expect(lote).toMatchObject({ prontos: 5, repetidos: 3 })
  // Same person, type and amount, but the reference month is part of the key, so December stands
  // apart from the two January lines.
  const deCadaMes = ['12/2025', '01/2026', '01/2026'].map(mes =>
    linhaDe({ tipo: 'Diferença salarial', valor: 10, mes }),
  )
  expect(ler([CABECALHO, ...deCadaMes]).linhas.map(({ repetido }) => repetido)).toEqual([false, true, true])
})

test('do mês anterior vêm só os avulsos, com o valor de lá e enquanto a rubrica for a mesma', () => {
  // The first keeps its 777 centavos although 2 hours at Ana's 1,000 would give 2,000. The second
  // carries a rubrica that norte does offer, but under another natureza, and is refused. The last
  // three are the ones counted in foraDaCopia.
  const anteriores = [
    lancamento({ natureza: 'descontoSalarial', valorCentavos: 777, rubrica: { ...ATRASOS.rubrica, quantidade: 2 } }),
    lancamento({ natureza: 'descontoAvulso', rubrica: ATRASOS.rubrica }),
    lancamento({ funcionarioId: 'saiu' }),
    lancamento({ recorrente: true }),
    lancamento({ situacao: 'cancelado' }),
    lancamento({ natureza: 'diferencaSalarial', referencia: '2026-01' }),
  ].map(anterior => ({ ...anterior, competencia: '2026-02' }))
  expect(copiarDoMesAnterior(anteriores, '2026-02', PESSOAS, CONTEXTO)).toMatchObject({
    foraDaCopia: 3,
    linhas: [
      { corpo: { competencia: '2026-03', valorCentavos: 777, rubrica: { quantidade: 2 } } },
      { erro: expect.stringContaining('não está mais liberada') },
      { erro: expect.stringContaining('saiu, ou é de outra empresa') },
    ],
  })
})

test('a rubrica de uma empresa não serve para gente de outra', () => {
  const entrada = { natureza: '', descricao: 'Combinado', rubrica: { opcao: CELULAR, empresaId: 'norte' } }
  expect(lancamentoDaLinha(PESSOAS[1]!, entrada, CONTEXTO).erro).toContain('é de outra empresa do grupo')
})
