/*
 * Checks that the hourly rate follows the person's own weekly hours, whether the contract, the
 * escala or the post states them. One in-memory month is built for Zilda and calculated whole, and
 * the tests read her result or hand the same context to the checkup, the averages and the
 * explanation. Apart from the amounts, they cover which day's schedule counts when it changes
 * around a closing.
 */
import { expect, test } from 'vitest'
import { mediaDosMeses } from '@/afastamentos/ferias/mediaDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { pessoasDoMes } from '../lancamentos/mesDeLancar'
import { checkupDoMes } from '../previa/checkupDoMes'
import { comoFoiCalculado } from '../previa/pessoa/comoFoiCalculado'
import { calcularMesDeUmaVez } from './calcularMes'
import { contextoDoAcervo } from './contextoDoAcervo'

/* Zilda limpa 25 horas por semana por R$ 1.000,00. A hora dela é R$ 8,00, e a que faz a mais, R$ 12,00. */

const ZILDA = { id: 'zilda', nome: 'Zilda', empresaId: 'e1', admissao: '2024-03-04', salarioCentavos: 1000_00 }
const semanais = (qtdHrsSem: number) => ({ esocial: { jornada: { qtdHrsSem } } })
/**
 * Using the natureza as id keeps the two entries of the month distinct. Each is worth 600 minutes,
 * ten hours.
 */
const lancadas = (natureza: string) => ({
  ...{ id: natureza, funcionarioId: 'zilda', competencia: '2026-06', situacao: 'ativo' },
  ...{ natureza, quantidadeMinutos: 600 },
})
/**
 * With no break and a 5x2 week, 08:00 to 13:00 means five hours a day and 25 a week. Without
 * `horas` the entry has no times at all, and `resto` can override anything.
 */
const em = (postoId: string, horas?: [string, string], resto: Partial<Lotacao> = {}) => ({
  ...{ id: postoId, postoId, funcionarioId: 'zilda', status: 'Ativo', tipoJornada: '5x2', intervaloMin: 0 },
  ...(horas && { horaEntrada: horas[0], horaSaida: horas[1] }),
  ...resto,
})
/**
 * Five hours again, but stated by post A for a function. The case that relies on it gives Zilda
 * the matching cargo and an escala without times.
 */
const PREVISTO = { previstos: [{ funcao: 'Faxineira', horaInicio: '08:00', horaFim: '13:00' }] } as Partial<Posto>

/**
 * `resto` replaces whole collections, so a test can remove the launched hours by passing an empty
 * list.
 */
function mesDe(ficha: Partial<Funcionario>, escalas: object[] = [], resto: Record<string, object[]> = {}) {
  const colecoes: Record<string, object[]> = {
    empresas: [{ id: 'e1', nome: 'Limpa' }],
    funcionarios: [{ ...ZILDA, ...ficha }],
    postos: [
      { id: 'a', nome: 'A', ...PREVISTO },
      { id: 'b', nome: 'B' },
    ],
    escalas,
    lancamentos_previa: [lancadas('horaExtraMes'), lancadas('adicionalNoturnoMes')],
    ...resto,
  }
  const acervo = <T>(colecao: string) => (colecoes[colecao] ?? []) as T[]
  const contexto = contextoDoAcervo(acervo, { competencia: '2026-06', empresaId: 'e1', hoje: '2026-07-10' })
  const mes = calcularMesDeUmaVez(contexto)
  return { contexto, mes, zilda: mes.pessoas[0]! }
}

/**
 * Both halves give the same hour: 1760 ÷ 220 and 1000 ÷ 125 are R$ 8,00. The case thus expects the
 * same amounts as 25 hours all month, which would fail if one half's salary met the other's
 * divisor.
 */
const mudouNoDia16 = {
  ...semanais(25),
  vigenciasContratuais: [
    {
      ...{ aPartirDe: '2026-06-16', dtEf: null, motivo: 'jornada', em: '' },
      antes: { salarioCentavos: 1760_00, jornada: { qtdHrsSem: 44 } },
      muda: { salarioCentavos: 1000_00, jornada: { qtdHrsSem: 25 } },
    },
  ],
} as Partial<Funcionario>

// At 25 hours, 1000 ÷ 125 = 8,00, so ten extra hours at 1,5 are 120,00. Ten night hours count as
// 600 ÷ 52,5 = 11,43 reduced hours, and 20% of 8,00 on them is 18,29. The 40 hours of two posts,
// and 36 hours, come out at 1000 ÷ 220 instead: 68,18 and 10,39.
test.each<[string, Partial<Funcionario>, object[], [horaExtra: number, noturno: number]]>([
  ['25 horas no contrato', semanais(25), [], [120_00, 18_29]],
  ['25 horas na escala', {}, [em('b', ['08:00', '13:00'])], [120_00, 18_29]],
  ['25 horas, que só o posto diz', { cargo: 'Faxineira' }, [em('a')], [120_00, 18_29]],
  ['25 horas desde o dia 16, e antes 44, com o salário delas', mudouNoDia16, [], [120_00, 18_29]],
  [
    '20 horas em cada um de dois postos',
    {},
    [em('a', ['08:00', '12:00']), em('b', ['13:00', '17:00'])],
    [68_18, 10_39],
  ],
  ['36 horas', semanais(36), [], [68_18, 10_39]],
])('dez horas extras, e dez noturnas, de quem trabalha %s', (_, ficha, escalas, pagas) => {
  const { r } = mesDe(ficha, escalas).zilda
  expect([r.horaExtra, r.adicionalNoturno]).toEqual(pagas)
})

test('o segundo posto que começa depois de a folha fechar não muda a hora extra que ela pagou', () => {
  const manha = em('a', ['08:00', '12:00'])
  const { contexto } = mesDe({}, [manha, em('b', ['13:00', '17:00'], { noPostoDesde: '2026-06-26' })])
  // The second post starts one day after `apuradoAte`. Counted, it would raise the week from 20 to
  // 40 hours and make the hour cheaper.
  const [agora] = calcularMesDeUmaVez({ ...contexto, apuradoAte: '2026-06-25' }).pessoas
  expect(agora!.r.horaExtra).toBe(mesDe({}, [manha]).zilda.r.horaExtra)
})

test('a hora extra que o fechamento deixou para o mês seguinte mede-se pela jornada do dia dela', () => {
  // May was closed up to the 27th, so the punches of the 28th fall to June. That day only the
  // four-hour post was in force, and five hours worked leave 60 minutes over. With the second
  // post, which starts on the 29th, there would be none. The launched hours are removed so that
  // they do not add to the count.
  const { zilda } = mesDe(
    {},
    [em('a', ['08:00', '12:00']), em('b', ['13:00', '17:00'], { noPostoDesde: '2026-05-29' })],
    {
      folhas_fechadas: [
        {
          ...{ id: '2026-05__e1', competencia: '2026-05', empresaId: 'e1', apuradoAte: '2026-05-27' },
          linhasGuardadas: { versao: 'v', total: 0 },
        },
      ],
      pontos: batidasDoTexto('E08:00 S13:00', '2026-05-28').map(batida => ({ ...batida, funcionarioId: 'zilda' })),
      lancamentos_previa: [],
    },
  )
  expect(zilda.r.minutosHoraExtra).toBe(60)
})

test('a hora dela é a mesma na média das férias, do 13º e da saída, e na rubrica por horas, e a explicação diz por quanto se dividiu', () => {
  const escalas = [em('b', ['08:00', '13:00'])]
  const { contexto, zilda } = mesDe({}, escalas)
  // Sunday is 0 and Saturday is 6, so both give 0 in the remainder and drop out.
  const uteis = diasDoMes('2026-05').filter(dia => diaDaSemana(dia) % 6)
  const batidas = uteis.slice(0, 10).flatMap(dia => batidasDoTexto('E08:00 S14:00', dia))
  const trabalho = { batidas, lotacoes: contexto.escalas.get('zilda')!, postos: [], contratos: [], diarias: [] }
  const pedido = { ficha: zilda.func, parametros: contexto.config, remuneracaoBaseCentavos: 1000_00, trabalho }
  const maio = { de: '2026-05-01', ate: '2026-05-31' }
  // Ten days of six hours against five leave ten extra hours at R$ 12,00, and the period holds a
  // single month, so the average is the full 120,00.
  expect(mediaDosMeses(maio, '', { ...pedido, dia: '2026-06-01' }).centavos).toBe(120_00)
  expect(pessoasDoMes([zilda])).toMatchObject([{ baseDaHoraCentavos: 1000_00, divisorHoras: 125 }])
  const explicada = comoFoiCalculado({ ...zilda, agora: zilda }).find(({ rotulo }) => rotulo === 'Hora extra')
  expect(explicada?.como).toContain('÷ 125')
})

test('o mínimo com que se compara o salário é o das horas dela', async () => {
  const abaixo = async (ficha: Partial<Funcionario>) => {
    const { contexto, mes } = mesDe(ficha)
    // When nobody is below the minimum there may be no such achado, and the empty list stands for
    // that.
    return (await checkupDoMes(contexto, mes)).achados.find(({ chave }) => chave === 'abaixo-do-minimo')?.casos ?? []
  }
  // R$ 1.000,00 passes at 25 hours and R$ 900,00 does not, while the same R$ 1.000,00 without
  // stated hours is flagged.
  expect(await abaixo(semanais(25))).toEqual([])
  expect(await abaixo({ ...semanais(25), salarioCentavos: 900_00 })).toHaveLength(1)
  expect(await abaixo({})).toHaveLength(1)
})

// Eight is flagged against days of 8h48, and twelve against 12-hour shifts. Someone who comes only
// on Mondays really has an eight-hour week, so the same number must pass there.
test.each<[string, number, object, boolean]>([
  ['8, de quem faz 8h48 por dia', 8, em('b', ['08:00', '16:48']), true],
  ['12, de quem faz plantões de 12 horas', 12, { ...em('b'), tipoJornada: '12x36' }, true],
  ['25, de quem faz cinco por dia', 25, em('b', ['08:00', '13:00']), false],
  ['8, de quem só vem às segundas', 8, em('b', ['08:00', '16:00'], { diasFolga: [0, 2, 3, 4, 5, 6] }), false],
])('antes de fechar, diz-se quem tem no contrato as horas de um dia: %s', async (_, horas, lotacao, diz) => {
  const { contexto, mes } = mesDe(semanais(horas), [lotacao])
  const { achados } = await checkupDoMes(contexto, mes)
  expect(achados.some(({ chave }) => chave === 'horas-de-um-dia')).toBe(diz)
})
