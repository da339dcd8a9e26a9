import { expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { baseDosAdicionais } from '@/convencoes/regua/adicionais'
import { fonteDaBase } from '@/data/base/fonte'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Lotacao } from '@/escalas/tipos'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import type { Batida } from '@/ponto/tipos'
import { contadorPorPessoa } from './contaPorPessoa'
import { contarFaltas, contarPendencias, contarVariaveis } from './contasDoMes'

const HOJE = '2026-03-06'

interface Cena {
  batidas: Record<string, string>
  lotacao?: Partial<Lotacao>
  ficha?: Partial<Funcionario>
  /** O que a convenção da pessoa paga a mais por hora extra. */
  extraDaConvencao?: number
  recorrentes?: Partial<LancamentoDaPrevia>[]
}

/** Uma semana de março de 2026, que começa num domingo. */
function cena({ batidas, lotacao, ficha, extraDaConvencao, recorrentes = [] }: Cena) {
  const { noturno, extra } = baseDosAdicionais({})
  const daConvencao = { noturno, extra: { ...extra, percentualComum: extraDaConvencao ?? 0 }, porque: [], avisos: [] }
  const pessoa: Funcionario = { id: 'ana', nome: 'Ana', admissao: '2025-01-01', salarioCentavos: 2200_00, ...ficha }
  const pontos: Batida[] = Object.entries(batidas).flatMap(([dia, texto]) =>
    batidasDoTexto(texto, dia).map(batida => ({ ...batida, id: `${dia} ${batida.id}` })),
  )
  const escala = {
    id: 'e',
    funcionarioId: 'ana',
    postoId: 'p',
    status: 'Ativo',
    tipoJornada: '5x2',
    ...lotacao,
  } as Lotacao
  const dados = {
    mes: '2026-03',
    hoje: HOJE,
    agora: Date.parse(`${HOJE}T20:00:00-03:00`),
    escalas: new Map([['ana', [escala]]]),
    postos: new Map(),
    contratosDoCliente: new Map(),
    calendarios: calendariosDosPostos([], null),
    config: PARAMETROS_DO_DP_PADRAO,
    riscos: new Map(),
    diarias: new Map(),
    recorrentes: new Map([['ana', recorrentes as LancamentoDaPrevia[]]]),
    baseLegal: fonteDaBase(),
    adicionaisDe: extraDaConvencao ? () => daConvencao : null,
    ponto: { pontos: new Map([['ana', pontos]]), ocorrencias: new Map(), ajustes: new Map(), ferias: new Map() },
  }
  return {
    pendencias: contarPendencias(dados)(pessoa),
    faltas: contarFaltas(dados)(pessoa),
    variaveis: contarVariaveis(dados)(pessoa),
  }
}

const HORARIO = { horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
const NORMAL = 'E08:00 A12:00 R13:00 S17:00'

test('o mês conta do dia 1º: o que ficou de fevereiro não entra', () => {
  const { pendencias, faltas, variaveis } = cena({
    lotacao: HORARIO,
    batidas: {
      '2026-02-27': 'E08:00 S23:00',
      '2026-03-02': NORMAL,
      '2026-03-03': 'E08:00 A12:00 R13:00 S19:00',
      '2026-03-04': 'E08:00',
      '2026-03-06': NORMAL,
    },
  })
  expect(pendencias.map(({ tipo, data }) => [tipo, data])).toEqual([['dia-aberto', '2026-03-04']])
  expect(faltas).toMatchObject({ apurada: true, faltas: [{ data: '2026-03-05', urgencia: 'recente' }] })
  expect(variaveis).toMatchObject({ extraMin: 120, noturnoMin: 0, temSalario: true, temHorario: true })
  // Duas horas de R$ 10,00 com metade a mais, e o repouso sobre elas.
  expect(variaveis!.centavos.extra).toBeGreaterThan(30_00)
})

test.each<[string, Omit<Cena, 'batidas'>, object | null]>([
  [
    'sem salário, as horas contam e o dinheiro não',
    { ficha: { salarioCentavos: 0 } },
    { extraMin: 120, temSalario: false },
  ],
  [
    'sem jornada, mede-se contra oito horas',
    { lotacao: { tipoJornada: '', horaEntrada: '', horaSaida: '' } },
    { extraMin: 120, temHorario: false },
  ],
  ['quem já saiu não entra', { ficha: { status: 'Desligado', desligamentoEm: '2026-03-04' } }, null],
  ['nem quem trabalha por diária', { ficha: { vinculo: 'Freelancer' } }, null],
])('%s', (_, quem, esperado) => {
  const { variaveis } = cena({ lotacao: HORARIO, ...quem, batidas: { '2026-03-03': 'E08:00 A12:00 R13:00 S19:00' } })
  if (esperado) expect(variaveis).toMatchObject(esperado)
  else expect(variaveis).toBeNull()
})

test('o dinheiro é o da folha: o aumento vale pelos dias em que valeu, a convenção manda na hora extra, a gratificação de todo mês é salário, e a de meio período é a dela', () => {
  const batidas = { '2026-03-03': 'E08:00 A12:00 R13:00 S19:00' }
  const extraDe = (resto: Omit<Cena, 'batidas'>) =>
    cena({ lotacao: HORARIO, batidas, ...resto }).variaveis!.centavos.extra
  const aumento = {
    aPartirDe: '2026-03-16',
    muda: { salarioCentavos: 4400_00 },
    antes: { salarioCentavos: 2200_00 },
    motivo: 'aumento',
    em: '2026-03-16',
  } as never
  const meioAMeio = extraDe({ ficha: { salarioCentavos: 3300_00 } })
  expect(extraDe({ ficha: { salarioCentavos: 4400_00, vigenciasContratuais: [aumento] } })).toBe(meioAMeio)
  expect(extraDe({ extraDaConvencao: 100 })).toBeGreaterThan(extraDe({}))
  const deFuncao = { natureza: 'gratificacao', competencia: '2026-01', situacao: 'ativo', recorrente: true } as const
  const comGratificacao = { recorrentes: [{ ...deFuncao, valorCentavos: 1100_00 }] }
  expect(extraDe(comGratificacao)).toBe(extraDe({ ficha: { salarioCentavos: 3300_00 } }))
  const vinteEDuasHoras = { esocial: { jornada: { qtdHrsSem: 22 } } }
  expect(extraDe({ ficha: vinteEDuasHoras })).toBe(extraDe({ ficha: { salarioCentavos: 4400_00 } }))
})

test('quem faltou no dia em que saiu continua entre as faltas sem justificativa', () => {
  const saida = '2026-03-04'
  const { faltas } = cena({
    ficha: { status: 'Desligado', desligamentoEm: saida },
    lotacao: { status: 'Inativo', alteracaoDaEscala: { porUid: '', porNome: '', em: '', encerradaEm: saida } },
    batidas: { '2026-03-02': NORMAL, '2026-03-03': NORMAL },
  })
  expect(faltas).toMatchObject({ apurada: true, faltas: [{ data: saida }] })
})

test('de quem não tem escala não se sabe se faltou', () =>
  expect(cena({ lotacao: { tipoJornada: '' }, batidas: {} }).faltas).toEqual({
    apurada: false,
    faltas: [],
    nome: 'Ana',
  }))

test('só se conta outra vez quem mudou, também depois de parar a meio', async () => {
  const contador = contadorPorPessoa<{ id: string }, string>()
  const pessoas = ['a', 'b', 'c'].map(id => ({ id }))
  let contadas: string[] = []
  const contar = async (registros: Record<string, string[]>, mudancas: object = {}, sinal?: AbortSignal) => {
    contadas = []
    const lista = new Map(Object.entries(registros))
    const umaPessoa = ({ id }: { id: string }) => {
      contadas.push(id)
      return `${id}${lista.get(id)?.join('') ?? ''}`
    }
    const pedido = { pessoas, registros: [lista], deTodas: ['março'], contar: umaPessoa, ...mudancas }
    const contas = await contador(pedido, { sinal })
    return [contas.join(' '), contadas.join('')]
  }
  expect(await contar({ a: ['1'], b: ['1'] })).toEqual(['a1 b1 c', 'abc'])
  expect(await contar({ b: ['1'], a: ['1', '2'] })).toEqual(['a12 b1 c', 'a'])
  expect(await contar({ a: ['1', '2'], c: ['1'] })).toEqual(['a12 b c1', 'cb'])
  await expect(contar({ a: ['9'], c: ['1'] }, {}, AbortSignal.abort())).rejects.toThrow()
  expect(await contar({ a: ['9'], c: ['1'] })).toEqual(['a9 b c1', 'a'])
  expect(await contar({ a: ['9'], c: ['1'] }, { pessoas: [pessoas[2], { id: 'd' }, pessoas[0]] })).toEqual([
    'c1 d a9',
    'd',
  ])
  expect((await contar({ a: ['9'], c: ['1'] }, { deTodas: ['abril'] }))[1]).toBe('abc')
})
