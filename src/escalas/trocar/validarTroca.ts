/*
 * Judges a swap or a handover of days between two colleagues and sorts the findings into what
 * forbids it, what needs a release and what is just worth knowing. validarTroca first asks
 * motivoParaNaoTrocar whether the two lotações, with the holidays applied, allow these days; only
 * then does conferirLado check each person's leave, documents, shifts and weekly hours. The
 * findings travel as blocks with an id, and the id decides at the end whether a release can pass
 * them. Nothing is written here: the caller gets the adjusted days to store.
 */
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { ausenciasParaEscalar, diasAusentes } from '../conferir/ausencias'
import { conferirTurno } from '../conferir/conflitoDaNoite'
import { emRemanejo, horarioDaJornada, type NomeDoPosto } from '../conferir/periodosDeTrabalho'
import { reguaDaLei } from '../conferir/reguaDaLei'
import { semanaAntesEDepois } from '../conferir/semana'
import { podeLiberar } from '../conferir/travas'
import { type Bloqueio, juntarConferencias, montarVeredicto, type VeredictoDaLei } from '../conferir/veredicto'
import { COMO_LIBERAR, veredictoDaSemana } from '../conferir/veredictoDaSemana'
import { jornadaNaData } from '../jornada/jornadaPorData'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { DiaAjustado, Lotacao, LotacaoValendo } from '../tipos'
import { comOsFeriados } from '../valendo/lotacoesValendo'
import { type DadosDaPessoa, valendoNasSemanas } from './dadosDaPessoa'
import { ehPermuta, motivoCurto } from './rotulos'
import {
  ajustesDaTroca,
  DIAS_PARA_TROCAR,
  diasComATroca,
  type Lado,
  type PedidoDeTroca,
  podePassarODia,
  semDiaParaTrocar,
} from './troca'

export interface ValidacaoDaTroca {
  podeGravar: boolean
  impede: { texto: string }[]
  /** As travas que só passam com uma liberação. */
  avisos: { regra: string; texto: string }[]
  /** O que só é bom saber. */
  cuidados: string[]
  /**
   * The whole list of adjusted days of that lotação with the swap included, ready to take the
   * place of diasAjustados.
   */
  diasDeA: DiaAjustado[]
  diasDeB: DiaAjustado[]
}

export interface EntornoDaTroca extends Record<Lado, DadosDaPessoa> {
  hojeISO: Dia
  nomeDoPosto?: NomeDoPosto
  /** Aplica as liberações de emergência que já estão ligadas. */
  liberar?: (veredicto: VeredictoDaLei) => VeredictoDaLei
}

/** Com as lotações guardadas, ou já com os feriados. */
type TrocaAJulgar = Omit<PedidoDeTroca, Lado> & Record<Lado, LotacaoValendo>

const nomeDoLado = (pedido: TrocaAJulgar, lado: Lado): string =>
  pedido[lado].funcionarioNome || (lado === 'a' ? 'A pessoa' : 'O colega')

/** O que as duas lotações, como estão, têm contra estes dias. */
export function motivoParaNaoTrocar(pedido: TrocaAJulgar, hojeISO: Dia): string | null {
  const { a, b, aDia, bDia } = pedido
  if (a.funcionarioId === b.funcionarioId) return 'Escolha outra pessoa para a troca.'
  if (![a, b].every(lotacaoEmVigor)) return 'Uma das duas lotações foi encerrada.'
  if (a.postoId !== b.postoId) return 'A troca é entre colegas do mesmo posto; para outro posto, use o remanejo.'
  // A handover has one passage, from a to b; a swap adds the way back. Each passage needs a work
  // day of the giver that is a day off for the receiver.
  const passagens: [Lado, Lado, Dia | null][] = [['a', 'b', aDia]]
  if (ehPermuta(pedido)) passagens.push(['b', 'a', bDia])
  for (const [de, para, dia] of passagens) {
    if (!ehDiaIso(dia)) return `Escolha o dia de ${nomeDoLado(pedido, de)}.`
    // Today itself still passes; only earlier days are refused.
    if (dia < hojeISO) return `${diaEMes(dia)} já passou: o que aconteceu nesse dia se acerta na Frequência.`
    if (!podePassarODia(pedido[de], pedido[para], dia))
      return `${diaEMes(dia)} não é um dia de trabalho de ${nomeDoLado(pedido, de)} com folga de ${nomeDoLado(pedido, para)}: escolha outro.`
  }
  return null
}

/**
 * The id of the blocks that no release may pass: podeLiberar has to answer false for it, or they
 * would move from impede to avisos.
 */
const NAO_SE_LIBERA = 'troca'

function conferirLado(pedido: PedidoDeTroca, lado: Lado, entorno: EntornoDaTroca): VeredictoDaLei {
  const { ficha, escalas, turnos, ferias, ocorrencias } = entorno[lado]
  const { hojeISO, nomeDoPosto } = entorno
  const lotacao = pedido[lado]
  const { funcionarioId, postoId } = lotacao
  const nome = nomeDoLado(pedido, lado)
  const ajustes = ajustesDaTroca(pedido, lado)
  const remanejados = ajustes
    .filter(({ data }) => emRemanejo(turnos, data, postoId, horarioDaJornada(jornadaNaData(lotacao, data))))
    .map(({ data }) => ({
      id: NAO_SE_LIBERA,
      texto: `${nome} está em remanejo em ${diaEMes(data)}: escolha outro dia.`,
    }))
  const ausentes = diasAusentes(funcionarioId, ferias, ocorrencias)
  const cedido = ajustes.find(({ trabalha }) => !trabalha)?.data
  const semPlantao =
    cedido && ausentes.has(cedido)
      ? [{ id: NAO_SE_LIBERA, texto: `${nome} não trabalha em ${diaEMes(cedido)}: não há plantão para passar.` }]
      : []
  const dia = ajustes.find(({ trabalha }) => trabalha)?.data
  // In a handover, a gives a day away and gains none, so there is no new shift to check against
  // leave, documents or hours.
  if (!dia) return montarVeredicto({ bloqueios: [...remanejados, ...semPlantao] })

  const outras = escalas.filter(({ id }) => id !== lotacao.id)
  const dias = ajustes.map(({ data }) => data)
  const com = (dela: Lotacao) => valendoNasSemanas([...outras, dela], dias, entorno[lado])
  const depois = com({ ...lotacao, diasAjustados: diasComATroca(pedido, lado) })
  // The shift already published for the day given away must not count after the swap. Giving day 1
  // at post A drops the one published there that day, but an avulso shift or one at another post
  // stays.
  const turnosDepois = turnos.filter(
    turno => turno.origem === 'avulso' || turno.data !== cedido || turno.postoId !== postoId,
  )
  const { ausenciaNoDia, cuidadoNoDia } = ausenciasParaEscalar(ferias, ocorrencias)
  const ausencia = ausenciaNoDia(funcionarioId, dia)
  const cuidado = cuidadoNoDia(funcionarioId, dia)
  const horario = horarioDaJornada(lotacao)
  const doTurno = conferirTurno({ dataISO: dia, horario, postoId, escalas: depois, turnos: turnosDepois, nomeDoPosto })
  // The rules are asked about the day to be worked, not today, so a document that expires in
  // between shows up.
  const daRegua = reguaDaLei({ jornada: lotacao, pessoa: ficha, hojeISO: dia })
  const semana = semanaAntesEDepois({
    dias,
    antes: com(lotacao),
    depois,
    turnos,
    turnosDepois,
    ausentes,
    hojeISO,
  })
  const comNome = ({ id, texto }: Bloqueio) => ({ id, texto: `${nome}: ${texto}` })
  const ausente = { id: NAO_SE_LIBERA, texto: `${nome} não pode trabalhar em ${diaEMes(dia)}: ${ausencia}.` }
  const daSemana = veredictoDaSemana(semana, nome, 'esta troca')
  return montarVeredicto({
    bloqueios: [
      ...remanejados,
      ...semPlantao,
      ...(ausencia ? [ausente] : []),
      ...[...daRegua.bloqueiosDetalhados, ...doTurno.bloqueiosDetalhados].map(comNome),
      // Na troca, a liberação se dá no próprio formulário.
      ...daSemana.bloqueiosDetalhados.map(({ id, texto }) => ({ id, texto: texto.replace(COMO_LIBERAR, '') })),
    ],
    avisos: [
      ...(cuidado ? [`${nome}, em ${diaEMes(dia)}: ${cuidado}`] : []),
      ...doTurno.avisos.map(aviso => `${nome}: ${aviso}`),
      ...daSemana.avisos,
    ],
  })
}

/** A troca só muda os dias: cada um continua no horário da própria lotação. */
function horariosDiferentes(pedido: PedidoDeTroca): string[] {
  const deA = horarioDaJornada(pedido.a)
  const deB = horarioDaJornada(pedido.b)
  return deA && deB && deA !== deB
    ? [
        `Os horários são diferentes: ${nomeDoLado(pedido, 'b')} continua no próprio (${deB}), e não no de ${nomeDoLado(pedido, 'a')} (${deA}).`,
      ]
    : []
}

export function validarTroca(pedido: PedidoDeTroca, entorno: EntornoDaTroca): ValidacaoDaTroca {
  const { hojeISO, liberar = veredicto => veredicto } = entorno
  // ISO dates sort as text, and the missing bDia of a handover sorts first, so the last item is
  // the latest day.
  const ultimoDia = [hojeISO, pedido.aDia, pedido.bDia ?? ''].sort().at(-1)!
  const periodo = { de: hojeISO, ate: somarDias(ultimoDia, DIAS_PARA_TROCAR) }
  const a = comOsFeriados(pedido.a, periodo, entorno.a.expedientes)
  const b = comOsFeriados(pedido.b, periodo, entorno.b.expedientes)
  // The copies with the holidays serve this judgement; the adjusted days returned below come from
  // the request as it was given.
  const recusa = motivoParaNaoTrocar({ ...pedido, a, b }, hojeISO)
  // When there is no day at all to swap, saying so helps more than asking for another day, so this
  // text takes the place of the refusal.
  const semDia = recusa && Object.values(semDiaParaTrocar(a, b, pedido.tipo, hojeISO))[0]
  // A refusal ends the matter: the sides are not checked and liberar is not applied. Otherwise the
  // colleague's findings come before those of a.
  const { bloqueiosDetalhados, avisos } = recusa
    ? montarVeredicto({ bloqueios: [{ id: NAO_SE_LIBERA, texto: semDia || recusa }] })
    : liberar(juntarConferencias(conferirLado(pedido, 'b', entorno), conferirLado(pedido, 'a', entorno)))
  // The names shift here: blocks that can be released become avisos, while the avisos of the
  // verdict become cuidados. An expired document goes to avisos, a colleague on leave to impede.
  const impede = bloqueiosDetalhados.filter(({ id }) => !podeLiberar(id)).map(({ texto }) => ({ texto }))
  // Pending avisos do not turn podeGravar off, but a reason that motivoCurto objects to does.
  return {
    podeGravar: !impede.length && !motivoCurto(pedido.motivo),
    impede,
    avisos: bloqueiosDetalhados.filter(({ id }) => podeLiberar(id)).map(({ id, texto }) => ({ regra: id, texto })),
    cuidados: [...avisos, ...horariosDiferentes(pedido)],
    diasDeA: diasComATroca(pedido, 'a'),
    diasDeB: diasComATroca(pedido, 'b'),
  }
}
