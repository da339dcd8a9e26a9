/*
 * Checks that overtime and night pay follow the union agreement of the post where each day was
 * worked, even when the person changes post, company or shift within the month. One employee,
 * three agreements with distinct percentages and a June 2026 full of ordinary punches form the
 * base; each case changes only the posts, a few days or a few collections. The whole month is then
 * calculated from memory and the amounts, explanations, payslip lines and checkup findings are
 * compared with figures worked out by hand.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import type { AdicionaisDaVersao, Sindicato } from '@/convencoes/instrumentos'
import { convencao, ligadas, versoes } from '@/convencoes/regua/paraTestes'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import type { Lotacao } from '@/escalas/tipos'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { linhasDoDemonstrativo } from '../contracheques/linhasDoDemonstrativo'
import { checkupDoMes } from '../previa/checkupDoMes'
import { calcularMesDeUmaVez } from './calcularMes'
import { contextoDoAcervo } from './contextoDoAcervo'

/* Rita ganha R$ 10,00 por hora. A hora extra é de 60% em São Paulo, de 80% em Minas e de 70% no Sul; a noite, de 20%, 40% e 30%. */

const UFS = { SP: [60, 20], MG: [80, 40], RS: [70, 30] } as const
type Uf = keyof typeof UFS

const RITA = {
  ...{ id: 'rita', nome: 'Rita', empresaId: 'e1', cargo: 'Vigilante', admissao: '2024-03-04' },
  salarioCentavos: 2200_00,
}

const sindicatos = Object.keys(UFS).map(
  (uf): Sindicato => ({
    ...{ id: uf, nome: uf, cnpj: '11222333000181', tipo: 'laboral', categoria: 'Vigilância patrimonial' },
    base: { uf, municipios: [] },
  }),
)
/**
 * Each agreement is attached to company e1 unless empresaDe names another for that state. The
 * extras in outros are spread last and go into all three, so a special divisor exists in São Paulo
 * as well as in Minas.
 */
const instrumentos = (empresaDe: Partial<Record<Uf, string>> = {}, outros: AdicionaisDaVersao = {}) =>
  Object.entries(UFS).map(([uf, [horaExtraComumPct, noturnoPercentual]]) => {
    const anexo = { instrumentoId: uf, preponderante: false, justificativa: null, em: '' }
    return convencao(uf, {
      sindicatoLaboralId: uf,
      versoes: versoes({
        adicionais: { horaExtraComumPct, horaExtraDomingoFeriadoPct: 100, noturnoPercentual, ...outros },
      }),
      anexos: [{ ...anexo, empresaId: empresaDe[uf as Uf] ?? 'e1' }],
    })
  })

/**
 * A post with an end date becomes inactive and carries that date in alteracaoDaEscala; without one
 * it stays active. The overrides in resto go last, so they can replace the shift or the id.
 */
const no = (postoId: string, de = '2024-03-04', ate?: Dia, resto: Partial<Lotacao> = {}) => ({
  ...{ id: postoId, postoId, postoNome: postoId, funcionarioId: 'rita', noPostoDesde: de },
  ...{ tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' },
  ...(ate ? { status: 'Inativo', alteracaoDaEscala: { encerradaEm: ate } } : { status: 'Ativo' }),
  ...resto,
})

/**
 * Saturday is 6 and Sunday is 0, and both leave a remainder of 0, so only Monday to Friday pass.
 */
const uteis = diasDoMes('2026-06').filter(dia => diaDaSemana(dia) % 6)
/**
 * With the hour for lunch, leaving at 17:00 gives 8 hours, 18:00 gives one hour of overtime and
 * 19:00 gives two.
 */
const ate = (hora: string) => `E08:00 A12:00 R13:00 S${hora}`
const NORMAIS = Object.fromEntries(uteis.map(dia => [dia, ate('17:00')]))
const UMA = ate('18:00')
const DUAS_HORAS_NO_DIA_10_E_UMA_NO_DIA_24 = { '2026-06-10': ate('19:00'), '2026-06-24': UMA }

/**
 * Days in batidas replace the ordinary punches of the same day, and collections in resto replace
 * whole collections. The default applies only to undefined: passing {} means a month of plain
 * 8-hour days with no overtime.
 */
function calcular(
  escalas: object[],
  batidas: Record<Dia, string> = DUAS_HORAS_NO_DIA_10_E_UMA_NO_DIA_24,
  ficha: Partial<Funcionario> = {},
  resto: Record<string, object[]> = {},
) {
  const colecoes: Record<string, object[]> = {
    empresas: ['e1', 'e2'].map(id => ({ id, nome: id })),
    config: [{ id: 'dp', ...ligadas() }],
    funcionarios: [{ ...RITA, ...ficha }],
    postos: ['SP', 'SP2', 'MG', 'RS'].map(id => ({ id, nome: id, uf: id.slice(0, 2), municipio: '' })),
    sindicatos,
    instrumentos: instrumentos(),
    escalas,
    pontos: Object.entries({ ...NORMAIS, ...batidas }).flatMap(([dia, texto]) =>
      batidasDoTexto(texto, dia).map(batida => ({ ...batida, id: dia + batida.id, funcionarioId: 'rita' })),
    ),
    ...resto,
  }
  const acervo = <T>(colecao: string) => (colecoes[colecao] ?? []) as T[]
  const contexto = contextoDoAcervo(acervo, { competencia: '2026-06', empresaId: null, hoje: '2026-07-10' })
  const mes = calcularMesDeUmaVez(contexto)
  // Asserted here so that a calculation failure shows up as itself, and not as a puzzling
  // difference in some amount later on.
  expect(mes.falhas).toEqual([])
  return { contexto, mes }
}
const mesDe = (...pedido: Parameters<typeof calcular>) => calcular(...pedido).mes.pessoas[0]!

/**
 * The old post ends on the same date the new one begins. The cases with hours on the boundary day
 * show that this day no longer belongs to the old post.
 */
const de = (antes: string, depois: string, dia = '2026-06-20') => [no(antes, undefined, dia), no(depois, dia)]
/**
 * The schedule is stored as days off, so the list is inverted: soNosDias(1, 2, 3) gives diasFolga
 * [0, 4, 5, 6].
 */
const soNosDias = (...dias: number[]): Partial<Lotacao> => ({
  tipoJornada: 'Escala Especial',
  diasFolga: [0, 1, 2, 3, 4, 5, 6].filter(dia => !dias.includes(dia)),
})
const DOZE_POR_36: Partial<Lotacao> = { tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00' }
const UMA_LANCADA = {
  ...{ id: 'l', funcionarioId: 'rita', competencia: '2026-06', situacao: 'ativo' },
  ...{ natureza: 'horaExtraMes', quantidadeMinutos: 60 },
}
const PASSOU_NO_DIA_20: Partial<Funcionario> = {
  empresaId: 'e2',
  empresasAnteriores: [{ transferenciaId: 't', empresaId: 'e1', ate: '2026-05', ultimoDia: '2026-06-19' }],
}

// The amounts are hours times R$ 10,00 plus the percentage. From São Paulo to Minas, 2 × 16,00 + 1
// × 18,00 = 50,00; the other way round, 2 × 18,00 + 16,00 = 52,00. Three unions give 16,00 + 17,00
// + 18,00 = 51,00. Hours worked between two posts take the percentage of the earlier one, and the
// hour entered by hand, which has no day, adds 18,00. A percentage is listed only when some hour
// used it, as a plain number when there is just one.
test.each<[string, Parameters<typeof mesDe>, horaExtra: number, comum: number | number[]]>([
  ['de São Paulo a Minas', [de('SP', 'MG')], 50_00, [60, 80]],
  ['de Minas a São Paulo', [de('MG', 'SP')], 52_00, [60, 80]],
  ['de São Paulo a Minas, só com horas lá', [de('SP', 'MG'), { '2026-06-10': UMA }], 16_00, 60],
  [
    'por três sindicatos',
    [
      [no('SP', undefined, '2026-06-09'), no('RS', '2026-06-09', '2026-06-20'), no('MG', '2026-06-20')],
      { '2026-06-03': UMA, '2026-06-10': UMA, '2026-06-24': UMA },
    ],
    51_00,
    [60, 70, 80],
  ],
  [
    'com as duas horas num dia entre os dois postos',
    [[no('SP', undefined, '2026-06-10'), no('MG', '2026-06-15')]],
    50_00,
    [60, 80],
  ],
  [
    'por São Paulo, com as duas horas na reserva técnica entre dois postos de lá',
    [
      [
        no('SP', undefined, '2026-06-09'),
        no('', '2026-06-09', '2026-06-20', { id: 'reserva' }),
        no('SP2', '2026-06-20'),
      ],
    ],
    48_00,
    60,
  ],
  [
    'com uma hora lançada à mão, que é do último posto',
    [de('SP', 'MG'), undefined, {}, { lancamentos_previa: [UMA_LANCADA] }],
    68_00,
    [60, 80],
  ],
  [
    'e da empresa que segue o sindicato de um à que segue o do outro',
    [de('SP', 'MG'), undefined, PASSOU_NO_DIA_20, { instrumentos: instrumentos({ MG: 'e2' }) }],
    50_00,
    [60, 80],
  ],
  [
    'de 5x2 a 12x36, que lá tem outro divisor',
    [
      [no('SP', undefined, '2026-06-11'), no('MG', '2026-06-11', undefined, DOZE_POR_36)],
      { '2026-06-10': ate('19:00') },
      {},
      { instrumentos: instrumentos({}, { divisor12x36: 180 }) },
    ],
    32_00,
    60,
  ],
  [
    'três dias por semana num posto e dois no outro',
    [
      [no('SP', undefined, undefined, soNosDias(1, 2, 3)), no('MG', undefined, undefined, soNosDias(4, 5))],
      { '2026-06-10': ate('19:00'), '2026-06-25': UMA },
    ],
    50_00,
    [60, 80],
  ],
])('a hora extra é a do sindicato de cada dia: %s', (_, mes, horaExtra, comum) =>
  expect(mesDe(...mes).r).toMatchObject({ horaExtra, horaExtraPercentuais: { comum } }),
)

test('quem muda de posto e fica no mesmo sindicato recebe o mesmo, e lê o mesmo', () => {
  // Arredondadas à parte, as horas de cada posto dariam outro centavo.
  const semDivisaoExata = [undefined, { salarioCentavos: 2200_23 }] as const
  // Three hours at 60% on 2200,23 / 220 come to just over 48,005, which rounds to 48,01; 32,00 and
  // 16,00 rounded apart would add up to 48,00.
  const [mudou, ficou] = [de('SP', 'SP2'), [no('SP')]].map(escalas => mesDe(escalas, ...semDivisaoExata))
  expect(mudou!.r).toEqual(ficou!.r)
  expect([mudou!.extra, mudou!.noturno]).toEqual([ficou!.extra, ficou!.noturno])
})

test('a noite também é a do sindicato de cada dia, e o demonstrativo diz os dois percentuais', () => {
  // Eight hours of work, so no overtime; only the hour from 22:00 to 23:00 is night work.
  const aNoite = 'E14:00 A18:00 R19:00 S23:00'
  const batidas = { '2026-06-10': aNoite, '2026-06-24': aNoite, '2026-06-11': UMA, '2026-06-25': UMA }
  // The 28th is a Sunday, so its one hour beyond the journey is paid at 100% and stays out of the
  // 60% and 80% split.
  const { r, noturno, extra } = mesDe(de('SP', 'MG'), { ...batidas, '2026-06-28': UMA })
  // Uma hora de relógio, que são 1,14 de R$ 10,00: 20% dela antes, e 40% depois.
  expect(r.adicionalNoturno).toBe(2_29 + 4_57)
  expect(noturno.explicacao).toMatch(/^1h00 .*, 20% de acréscimo\. 1h00 .*, 40% de acréscimo\.$/)
  expect(extra.explicacao).toBe(
    '3h00 de hora extra sobre a jornada de 8h00 por dia (1h00 em domingo ou feriado, a 100%) — adicional de 60% em 1h00 e 80% em 1h00.',
  )
  // With overtime separated, both weekday percentages share one line and Sundays and holidays get
  // their own.
  const { proventos } = linhasDoDemonstrativo(r, { separarHoraExtra: true })
  expect(proventos.map(({ descricao }) => descricao)).toEqual(
    expect.arrayContaining(['Horas extras (60% e 80%)', 'Horas extras em domingo e feriado (100%)']),
  )
})

test.each<[string, Parameters<typeof calcular>[1], casos: string[]]>([
  ['com horas extras', undefined, ['Rita']],
  ['sem nenhuma', {}, []],
])('a convenção do posto de antes acabou, e %s o fechamento di-lo de quem mudou', async (_, batidas, casos) => {
  const vigentes = instrumentos()
  const deSaoPaulo = { ...vigentes[0]!, versoes: versoes({}, { vigenteAte: '2026-04-30' }) }
  // Only the São Paulo agreement has run out; Minas keeps its own, so the 24th still pays 80%: 2 ×
  // 15,00 + 18,00 = 48,00.
  const { contexto, mes } = calcular(de('SP', 'MG'), batidas, {}, { instrumentos: [deSaoPaulo, ...vigentes.slice(1)] })
  // As duas horas de lá, pelos 50% de Parâmetros DP.
  expect(mes.pessoas[0]!.r.horaExtra).toBe(casos.length && 48_00)
  const { achados } = await checkupDoMes(contexto, mes)
  // An absent finding counts as no cases. The expired agreement concerns Rita only if she has
  // overtime that needed it.
  expect(achados.find(({ chave }) => chave === 'convencao-vencida')?.casos ?? []).toEqual(casos)
})
