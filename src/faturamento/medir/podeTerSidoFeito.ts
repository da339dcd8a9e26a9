import { type Dia, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import { MS_POR_HORA } from '@/escalas/agenda/turno'
import { familiaDaEscala } from '@/escalas/jornada/familiaDaEscala'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Lotacao, Turno } from '@/escalas/tipos'
import { entrouNum, turnosDeReforco } from '@/escalas/valendo/reforcos'
import { consta } from '@/escalas/valendo/turnosValendo'
import { MARGEM_DA_ESCALA_MS } from '@/ponto/batidas/ondeBateu'
import { type PessoaDaFrequencia, pontoDesdeDaPessoa } from '@/ponto/frequencia/jornada'
import { daPessoa, type Registros } from '@/ponto/frequencia/registrosDoPonto'
import { agruparTurnos, diaDaBatida, instanteDaBatida, postoDaBatida } from '@/ponto/frequencia/turnosDeBatidas'
import type { AjusteDeFrequencia, Ponto } from '@/ponto/tipos'
import { entradaQueConta, inicioDe } from './compararComPonto'
import type { TurnoMedido } from './tipos'

export type PorqueConferir =
  | 'antes-do-ponto'
  | 'presenca-sem-batida'
  | 'batida-no-posto-de-antes'
  | 'ficou-do-turno-anterior'
  | 'fora-da-tolerancia'
  | 'dia-de-reforco'
  | 'batida-por-chegar'

export interface OQueSeSabe {
  lotacoes: readonly Lotacao[]
  fichaDe: (funcionarioId: string) => Partial<Pick<PessoaDaFrequencia, 'pontoDesde' | 'criadoEm'>> | undefined
  /** O que o DP disse de cada dia. */
  ajustes?: Registros<AjusteDeFrequencia>
  /** Os turnos de quem veio sem ser da equipe. */
  deFora: readonly Turno[]
  /** As batidas que podiam cobrir um turno, e as de quem foi a mais. */
  pontos: readonly Ponto[]
  deReforco: readonly Ponto[]
  /** As que ficaram no posto em que a pessoa ainda constava: só depois se disse que já estava neste. */
  noPostoDeAntes?: readonly Ponto[]
  hoje?: Dia
}

const doDia = (postoId: string | null | undefined, dia: Dia) => `${postoId} ${dia}`

/** Se a pessoa veio, segundo o DP; nulo, se ele não disse nada desse dia. */
function veioParaODp({ ajustes = [] }: Pick<OQueSeSabe, 'ajustes'>, funcionarioId: string, dia: Dia): boolean | null {
  const ajuste = daPessoa(ajustes, funcionarioId).find(({ data }) => data === dia)
  return ajuste ? ajuste.status === 'presente' || ajuste.status === 'atraso' : null
}

/** O que se disse só daquele dia vale mais do que a presença dada em lote. */
export function presencaLancada(sabe: Pick<OQueSeSabe, 'lotacoes' | 'ajustes'>): (turno: TurnoMedido) => boolean {
  const lotacoesDe = agruparPor(sabe.lotacoes, ({ funcionarioId }) => funcionarioId)
  return ({ escaladoId, data }) => {
    const paraODp = veioParaODp(sabe, escaladoId, data)
    if (paraODp !== null) return paraODp
    const periodos = lotacoesDe.get(escaladoId)?.flatMap(({ registroExterno = [] }) => registroExterno)
    return !!periodos?.some(({ inicio, fim }) => data >= inicio && data <= fim)
  }
}

/** Se quem se escalou por nome bateu o ponto do turno. */
function quemBateu(pontos: readonly Ponto[]): (turno: Turno) => boolean {
  const entradas = agruparPor(pontos.filter(entradaQueConta), ({ funcionarioId }) => funcionarioId)
  return turno => {
    const doTurno = entrouNum([turno])
    const { funcionarioId } = turno
    return !!entradas
      .get(funcionarioId)
      ?.some(ponto => doTurno({ funcionarioId, postoId: postoDaBatida(ponto), ms: instanteDaBatida(ponto) }))
  }
}

const dizemQueVeio = (sabe: Pick<OQueSeSabe, 'ajustes'>, turno: Turno): boolean =>
  consta(turno) || !!veioParaODp(sabe, turno.funcionarioId, turno.data)

export function quemVeio(sabe: Pick<OQueSeSabe, 'ajustes' | 'pontos'>): (turno: Turno) => boolean {
  const bateu = quemBateu(sabe.pontos)
  return turno => bateu(turno) || dizemQueVeio(sabe, turno)
}

/** Quantos, em cada posto e dia, vieram no lugar de alguém e não bateram o ponto. */
function vieramSemBater(sabe: OQueSeSabe): ReadonlyMap<string, readonly unknown[]> {
  const { deFora, pontos } = sabe
  const reforcos = new Set(turnosDeReforco(deFora))
  const bateu = quemBateu(pontos)
  const semBatida = deFora.filter(turno => !reforcos.has(turno) && dizemQueVeio(sabe, turno) && !bateu(turno))
  return agruparPor(semBatida, ({ postoId, data }) => doDia(postoId, data))
}

function bateuNoPostoDeAntes({ noPostoDeAntes = [] }: OQueSeSabe): (turno: TurnoMedido) => boolean {
  const entradas = agruparPor(noPostoDeAntes.filter(entradaQueConta), ({ funcionarioId }) => funcionarioId)
  return turno => {
    const inicio = inicioDe(turno)
    return !!entradas
      .get(turno.escaladoId)
      ?.some(ponto => inicio !== null && Math.abs(instanteDaBatida(ponto) - inicio) <= MARGEM_DA_ESCALA_MS)
  }
}

/** Ninguém está tanto tempo num turno só, a não ser num plantão de 24 horas. */
const DOIS_TURNOS_MS = 14 * MS_POR_HORA

/** Quem não foi rendido e dobrou o turno não volta a bater a entrada: cada um destes cobre um. */
function ficaramDoAnterior(
  { pontos, lotacoes }: OQueSeSabe,
  medidos: readonly TurnoMedido[],
): (turnos: readonly TurnoMedido[]) => TurnoMedido[] {
  const estadas = [...agruparPor(pontos, ({ funcionarioId }) => funcionarioId)]
    .flatMap(([quem, dela]) => agruparTurnos(dela).map(turno => ({ ...turno, quem })))
    .filter(({ aberto }) => !aberto)
    .map(({ marks, ...turno }) => ({
      ...turno,
      onde: postoDaBatida(marks[0]!),
      de: instanteDaBatida(marks[0]!),
      ate: instanteDaBatida(marks.at(-1)!),
    }))
    .filter(({ de, ate }) => ate - de >= DOIS_TURNOS_MS)
  const eraUmSo = ({ quem, dia, onde, de }: (typeof estadas)[number]): boolean => {
    const noInicio = (turno: TurnoMedido) => Math.abs((inicioDe(turno) ?? 0) - de) <= MARGEM_DA_ESCALA_MS
    const seu = medidos.find(um => um.cobertoPorId === quem && um.postoId === onde && noInicio(um))
    return lotacoes
      .filter(({ funcionarioId }) => funcionarioId === (seu?.escaladoId ?? quem))
      .some(lotacao => (familiaDaEscala(jornadaNaData(lotacao, dia).tipoJornada).horasDoPlantao ?? 0) > 12)
  }
  const dobras = estadas.filter(estada => !eraUmSo(estada))
  return turnos => {
    const cobertos = new Set<TurnoMedido>()
    for (const { onde, de, ate } of dobras) {
      const turno = turnos.find(um => {
        const inicio = inicioDe(um) ?? 0
        const noMeio = inicio > de + MARGEM_DA_ESCALA_MS && inicio < ate - MARGEM_DA_ESCALA_MS
        return um.postoId === onde && noMeio && !cobertos.has(um)
      })
      if (turno) cobertos.add(turno)
    }
    return [...cobertos]
  }
}

/** Em cada posto e dia, tantos turnos quantas pessoas: não se sabe no lugar de quem veio cada uma. */
function umPorPessoa(turnos: readonly TurnoMedido[], pessoas: ReadonlyMap<string, readonly unknown[]>): TurnoMedido[] {
  const porDia = agruparPor(turnos, ({ postoId, data }) => doDia(postoId, data))
  return [...porDia].flatMap(([dia, osDoDia]) => osDoDia.slice(0, pessoas.get(dia)?.length ?? 0))
}

/**
 * Só a batida cobre um turno, e o descoberto desconta-se ao cliente. Aqui estão os descobertos que podem ter sido feitos, cada um com
 * um porquê só: sem se dizer, o cliente não pagava um turno que teve.
 */
export function podeTerSidoFeito(
  turnos: readonly TurnoMedido[],
  sabe: OQueSeSabe,
): ReadonlyMap<TurnoMedido, PorqueConferir> {
  const porque = new Map<TurnoMedido, PorqueConferir>()
  const juntar = (motivo: PorqueConferir, escolher: (semPorque: readonly TurnoMedido[]) => readonly TurnoMedido[]) => {
    for (const turno of escolher(turnos.filter(um => !um.coberto && !porque.has(um)))) porque.set(turno, motivo)
  }
  const antesDoPonto = ({ escaladoId, data }: TurnoMedido) =>
    data < (pontoDesdeDaPessoa(sabe.fichaDe(escaladoId) ?? {}) ?? '')
  const { hoje } = sabe
  const porChegar = ({ duvida, data }: TurnoMedido) =>
    !!hoje && duvida === 'sem-batida' && data <= hoje && data >= somarDias(hoje, -1)
  const reforcos = agruparPor(sabe.deReforco.filter(entradaQueConta), ponto =>
    doDia(postoDaBatida(ponto), diaDaBatida(ponto)),
  )
  juntar('antes-do-ponto', semPorque => semPorque.filter(antesDoPonto))
  juntar('presenca-sem-batida', semPorque => semPorque.filter(presencaLancada(sabe)))
  juntar('presenca-sem-batida', semPorque => umPorPessoa(semPorque, vieramSemBater(sabe)))
  juntar('batida-no-posto-de-antes', semPorque => semPorque.filter(bateuNoPostoDeAntes(sabe)))
  juntar('ficou-do-turno-anterior', ficaramDoAnterior(sabe, turnos))
  juntar('fora-da-tolerancia', semPorque => semPorque.filter(({ duvida }) => duvida === 'entrada-fora-da-tolerancia'))
  juntar('dia-de-reforco', semPorque => umPorPessoa(semPorque, reforcos))
  juntar('batida-por-chegar', semPorque => semPorque.filter(porChegar))
  return porque
}

const descontados = (quantos: number, um: string, varios: string, oQueFazer = '') =>
  `${pluralizar(quantos, `turno descontado ${um}`, `turnos descontados ${varios}`)} — ${oQueFazer}conte-${quantos === 1 ? 'o' : 'os'} em Turnos cobertos antes de fechar`

const FRASES: Record<PorqueConferir, (quantos: number) => string> = {
  'antes-do-ponto': quantos =>
    descontados(
      quantos,
      'é de antes de o ponto começar neste sistema',
      'são de antes de o ponto começar neste sistema',
    ),
  'presenca-sem-batida': quantos =>
    descontados(quantos, 'tem a presença lançada sem batida', 'têm a presença lançada sem batida'),
  'batida-no-posto-de-antes': quantos =>
    descontados(
      quantos,
      'tem a batida no posto de onde a pessoa veio',
      'têm a batida no posto de onde a pessoa veio',
      'se ela já estava neste, ',
    ),
  'ficou-do-turno-anterior': quantos =>
    descontados(quantos, 'teve no posto quem ficou do turno anterior', 'tiveram no posto quem ficou do turno anterior'),
  'fora-da-tolerancia': quantos =>
    descontados(quantos, 'tem batida fora da tolerância', 'têm batida fora da tolerância', 'se a pessoa trabalhou, '),
  'dia-de-reforco': quantos =>
    `${pluralizar(quantos, 'turno descontado é de dia', 'turnos descontados são de dias')} em que o posto teve reforço — se alguém veio no lugar de quem faltou, conte-o em Turnos cobertos antes de fechar`,
  'batida-por-chegar': quantos =>
    `${pluralizar(quantos, 'turno', 'turnos')} de ontem para cá sem batida: uma feita sem sinal ainda pode chegar — apure de novo antes de fechar`,
}

/** Uma frase para cada porquê, com os turnos que ele tem. */
export const avisosDosTurnosAConferir = (porque: ReadonlyMap<TurnoMedido, PorqueConferir>): string[] =>
  [...agruparPor([...porque.values()], motivo => motivo)].map(([motivo, { length }]) => FRASES[motivo](length))
