/*
 * Decides whose faces a phone may attend and records a clocking made on it. A request first has to
 * fit the order of the shift; then the time, the position, the post and its fence are settled, and
 * only after that is the clocking numbered and written. Refusals and failures come back as an
 * outcome with a message, in the same shape as a success, so the screen has one path to follow.
 */
import { vibrar } from '@nuvem/cliente/aparelho'
import { agoraEmMs, paraISO } from '@/data/calendario/fuso'
import { posicaoAtual } from '@/data/mapa/posicao'
import { primeiroNome } from '@/data/texto/basico'
import { turnoCobreOInstante } from '@/escalas/agenda/escalaDoDia'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { idDoCelular } from '@/escalas/batidas/tiposDeBatida'
import { lotacaoAtiva, lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { agoraDoRelogio } from '@/shell/aparelho/horaDoRelogio'
import { ondeBateu, turnoRecusado } from '../../batidas/ondeBateu'
import type { BiometriaFacial, Ponto, TipoDeBatida } from '../../tipos'
import { type PessoaIdentificada, quemBateu } from '../atendimento'
import { gravarBatida } from '../gravarBatida'
import { escalaNoAparelho, lotacoesAtivasDe, noUltimoDia } from '../postosDoRelogio'
import { numerarBatida } from '../repp'
import { camposDoSelo, seloDoGps } from '../seloDoGps'
import { jaRegistrada, type TurnoDeQuemBate, turnoDeQuemBate } from '../turnoDeQuemBate'
import { NOME_DO_CELULAR } from './nomeDoCelular'

export interface Celular {
  uid: string | undefined
  escalas: readonly Lotacao[]
  postos: readonly Posto[]
  /** Pelo menos as coberturas e os remanejos, da véspera ao dia seguinte. */
  turnos: readonly Turno[]
  /** As últimas feitas nele. */
  batidasDoAparelho: readonly Ponto[]
}

interface Pedido {
  celular: Celular
  pessoa: PessoaIdentificada
  turno: TurnoDeQuemBate
}

export interface DesfechoNoCelular {
  registrada: boolean
  aviso: string
  tom: 'success' | 'error'
}

const ESPERA_DA_POSICAO_MS = 6_000
/**
 * Handed to gravarBatida as its wait for the server; a clocking that stays pending still counts as
 * registered.
 */
const ESPERA_DO_SERVIDOR_MS = 2_500

const recusa = (aviso: string): DesfechoNoCelular => ({ registrada: false, aviso, tom: 'error' })
const FALHOU = recusa('Não foi possível registrar. Verifique as permissões.')

/**
 * De quem o supervisor não vê o posto, o celular não sabe a cerca nem o turno aberto. Quem bateu nele há pouco pode ter
 * mudado de posto com o turno por acabar, e o próprio supervisor bate sempre por si. `semHora`: o celular não sabe quem hoje está nos
 * que ele vê, e todos têm de ouvir que é preciso acertá-lo.
 */
export function rostosDosPostosVistos(
  rostos: readonly BiometriaFacial[],
  { escalas, postos, turnos, batidasDoAparelho }: Omit<Celular, 'uid'>,
  proprio?: string | null,
  semHora = false,
): readonly BiometriaFacial[] {
  if (semHora) return rostos
  const vistos = new Set(postos.map(({ id }) => id))
  const agora = agoraEmMs()
  // Looks at where the person's open entry was made, so someone who started at a visible post can
  // still close that shift after being moved elsewhere.
  const emTurno = ([id, dela]: [string, readonly Ponto[]]) =>
    vistos.has(turnoDeQuemBate(dela, lotacoesAtivasDe(escalas, id), agora).entrada?.postoId ?? '')
  // Three conditions together: the shift is at a visible post, was not refused and covers this
  // very moment. One for later today does not count yet.
  const escalados = turnos.filter(t => vistos.has(t.postoId) && !turnoRecusado(t) && turnoCobreOInstante(t, agora))
  const lotados = escalas.filter(l => (lotacaoEmVigor(l) || noUltimoDia(l)) && vistos.has(l.postoId))
  // A set, because the same person may qualify in several ways; the final filter keeps the faces
  // in their original order.
  const atendidos = new Set([
    proprio,
    ...[...lotados, ...escalados].map(({ funcionarioId }) => funcionarioId),
    ...[...porPessoa(batidasDoAparelho)].filter(emTurno).map(([id]) => id),
  ])
  return rostos.filter(({ funcionarioId }) => atendidos.has(funcionarioId))
}

async function registrar(tipo: TipoDeBatida, { celular, pessoa, turno }: Pedido): Promise<DesfechoNoCelular> {
  const nome = primeiroNome(pessoa.nome)
  const agora = agoraDoRelogio()
  // An unreadable clock gives no date. Stopping here avoids both the wait for a position and a
  // record without a usable time.
  const data = paraISO(agora)
  if (!data)
    return recusa(
      'O relógio deste aparelho não está legível — a batida NÃO foi registrada. Ajuste a data e a hora do celular e tente de novo.',
    )
  const posicao = await posicaoAtual(ESPERA_DA_POSICAO_MS)
  const { postos } = celular
  const escala = escalaNoAparelho(celular, pessoa.id)
  // An imprecise position counts as being there too, so weak reception alone does not move the
  // clocking to another post.
  const estaEm = (postoId: string) => {
    const { selo } = seloDoGps(posicao, postos.find(({ id }) => id === postoId)?.geo)
    return selo === 'GPS Validado' || selo === 'GPS Impreciso'
  }
  // Do posto que este celular não vê, é o servidor que o diz.
  const postoId = ondeBateu(
    { tipo, ms: agora, entrada: turno.entrada },
    { ...escala, postos: postos.map(({ id }) => id), estaEm },
  )
  const cerca = postos.find(({ id }) => id === postoId)?.geo
  // The assignment at the chosen post comes first; someone covering elsewhere has none there, so
  // their active one decides whether pontoLivre applies.
  const lotacao = escala.lotacoes.find(daqui => daqui.postoId === postoId) ?? lotacaoAtiva(escala.lotacoes, pessoa.id)
  const selo = seloDoGps(posicao, cerca, lotacao?.pontoLivre === true)
  // Must come before the numbering: a refusal by the fence then leaves no gap in the phone's
  // sequence.
  if (selo.bloquear) return recusa(`${nome} está a ${selo.distanciaM}m do posto — aproxime-se para bater.`)
  const aparelho = { dispositivoId: idDoCelular(celular.uid), dispositivoNome: NOME_DO_CELULAR }
  const batida = await numerarBatida(
    { ...quemBateu(pessoa), data, tipo, postoId, ...aparelho, ...camposDoSelo(posicao, selo) },
    celular.batidasDoAparelho,
  )
  const destino = await gravarBatida(batida, ESPERA_DO_SERVIDOR_MS)
  if (destino === 'recusada') return FALHOU
  vibrar([150, 80, 250])
  const feita = `${turno.nomeDe(tipo)} de ${nome} registrada`
  // Away from the post but not blocked: the clocking does count, so registrada is true, while the
  // error tone makes the warning stand out.
  if (selo.foraDoLocal)
    return {
      registrada: true,
      aviso: `${feita} FORA do local (${selo.distanciaM}m) — marcada na auditoria.`,
      tom: 'error',
    }
  const noLocal = selo.selo === 'GPS Validado' ? ' 📍' : ''
  const semRede = destino === 'pendente' ? ' (offline — sincroniza depois)' : ''
  return { registrada: true, aviso: `${feita} ✔${noLocal}${semRede}`, tom: 'success' }
}

export async function baterPeloCelular(tipo: TipoDeBatida, pedido: Pedido): Promise<DesfechoNoCelular> {
  const { turno } = pedido
  // Checked again although the screen shows which steps are open, because the shift is
  // recalculated at the press. A step already made gets its own message; otherwise the next one is
  // named.
  if (!turno.habilitados.has(tipo))
    return recusa(
      jaRegistrada(turno, tipo) ?? `Fora de ordem — o próximo passo é ${turno.proximo ?? 'nenhum: turno completo'}.`,
    )
  // The screen awaits this without a catch of its own. A rejection passed on would leave it on
  // "Registrando…", as it goes back to the buttons only after receiving an outcome.
  return registrar(tipo, pedido).catch(erro => {
    console.error('[Ponto] Falha ao registrar:', erro)
    return FALHOU
  })
}
