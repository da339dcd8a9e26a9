// @vitest-environment happy-dom
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { entrarComo } from '@nuvem/cliente/paraTestes'
import { SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test, vi } from 'vitest'
import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem } from '@/data/gravacao/itens'
import { idDoTurno, presencaDoTurno } from '@/escalas/agenda/turno'
import { idDoCelular } from '@/escalas/batidas/tiposDeBatida'
import type { Extra, Turno } from '@/escalas/tipos'
import { numerarBatida } from '@/ponto/bater/repp'
import type { Ponto, TipoDeBatida } from '@/ponto/tipos'
import { comecarRonda } from '@/rondas/fazer/comecarRonda'
import { comPassagem, mudarVolta } from '@/rondas/fazer/gravarVolta'
import { registrarFoto } from '@/rondas/fazer/registrosDaVolta'
import { statusDasVoltas } from '@/rondas/programar/rondaProgramacao'
import type { ExecucaoRonda, PassagemRonda, PontoDeRonda, Ronda } from '@/rondas/tipos'
import { montarAtor } from '@/sessao/permissoes/ator'
import { abrirCasa } from './paraTestes'

/*
 * Um telefone é roubado com um dia por entregar: as batidas, uma ronda e três fotos. A pessoa passa a usar outro, a ronda passa a outro
 * posto, e nove dias depois o primeiro aparece e manda tudo. O dia foi trabalhado: paga-se, e o cliente teve a ronda.
 */

const casa = await abrirCasa('2026-11-02', 'Colaborador')
/**
 * The page that comes with the house plays the stolen phone; the replacement is opened later,
 * inside the test, as a second session of the same account.
 */
const { gravar, ler, em, rotina, banco, raiz, servidor, pagina: roubado } = casa
const uid = servidor.uids.Colaborador
const DIA = '2026-11-10'
const CINCO_DIAS_DEPOIS = '2026-11-16'
const NOVE_DIAS_DEPOIS = '2026-11-19'
const PONTO: PontoDeRonda = { id: 'doca', nome: 'Doca' } as PontoDeRonda

await gravar('postos/p', { nome: 'Pátio', clienteId: 'c', regimeEscala: 'escala' })
await gravar('dispositivos/d', { postoId: 'p', ativo: true })
await gravar(`usuarios/${uid}`, { funcionarioId: 'ivo' })
// The daily rate is found by job: Ivo is a 'Vigia' paid as a freelancer, so each shift he turns up
// for should give one extra of 160_00.
await gravar('extras_tabela/Vigia', { funcao: 'Vigia', valorCentavos: 160_00 })
await gravar('funcionarios/ivo', { nome: 'Ivo', cargo: 'Vigia', status: 'Ativo', vinculo: 'Freelancer' })
await gravar('escalas/ivo', { funcionarioId: 'ivo', postoId: 'p', status: 'Ativo', tipoJornada: 'Freelancer' })
await gravar('rondas/r', {
  ...{ nome: 'Pátio', clienteId: 'c', postoId: 'p', visivelA: ['ivo', 'p'], checkpoints: [PONTO] },
  ...{ horarios: ['10:00'], diasSemana: [1, 2, 3, 4, 5] },
})
// Two published shifts, one for each phone: the 10th is punched on the stolen one and the 16th on
// its replacement.
for (const data of [DIA, CINCO_DIAS_DEPOIS])
  await gravar(`turnos/${idDoTurno('p', data, 'ivo')}`, {
    ...{ postoId: 'p', data, funcionarioId: 'ivo', funcao: 'Vigia', horario: '08:00–17:00' },
    ...{ estado: 'publicado', publicadoEm: '2026-11-02T12:00:00Z' },
  })

/**
 * The pending write is returned inside an object on purpose. An async function would otherwise
 * wait for a bare promise, and offline the caller must be able to go on without it.
 */
async function bater(tipo: TipoDeBatida, hora: string, dia = DIA) {
  em(dia, hora)
  const batida = { funcionarioId: 'ivo', funcionarioNome: 'Ivo', tipo, data: agoraEmISO(), metodo: 'facial' as const }
  return {
    gravada: addItem('pontos', await numerarBatida({ ...batida, postoId: 'p', dispositivoId: idDoCelular(uid) }, [])),
  }
}

test('o que o telefone traz nove dias depois entra inteiro, e paga-se', async () => {
  // Cut before the first punch, so that the punches, the round and the photos all stay on the
  // phone.
  roubado.semRede()
  await bater('Entrada', '07:58')
  em(DIA, '10:02')
  // A copy taken while the round still belongs to post 'p'. It is used again at the end, after the
  // stored round has moved elsewhere.
  const ronda = { ...(await banco.ler<Ronda>(`${raiz}/rondas/r`))!, id: 'r' }
  const { id } = await comecarRonda({
    ...{ ronda, uid, guarda: { funcionarioId: 'ivo', nome: 'Ivo' } as never },
    identificacao: { autenticacao: 'rubrica', rubricaDataUrl: 'data:,' },
  })
  const { clienteId, postoId, visivelA } = ronda
  const execucao = {
    id,
    rondaId: 'r',
    clienteId,
    postoId,
    visivelA,
    data: DIA,
    funcionarioNome: 'Ivo',
  } as ExecucaoRonda
  const ator = montarAtor({ conta: { uid } as never, orgId: 'alfa', perfil: { uid, nome: 'Ivo' } as never, grupos: [] })
  const naVolta = { execucao, ronda, ator, posicao: null }
  // Sem sinal, cada uma ainda esperaria uns segundos pelo servidor.
  void Promise.all([1, 2, 3].map(n => registrarFoto(naVolta, PONTO, `data:image/jpeg;base64,/9j/${n}`)))
  // Neither change is awaited, as there is no connection to confirm them. They are issued in the
  // order they happened: first the checkpoint, then the end of the round.
  void mudarVolta(id, comPassagem({ checkpointId: PONTO.id, em: agoraEmISO() } as PassagemRonda))
  void mudarVolta(id, { status: 'concluida', finalizadaEm: agoraEmISO() })
  await bater('Saída', '17:02')
  // Runs while the server still has none of the day's punches, the situation in which a person who
  // worked looks like a no-show.
  await rotina('alarmeDeFalta')

  em('2026-11-11')
  // Ends the sessions of the account, which is why the stolen phone has to sign in again before it
  // can deliver anything.
  await servidor.contas.revogar(uid)
  // Ivo and post 'p' lose sight of the round, so what the old phone sends later refers to a round
  // its owner can no longer see.
  await gravar('rondas/r', { visivelA: ['ana', 'q'], postoId: 'q', clienteId: 'outro' })
  const novo = await entrarComo(servidor, 'Colaborador')
  // Both phones live in the same test environment and share its localStorage. Clearing it makes
  // the second one behave as a new device instead of continuing the numbering of the first.
  localStorage.clear()
  // Two waits: the first for the punch to be numbered, the second for it to be saved, which is
  // possible here because this phone is online.
  await (await bater('Entrada', '07:55', CINCO_DIAS_DEPOIS)).gravada
  await rotina('extrasDeQuemAfinalVeio')
  await novo.fechar()
  const turnoDoDia = async () => (await ler<Turno>('turnos')).find(({ data }) => data === DIA)
  // Checked before the old phone returns, so that the later null is seen to come from the late
  // delivery.
  expect(presencaDoTurno(await turnoDoDia())).toBe('nao-apareceu')

  em(NOVE_DIAS_DEPOIS)
  // The order matters: the old page is reloaded and made the current client while still offline,
  // then gets its network back, and only then signs in with the account.
  await roubado.recarregar()
  usarNuvem(roubado.nuvem)
  roubado.voltarRede()
  await roubado.nuvem.autenticacao.entrar(servidor.emailDe('Colaborador'), SENHA_DE_TESTE)
  // One punch from the new phone plus the two that were held back. Sending goes on in the
  // background, so the count is retried until it reaches three.
  await vi.waitFor(async () => expect(await ler('pontos')).toHaveLength(3))
  await servidor.gatilhos.esperar()
  await rotina('extrasDeQuemAfinalVeio')

  expect(presencaDoTurno(await turnoDoDia())).toBeNull()
  const diarias = await ler<Extra>('extras')
  // One payment per shift, although the routine ran twice: the second run adds the 10th without
  // paying the 16th again.
  expect(diarias.map(({ data, valorCentavos }) => [data, valorCentavos]).sort()).toEqual([
    [DIA, 160_00],
    [CINCO_DIAS_DEPOIS, 160_00],
  ])
  const voltas = await ler<ExecucaoRonda>('rondas_execucoes')
  // Uses the early copy of the round, still scheduled at post 'p' for 10:00, and finds its one
  // scheduled round completed.
  expect(statusDasVoltas(ronda, voltas, DIA, Date.now()).map(({ status }) => status)).toEqual(['concluida'])
  // The late round keeps the client and post it was walked for, not 'outro' and 'q', where the
  // round has moved since.
  expect(voltas[0]).toMatchObject({ clienteId: 'c', postoId: 'p' })
  expect(await ler('rondas_fotos')).toHaveLength(3)
  // O telefone novo também começou a contar do 1: no arquivo fiscal de cada aparelho, nenhum número se repete.
  const batidas = await ler<Ponto>('pontos')
  // The stolen phone numbered its punches 1 and 2, and the new one began again at 1. The numbers
  // repeat across devices, so only the pair of device and number is unique, giving three distinct
  // pairs.
  expect(batidas.map(({ nsr }) => nsr).sort()).toEqual([1, 1, 2])
  expect(new Set(batidas.map(({ dispositivoId, nsr }) => `${dispositivoId} ${nsr}`)).size).toBe(3)
})
