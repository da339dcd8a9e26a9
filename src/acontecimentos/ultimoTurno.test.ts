/*
 * Crosses three shifts with five ways of leaving, giving fifteen people, each with a post, a
 * posting and a face record under one shared id. The first test punches their shifts, takes them
 * out and checks who the post's clock still accepts, hour by hour; the second reads payroll,
 * postings, client measurement and deadlines from the state the first left behind, so the two must
 * run in this order. The third adds a person of its own, who changes post without leaving the
 * company.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { agirEmMassa, concluirDesligamento } from '@/cadastro/lista/acoesEmMassa'
import { desligarFicha } from '@/cadastro/saida/fichaDeColaborador'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lotadosNoDia } from '@/escalas/jornada/lotacoesVividas'
import { encerrarLotacao, gravarLotacao } from '@/escalas/lotar/gravarLotacao'
import type { Jornada, Lotacao, Posto } from '@/escalas/tipos'
import { motivoDeNaoBater } from '@/ponto/bater/postosDoRelogio'
import type { BiometriaFacial } from '@/ponto/tipos'
import { abrirCasa } from './paraTestes'

/*
 * A saída registra-se na tarde do último dia. Por onde quer que se registre, quem ainda tem o turno por fazer ou por acabar trabalha-o
 * inteiro no seu posto, e todas as salas contam o mesmo.
 */

const [VESPERA, ULTIMO, DEPOIS] = ['2026-11-12', '2026-11-13', '2026-11-14']
const FINADOS = '2026-11-02'

/**
 * This and the helpers below use `casa`, which is only declared further down. That holds because
 * they are merely stored in PORTAS and first called inside the tests, after the house is open.
 */
const confirmarOAcerto = async (funcionarioId: string) =>
  pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>({
    acao: 'confirmarDesligamento',
    funcionarioId,
    origem: await congelarAcerto(casa.banco, funcionarioId, { vale: '0', desligamento: ULTIMO }),
  })
const lerFicha = async (id: string) => (await casa.banco.ler<Funcionario>(`${casa.raiz}/funcionarios/${id}`))!
const desligarEmMassa = async (id: string) => {
  const ficha = await lerFicha(id)
  const naoSeOuve = { aoAndar: () => {}, parar: () => false }
  await agirEmMassa({ acao: 'desligar', ids: [id], fichaDe: () => ficha, hoje: hoje(), ...naoSeOuve })
}
const concluirAMarcada = async (id: string) => {
  // The date is written first and the record read again, so that concluirDesligamento receives one
  // that already carries it.
  await casa.gravar(`funcionarios/${id}`, { desligamentoEm: ULTIMO })
  await concluirDesligamento(await lerFicha(id))
}

/** O que a janela do acerto anuncia, antes de se confirmar. */
const ficaAteAcabar = async (funcionarioId: string) =>
  (
    await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/turnoPorAcabar.acao')>({
      acao: 'turnoPorAcabar',
      funcionarioId,
      ultimoDia: ULTIMO,
    })
  ).porAcabar

/** Cada porta por onde se sai da empresa. */
const PORTAS: readonly [porta: string, quando: Dia, sair: (funcionarioId: string) => Promise<unknown>][] = [
  ['acerto-na-vespera', VESPERA, confirmarOAcerto],
  ['acerto-no-dia', ULTIMO, confirmarOAcerto],
  ['pela-ficha', ULTIMO, id => desligarFicha(id, ULTIMO)],
  ['em-massa', ULTIMO, desligarEmMassa],
  ['saida-marcada', ULTIMO, concluirAMarcada],
]

interface Turno {
  jornada: Jornada
  /**
   * Has to agree with `jornada`: the tests take from it the days to punch and the number of shifts
   * the client should be charged for.
   */
  trabalha: (dia: Dia) => boolean
  /** As batidas do turno de antes de se registrar a saída, e de depois. */
  batidas: [antes: string, depois: string]
}
/**
 * Sunday is 0 and Saturday 6, so both leave remainder 0 and Monday to Friday leave 1 to 5. The
 * holiday on Monday the 2nd is taken out by hand.
 */
const deSegundaASexta = (dia: Dia) => diaDaSemana(dia) % 6 > 0 && dia !== FINADOS
const TURNOS: Record<string, Turno> = {
  noite: {
    jornada: { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00', intervaloMin: 0, diaBase: '2026-11-01' },
    // Odd days of the month, in step with diaBase on the 1st: the 11th is worked, the 12th is off
    // and the 13th, the last day, is worked. It holds within November only, since a month of 31
    // days would shift the parity.
    trabalha: dia => Number(dia.slice(8)) % 2 === 1,
    batidas: ['', 'E19:00 +S07:00'],
  },
  dia: {
    jornada: { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 },
    trabalha: deSegundaASexta,
    batidas: ['E08:00 A12:00 R13:00', 'S17:00'],
  },
  manha: {
    jornada: { tipoJornada: '5x2', horaEntrada: '05:00', horaSaida: '13:00', intervaloMin: 0 },
    trabalha: deSegundaASexta,
    batidas: ['E05:00 S13:00', ''],
  },
}
const PESSOAS = Object.keys(TURNOS).flatMap(turno =>
  PORTAS.map(([porta, quando, sair]) => ({ id: `${turno}-${porta}`, quando, sair, ...TURNOS[turno]! })),
)

const casa = await abrirCasa('2026-10-30')
const { em, gravar, ler, baterPonto } = casa
await gravar('empresas/e', { nome: 'Atalaia' })
await gravar('contratos/k', { numero: '1', clienteId: 'c', empresaId: 'e', vigenciaInicio: '2026-01-01' })
for (const { id, jornada } of PESSOAS) {
  const ficha = {
    nome: id,
    empresaId: 'e',
    status: 'Ativo',
    salarioCentavos: 3000_00,
    vinculo: 'CLT - Prazo Indeterminado',
  }
  await gravar(`funcionarios/${id}`, { ...ficha, admissao: '2026-11-01', pontoDesde: '2026-11-01' })
  await gravar(`postos/${id}`, { nome: id, clienteId: 'c', contratoId: 'k', status: 'Ativo' })
  await gravar(`escalas/${id}`, { funcionarioId: id, postoId: id, status: 'Ativo', criadoEm: new Date(), ...jornada })
  await gravar(`biometria/${id}`, { funcionarioId: id, ativo: true })
}

/** Quem o relógio do posto reconhece e deixa bater. */
async function quemPodeBater(ids = PESSOAS.map(({ id }) => id)) {
  const [postos, escalas, rostos] = [
    await ler<Posto>('postos'),
    await ler<Lotacao>('escalas'),
    await ler<BiometriaFacial>('biometria'),
  ]
  return ids.flatMap(id => {
    // Person and post share an id, so each one is tried at their own post's clock and at no other.
    const relogio = { aparelho: { postoId: id }, dispositivoId: id, postos, escalas }
    const entra = rostos.some(({ funcionarioId, ativo }) => funcionarioId === id && ativo)
    return entra && !motivoDeNaoBater({ funcionarioId: id, ...relogio }) ? id : []
  })
}

test('por qualquer porta, o último turno faz-se no posto, e na manhã seguinte já ninguém bate', async () => {
  for (const { id, trabalha, batidas } of PESSOAS) {
    const antes = diasDoMes('2026-11').filter(dia => dia < ULTIMO && trabalha(dia))
    // Earlier days get the whole shift, both halves joined; the last day gets only what was
    // punched before the exit. For the night shift that half is empty.
    await baterPonto(id, antes, batidas.join(' '))
    await baterPonto(id, [ULTIMO], batidas[0])
  }
  const anunciadas: string[] = []
  // The eve comes first so that the clock only moves forward. By 14:00 the morning shift of that
  // day is over, the day shift is halfway and the night shift has not begun.
  for (const dia of [VESPERA, ULTIMO]) {
    em(dia, '14:00')
    for (const { id, sair } of PESSOAS.filter(uma => uma.quando === dia)) {
      // Asked before `sair`, because the announcement has to be right while the exit is still
      // unconfirmed.
      if (await ficaAteAcabar(id)) anunciadas.push(id)
      await sair(id)
    }
  }
  await casa.servidor.gatilhos.esperar()
  // Quem já acabou o último turno sai logo.
  const ficam = PESSOAS.filter(({ quando, batidas }) => quando < ULTIMO || batidas[1]).map(({ id }) => id)
  // Eleven stay: five on nights, five on days, and the morning worker who settled on the eve and
  // still had the 13th to work. The other four morning workers lose access at once. Both the clock
  // and the announcement must name the same people.
  expect([await quemPodeBater(), anunciadas.sort()]).toEqual([ficam, ficam.toSorted()])
  for (const { id, batidas } of PESSOAS) await baterPonto(id, [ULTIMO], batidas[1])

  // The night shift ends at this very minute, so access must still be there for the last punch.
  em(DEPOIS, '07:00')
  expect(await quemPodeBater()).toEqual(ficam)
  em(DEPOIS, '08:30')
  // Time passing is not what the test relies on: the routine has to run, and its triggers to
  // settle, before access is expected to be gone.
  await casa.rotina('concluirSaidas')
  await casa.servidor.gatilhos.esperar()
  expect(await quemPodeBater()).toEqual([])
})

test('a folha não desconta o último dia, a agenda e o cliente contam-no, e o acerto por pagar vence', async () => {
  // Eleven days after the last day, late enough for the unpaid settlement to count as overdue.
  em('2026-11-24')
  const { saidas } = await casa.folha('2026-11')
  const escalas = await ler<Lotacao>('escalas')
  const medir =
    noServidor<typeof import('@/faturamento/medir/servidor/apurarTurnosDaMedicao.funcao')>('apurarTurnosDaMedicao')
  const { comparacao } = await medir({ contratoId: 'k', competencia: '2026-11', postoIds: PESSOAS.map(({ id }) => id) })
  const { prazos } = await noServidor<typeof import('@/cadastro/servidor/prazosDoDp.funcao')>('prazosDoDp')({
    orgId: AMBIENTE_DE_TESTE,
  })
  for (const { id, trabalha } of PESSOAS) {
    // The last day is included: seven shifts for nights (1, 3, 5, 7, 9, 11, 13) and nine for the
    // two weekday shifts (3 to 6 and 9 to 13). Planned and covered must both reach that number.
    const turnos = diasDoMes('2026-11').filter(dia => dia <= ULTIMO && trabalha(dia)).length
    const { status, desligamentoEm } = await lerFicha(id)
    const medido = comparacao.find(({ postoId }) => postoId === id)
    // The id goes into the compared object so that a failure names the person. Someone absent from
    // `saidas` gives undefined, not 0, and a deadline listed twice would make the array too long,
    // so both cases fail.
    expect({
      id,
      ficha: [status, desligamentoEm],
      faltas: saidas.find(({ func }) => func.id === id)?.faltas,
      noPosto: [ULTIMO, DEPOIS].map(dia => lotadosNoDia(escalas, id, dia).length),
      medidos: [medido?.turnosPrevistos, medido?.turnosCobertos],
      prazo: prazos.flatMap(prazo => (prazo.tipo === 'rescisao-477' && prazo.sobre === id ? prazo.situacao : [])),
    }).toEqual({
      id,
      ficha: ['Desligado', ULTIMO],
      faltas: 0,
      noPosto: [1, 0],
      medidos: [turnos, turnos],
      prazo: ['vencido'],
    })
  }
})

test('tirado só do posto na tarde do último dia, o vigilante da noite ainda é dele; no dia seguinte já é do outro', async () => {
  em('2026-11-25', '14:00')
  const [id, status] = ['muda-de-posto', 'Ativo'] as const
  const lotacao = { funcionarioId: id, postoId: id, status, ...TURNOS.noite!.jornada }
  await gravar(`escalas/${id}`, lotacao)
  await gravar(`biometria/${id}`, { funcionarioId: id, ativo: true })
  // Closed with today's date while tonight's shift is still ahead: the 25th is odd, so a working
  // day. The posting at the other post is only created afterwards, from the postings as they stand
  // after this closing.
  await encerrarLotacao({ id, ...lotacao }, [], true, hoje())
  await gravarLotacao(null, { ...lotacao, postoId: 'outro' }, { escalas: await ler<Lotacao>('escalas') })
  const escalas = await ler<Lotacao>('escalas')
  const ondeEsta = (dia: Dia) => [id, 'outro'].filter(posto => lotadosNoDia(escalas, posto, dia).length)
  expect(['2026-11-25', '2026-11-26'].map(ondeEsta)).toEqual([[id], ['outro']])
  // Only the old post is asked, as quemPodeBater takes the post from the person's id.
  expect(await quemPodeBater([id])).toEqual([id])
  em('2026-11-26', '19:00')
  expect(await quemPodeBater([id])).toEqual([])
})
