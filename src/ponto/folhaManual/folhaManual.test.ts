/*
 * Checks the manual timesheet from its period rules to the printed HTML, including who gets a
 * sheet, what each day says, the warnings, the row heights and the link to the espelho. The tests
 * call the real functions on small in-memory records that carry just the fields a case needs.
 * Dates are fixed, and montarFolhasManuais is given hoje, so the cases do not hang on the day of
 * the run.
 */
import { expect, test } from 'vitest'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { gradeDaFolhaManual } from './grade'
import { lerLinkDoEspelhoDePonto, linkDoEspelhoDePonto } from './linkDoEspelhoDePonto'
import { alturaDaLinhaDaFolha, alturaExtraDoCabecalho } from './medidasDaFolha'
import { montarFolhasManuais } from './montarFolhas'
import { papeisDaFolhaManual } from './papelDaFolhaManual'
import { competenciaDaData, conferirPeriodoDaFolha, periodoDaCompetencia } from './periodo'
import { pessoasDaFolhaManual } from './quemTemFolha'
import { textoDoIntervalo } from './textos'

/**
 * Fills in a distinct id within each call (r0, r1) and ana as the owner; the spread comes last, so
 * a record can override either.
 */
const dela = <T>(...registros: object[]) => registros.map((r, i) => ({ id: `r${i}`, funcionarioId: 'ana', ...r }) as T)

// Closing day 21 starts the period on the 21st of the month before and ends it on the 20th; days 1
// and 29 both give the calendar month.
test.each([
  [21, '2024-02-21', '2024-03-20'],
  [1, '2024-03-01', '2024-03-31'],
  [29, '2024-03-01', '2024-03-31'],
])('março, fechando no dia %s', (dia, de, ate) =>
  expect(periodoDaCompetencia('2024-03', dia)).toMatchObject({ de, ate }),
)

test('a virada da competência e o tamanho do período', () => {
  // With closing day 21, 20 December is the last day of 2024-12 and the 21st already belongs to
  // 2025-01, across the change of year.
  expect(['2024-12-20', '2024-12-21'].map(dia => competenciaDaData(21, dia))).toEqual(['2024-12', '2025-01'])
  expect(conferirPeriodoDaFolha('2024-03-01', '2024-03-31')).toBeNull()
  // Both ends count: the 31 days of March plus 1 April make 32.
  expect(conferirPeriodoDaFolha('2024-03-01', '2024-04-01')).toBe(
    'O período tem 32 dias — uma folha leva até 31 (um mês).',
  )
})

test('cada dia sai com o que já se sabe dele, e a falta fica em aberto', () => {
  const { dias } = gradeDaFolhaManual({
    de: '2025-12-22',
    ate: '2025-12-31',
    escala: { tipoJornada: '5x2', admissao: '2025-12-23', desligamento: '2025-12-30' },
    ocorrencias: dela(
      { data: '2025-12-23', status: 'Falta' },
      { data: '2025-12-24', status: 'Falta', motivo: 'suspensao' },
      { data: '2025-12-26', status: 'Atestado' },
    ),
    ferias: dela({ inicio: '2025-12-29', fim: '2026-01-10' }),
    turnos: [
      { data: '2025-12-27', horario: '7:00–19:00', postoNome: 'Doca' },
      { data: '2025-12-28', horario: '7:00', estado: 'recusado' },
    ],
  })
  // The 22nd is a Monday, so the 27th and 28th are the weekend: Saturday's shift becomes extra
  // work, while Sunday's was refused and leaves the day off. The plain Falta of the 23rd stays
  // blank. The vacation runs into January, yet the 31st reads as after the dismissal, because
  // contract limits are tested first.
  expect(dias.map(({ rotulo, nota }) => nota ?? rotulo)).toEqual([
    'Antes da admissão',
    '',
    'Suspensão disciplinar',
    'Natal',
    'Ausência justificada',
    'Plantão extra escalado · 07:00 às 19:00 · Doca',
    'Folga',
    'Férias',
    'Férias',
    'Após o desligamento',
  ])
})

test('no posto que fecha, o 12x36 sai de folga no Natal, ainda que o posto tenha mudado', () => {
  const anteriores = [{ campo: 'municipio', ate: '2025-03-31', valor: 'Santos' }]
  const { vivido } = calendariosDosPostos([{ id: 'p', fechaNoFeriado: true, anteriores }], null)
  const natal = { de: '2025-12-25', ate: '2025-12-25' }
  const escala = { tipoJornada: '12x36', diaBase: '2025-12-25' }
  // A closing post makes the holiday a day off even for 12x36; in the HTML test below, where the
  // post has no fechaNoFeriado, Christmas is a normal shift with a note.
  const { dias } = gradeDaFolhaManual({ ...natal, escala, calendario: vivido('p') })
  expect(dias).toMatchObject([{ situacao: 'feriado', rotulo: 'Natal' }])
})

test('o empregado que também cobre um posto por diária tem folha de ponto; quem só trabalha por diária, não', () => {
  const funcionarios = [
    { id: 'ana', nome: 'Ana', vinculo: 'CLT - Prazo Indeterminado' },
    { id: 'bia', nome: 'Bia' },
  ] as Funcionario[]
  // Both people get the same kind of lotação, so only Ana's vinculo tells them apart.
  const escalas = funcionarios.map(({ id }) => ({ id, funcionarioId: id, tipoJornada: 'Freelancer' }) as Lotacao)
  const pedido = { funcionarios, escalas, postos: [], clientes: [], de: '2025-12-01', ate: '2025-12-31' }
  const { elegiveis, fora } = pessoasDaFolhaManual(pedido)
  expect([elegiveis.map(({ ficha }) => ficha.id), fora.map(({ id }) => id)]).toEqual([['ana'], ['bia']])
})

test('a folha é do posto pedido, avisa o que falta no cadastro e não deixa o nome virar HTML', () => {
  const periodo = { de: '2025-12-01', ate: '2025-12-31' }
  const cadastro = {
    funcionarios: [
      {
        id: 'ana',
        nome: '<b>Ana',
        status: 'Afastado',
        // Impressa em janeiro, a de dezembro continua a ser da empresa de então.
        empresaId: 'outra',
        empresasAnteriores: [{ transferenciaId: 't', empresaId: 'e', ate: '2025-12', ultimoDia: '2025-12-31' }],
      },
    ] as Funcionario[],
    escalas: dela<never>({ postoId: 'a', status: 'Ativo' }, { postoId: 'b', status: 'Ativo', tipoJornada: '12x36' }),
    postos: ['a', 'b'].map(id => ({ id, nome: id }) as Posto),
    empresas: [{ id: 'e', nome: 'Norte' } as Empresa],
    clientes: [],
  }
  const { folhas, avisos } = montarFolhasManuais({
    ...cadastro,
    periodo,
    ocorrencias: [],
    ferias: [],
    turnos: [],
    hoje: periodo.de,
    emitidoEm: '',
    pessoas: pessoasDaFolhaManual({ ...cadastro, ...periodo }).elegiveis,
    recorte: { postoIds: ['b'] },
  })
  // Of Ana's two lotações, the recorte selects b. Its 12x36 has no diaBase, and with the days off
  // unknown all 31 days count as work. The company is Norte, hers until 2025-12, although
  // empresaId already says outra.
  expect(folhas).toMatchObject([
    { lotacao: { postoNome: 'b' }, empresa: { razaoSocial: 'Norte' }, grade: { contagem: { trabalho: 31 } } },
  ])
  expect(avisos.map(({ texto }) => texto.slice(0, 22))).toEqual([
    'a escala não diz as fo',
    'a ficha diz "Afastado"',
    'não tem logo cadastrad',
  ])
  expect(papeisDaFolhaManual(folhas)).toContain('Natal — plantão normal da escala')
  // The name begins with a bold tag of its own, so a doubled tag in the page would show that it
  // went out unescaped.
  expect(papeisDaFolhaManual(folhas)).not.toContain('<b><b>Ana')
})

test('a quem está em dois postos, o que fecha não tira da folha os dias do outro', () => {
  const periodo = { de: '2025-12-08', ate: '2025-12-12' }
  const fechou = { status: 'Inativo', anteriores: [{ campo: 'status', ate: '2025-12-09', valor: 'Ativo' }] }
  const lotado = { status: 'Ativo', tipoJornada: 'Escala Especial' }
  const cadastro = {
    funcionarios: [{ id: 'ana', nome: 'Ana' } as Funcionario],
    escalas: dela<Lotacao>(
      { ...lotado, postoId: 'a', diasFolga: [0, 4, 5, 6] },
      { ...lotado, postoId: 'b', diasFolga: [0, 1, 2, 3, 6] },
    ),
    postos: [{ id: 'a', nome: 'A', clienteId: '', ...fechou } as Posto, { id: 'b', nome: 'B' } as Posto],
    empresas: [],
    clientes: [],
  }
  const { elegiveis: pessoas } = pessoasDaFolhaManual({ ...cadastro, ...periodo })
  const vazias = { ocorrencias: [], ferias: [], turnos: [], hoje: periodo.de, emitidoEm: '' }
  const { folhas } = montarFolhasManuais({ ...cadastro, ...vazias, periodo, pessoas })
  // From Monday to Friday, post a covers the first three days and b the last two. Post a was
  // active through the 9th, so only Wednesday the 10th falls on a closed post; Thursday and Friday
  // remain work days because of b.
  expect(folhas[0]!.grade.dias.map(({ rotulo }) => rotulo)).toEqual(['', '', 'Posto fechado', '', ''])
})

test.each([
  [{ almocoFixo: true, almocoSaida: '12:00', almocoVolta: '13:00' }, '12:00 às 13:00'],
  [{ intervaloMin: 0 }, 'Sem intervalo'],
  [{ horaEntrada: '08:00', horaSaida: '17:00' }, '60 min (mínimo legal)'],
])('o intervalo de %o', (lotacao, texto) => expect(textoDoIntervalo(lotacao)).toBe(texto))

test('as linhas cedem ao cabeçalho', () => {
  const textos = {
    comLayout: false,
    razao: 'x'.repeat(100),
    endereco: 'Rua A',
    temCnpj: true,
    nome: '',
    posto: '',
    funcao: '',
  }
  expect(alturaExtraDoCabecalho(textos)).toBe(3.1)
  // Fewer days leave taller rows: 10 rows get 7.5 each, against 4.52 for 31. A topoMm of 90 with 7
  // of extra header squeezes the 31 rows to 4.
  expect([alturaDaLinhaDaFolha(31), alturaDaLinhaDaFolha(10), alturaDaLinhaDaFolha(31, { topoMm: 90 }, 7)]).toEqual([
    4.52, 7.5, 4,
  ])
})

test('o link do espelho só leva, e só lê, o que tem forma de mês e de pessoa', () => {
  // An id containing a slash is left out of the link while the month is kept; on reading, month 13
  // becomes null and the person is kept.
  expect(linkDoEspelhoDePonto('a/b', '2025-03')).toBe('/app/espelho-ponto?mes=2025-03')
  expect(lerLinkDoEspelhoDePonto('?mes=2025-13&pessoa=p-1')).toEqual({ mes: null, pessoa: 'p-1' })
})
