/*
 * Checks the absence calculation, the printed report, the Bradford factor and the health counts
 * through small hand-made records. Most of the calculation cases share one employee, one post and
 * a fourteen-day period, and each changes only the part it is about. The base case expects ten
 * days, Monday to Friday twice, so an expected total below ten shows how many days left the count.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { Lotacao } from '@/escalas/tipos'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import type { Ferias } from '../../tipos'
import { fatorDeBradford } from './bradford'
import { calcularAbsenteismo, type EntradaDoAbsenteismo } from './calcularAbsenteismo'
import { montarRelatorioDeAbsenteismo } from './papelDoAbsenteismo'
import { atestadosPorCapitulo, atestadosPorProfissional } from './recortesDeSaude'

/**
 * The id joins day and reason, so two records on the same day stay different; mais comes last and
 * can override any field.
 */
const ausente = (dia: string, motivo?: string, mais: Partial<Ausencia> = {}): Ausencia => ({
  id: dia + motivo,
  funcionarioId: 'ana',
  data: `2026-03-${dia}`,
  motivo,
  status: motivo === 'falta' ? 'Falta' : 'Atestado',
  ...mais,
})
const lancado = (dia: string, status: AjusteDeFrequencia['status']): AjusteDeFrequencia => ({
  id: dia,
  funcionarioId: 'ana',
  data: `2026-03-${dia}`,
  status,
})
const lotada = (mais: Partial<Lotacao> = {}) => [
  { id: 'l', funcionarioId: 'ana', postoId: 'p', tipoJornada: '5x2', ...mais } as Lotacao,
]
/**
 * Alternate days from 2 March give the 2nd, 4th, 6th, 8th, 10th, 12th and 14th: seven shifts, one
 * of them on the 4th, the test holiday.
 */
const PLANTAO = lotada({ tipoJornada: '12x36', diaBase: '2026-03-02' })
/**
 * Ignores the post, so the 4th, a Wednesday, is a holiday everywhere.
 */
const feriadoDoPosto = (_: string, dia: string) => dia === '2026-03-04'

// Duas semanas, de segunda a domingo.
const apurar = (mais: Partial<EntradaDoAbsenteismo>) =>
  calcularAbsenteismo({
    de: '2026-03-02',
    ate: '2026-03-15',
    hoje: '2026-06-01',
    ausencias: [],
    lotacoes: lotada(),
    pessoas: new Map([['ana', {}]]),
    postos: new Map([['p', { nome: 'Adega <b>', clienteId: 'c' }]]),
    ...mais,
  })

// Each row gives the changed input, then the expected and the lost days. A certificate from Friday
// the 6th to Monday the 9th spans four dates but loses two, as the weekend was not expected. An
// absence without a reason takes the 3rd out of both totals, leaving nine, while on the 4th the
// recorded falta prevails. With manual entries, the 3rd is lost, the 4th is worked and the 5th is
// not expected: nine and one.
test.each<[string, Partial<EntradaDoAbsenteismo>, number, number]>([
  ['a folga não se perde', { ausencias: [ausente('06', 'atestado', { dataFim: '2026-03-09' })] }, 10, 2],
  ['o futuro não conta', { hoje: '2026-03-04', ausencias: [ausente('05', 'falta')] }, 3, 0],
  [
    'só da admissão à saída',
    { pessoas: new Map([['ana', { admissao: '2026-03-05', desligamentoEm: '2026-03-10' }]]) },
    4,
    0,
  ],
  ['o dia sem motivo sai da conta', { ausencias: [ausente('03'), ausente('04'), ausente('04', 'falta')] }, 9, 1],
  [
    'o recusado e o de horas não perdem o dia',
    {
      ausencias: [
        ausente('03', 'atestado', { aprovacao: 'recusada' }),
        ausente('04', 'falta', { horaInicio: '08:00', horaFim: '09:00' }),
      ],
    },
    10,
    0,
  ],
  ['o 5x2 folga no feriado', { feriadoDoPosto }, 9, 0],
  ['o 12x36, não', { feriadoDoPosto, lotacoes: PLANTAO }, 7, 0],
  [
    'salvo se o posto fecha',
    { feriadoDoPosto, lotacoes: PLANTAO, postos: new Map([['p', { fechaNoFeriado: true }]]) },
    6,
    0,
  ],
  [
    'a falta lançada à mão conta, a presença tira a ausência, e a folga não se esperava',
    {
      ausencias: [ausente('04', 'falta')],
      ajustes: [lancado('03', 'falta'), lancado('04', 'presente'), lancado('05', 'folga')],
    },
    9,
    1,
  ],
  [
    'de férias, ninguém é esperado',
    { ferias: [{ funcionarioId: 'ana', inicio: '2026-03-05', fim: '2026-03-24' } as Ferias] },
    3,
    0,
  ],
  ['um dia impossível', { de: '2026-02-30' }, 0, 0],
])('%s', async (_, mais, previstos, ausentes) =>
  expect((await apurar(mais)).geral).toMatchObject({ previstos, ausentes }),
)

// Past days must keep the post, client and company that were valid then, even though the current
// records say otherwise.
test('o que já se contou fica igual depois da saída, da troca de posto e da de empresa', async () => {
  const saiu = {
    admissao: '2020-01-01',
    desligamentoEm: '2026-03-15',
    empresaId: 'nova',
    empresasAnteriores: [{ empresaId: 'antiga', ate: '2026-03' }],
  } as Partial<Funcionario>
  const alteracaoDaEscala = { porUid: '', porNome: '', em: '2026-03-13T12:00:00.000Z' }
  // The allocation is inactive now but was changed on Friday the 13th, so ten working days still
  // count. The post was p until the 6th and q afterwards, five days each.
  const resultado = await apurar({
    pessoas: new Map([['ana', saiu]]),
    ausencias: [ausente('03', 'falta')],
    lotacoes: lotada({
      postoId: 'q',
      status: 'Inativo',
      alteracaoDaEscala,
      anteriores: [{ campo: 'postoId', ate: '2026-03-06', valor: 'p' }],
    }),
    postos: new Map([['p', { nome: 'Adega', anteriores: [{ campo: 'clienteId', ate: '2026-03-08', valor: 'c' }] }]]),
  })
  // Client c gets only the five days at p, since q has no entry in postos and so no client. The
  // old company keeps all ten because its last month is March.
  expect(resultado).toMatchObject({
    geral: { previstos: 10, ausentes: 1 },
    porPosto: [
      { id: 'p', previstos: 5, ausentes: 1 },
      { id: 'q', previstos: 5 },
    ],
    porCliente: [{ id: 'c', previstos: 5 }],
    porEmpresa: [{ id: 'antiga', previstos: 10 }],
  })
})

// A 12x36 schedule without diaBase gives no way to tell working days, so the person raises the
// separate counter and no post gets a row.
test('a escala sem dias é contada à parte', async () =>
  expect(await apurar({ lotacoes: lotada({ tipoJornada: '12x36' }) })).toMatchObject({
    semEscalaApuravel: 1,
    porPosto: [],
  }))

test('o resumo, os inícios e as horas, sem o que foi recusado', async () => {
  const horas = (horaInicio: string, horaFim: string) => ({ horaInicio, horaFim })
  // Days 2, 5 and 6 are lost to health: three of ten. The falta on the 5th does not add a second
  // loss, because a day has a single type and health prevails. The half hours from 08:00 and 08:15
  // overlap, giving 45 minutes rather than 60, printed as 0,8 h.
  const resultado = await apurar({
    ausencias: [
      ...['01', '02'].map(dia => ausente(dia, 'atestado', { grupoId: 'de-antes' })),
      ...['06', '05'].map(dia => ausente(dia, 'atestado', { grupoId: 'g' })),
      ausente('05', 'falta'),
      ausente('09', 'atestado', { aprovacao: 'recusada' }),
      ausente('10', 'atestado-horas', horas('08:00', '08:30')),
      ausente('10', 'atestado-horas', horas('08:15', '08:45')),
      ausente('11', 'atestado-horas', { ...horas('08:00', '12:00'), aprovacao: 'recusada' }),
    ],
  })
  // Index 4 is Thursday. Group g starts on the 5th although the 6th is listed first, and the other
  // group started on the 1st, before the period, so it is not counted.
  expect(resultado.inicioPorDiaDaSemana).toEqual([0, 0, 0, 0, 1, 0, 0])
  const periodo = { de: '2026-03-02', ate: '2026-03-15' }
  const papel = montarRelatorioDeAbsenteismo({ resultado, bradford: [], periodo, marca: { empresa: '' } })
  expect(papel).toContain(
    '3 dias perdidos em 10 dias previstos pela escala: <b>30,0%</b> — saúde 3, faltas 0, direitos da lei 0. Horas abonadas por atestado de horas: 0,8 h.',
  )
  // Post names reach the HTML as text, so the tag in the name must come out escaped.
  expect(papel).toContain('Adega &lt;b&gt;')
  // An empty Bradford list leaves out the whole section, title included.
  expect(papel).not.toContain('Bradford')
})

// Three separate days give 3² × 3 = 27, and three in a row give 1² × 3 = 3. In the last case the
// window opens on 2026-03-03, so the 2nd drops out and two episodes of one day give 2² × 2 = 8.
test.each([
  [['02', '04', '06'], '2026-06-01', { episodios: 3, dias: 3, fator: 27 }],
  [['02', '03', '04'], '2026-06-01', { episodios: 1, dias: 3, fator: 3 }],
  [['02', '03', '06'], '2027-03-02', { episodios: 2, dias: 2, fator: 8 }],
])('Bradford de %j em %s', (dias, hoje, linha) => {
  // The folga on the 20th is neither health nor falta and must not change any of the results.
  const ausencias = [...dias.map(dia => ausente(dia, 'atestado')), ausente('20', 'folga')]
  expect(fatorDeBradford({ ausencias }, new Map([['ana', { nome: 'Ana' }]]), hoje)).toMatchObject([linha])
})

test('por capítulo e por profissional, só os atestados pedidos', () => {
  const medico = { nome: '', conselho: 'CRM', numero: '1', uf: 'RJ' }
  const detalhes = Object.entries({ a: 'J11', b: 'J00', c: 'Z99', fora: 'J11' }).map(([grupoId, cid]) => ({
    grupoId,
    cid,
    medico,
    funcionarioId: 'ana',
  }))
  // The group called fora has a detail but was not asked for; sem-detalhe was asked for but has
  // none, and must still be counted as without CID.
  const pedidos = new Set(['a', 'b', 'c', 'sem-detalhe'])
  expect(atestadosPorCapitulo(detalhes, pedidos, cid => (cid[0] === 'J' ? 'Respiratórias' : null))).toEqual([
    { capitulo: 'Respiratórias', quantidade: 2 },
    { capitulo: 'Código fora da tabela', quantidade: 1 },
    { capitulo: 'Sem CID informado', quantidade: 1 },
  ])
  // The three requested details share one registration and yield no name, so the registration
  // stands in for it.
  expect(atestadosPorProfissional(detalhes, pedidos)).toEqual([{ chave: 'CRM 1/RJ', nome: 'CRM 1/RJ', quantidade: 3 }])
})
