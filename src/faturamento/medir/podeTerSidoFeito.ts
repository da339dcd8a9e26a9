import { type Dia, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import { idDoTurno, MS_POR_HORA } from '@/escalas/agenda/turno'
import { agruparTurnos, diaDaBatida, instanteDaBatida, postoDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import { pagaODia } from '@/escalas/extras/extra'
import { familiaDaEscala } from '@/escalas/jornada/familiaDaEscala'
import { type PessoaDaFrequencia, pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { SEM_FIM } from '@/escalas/jornada/lotacoesVividas'
import type { Extra, Lotacao, Turno } from '@/escalas/tipos'
import {
  type Prova,
  provasDePresenca,
  provasQueValem,
  QUEM_ACEITA,
  type RegistrosDePresenca,
  type TipoDeProva,
} from '@/escalas/valendo/presenca'
import { turnosDeReforco } from '@/escalas/valendo/reforcos'
import { MARGEM_DA_ESCALA_MS } from '@/ponto/batidas/ondeBateu'
import type { Ponto } from '@/ponto/tipos'
import { entradaQueConta, inicioDe } from './compararComPonto'
import type { TurnoMedido } from './tipos'

export type PorqueConferir =
  | 'antes-do-ponto'
  | 'presenca-sem-batida'
  | 'batida-no-posto-de-antes'
  | 'ficou-do-turno-anterior'
  | 'fora-da-tolerancia'
  | 'sem-entrada'
  | 'ronda-do-escalado'
  | 'diaria-a-pagar'
  | 'dia-de-reforco'
  | 'batida-por-chegar'

export interface OQueSeSabe {
  lotacoes: readonly Lotacao[]
  fichaDe: (funcionarioId: string) => Partial<Pick<PessoaDaFrequencia, 'pontoDesde' | 'criadoEm'>> | undefined
  quemVeio: QuemVeio
  /** As destes postos. */
  diarias?: readonly Pick<Extra, 'postoId' | 'data' | 'funcionarioId' | 'status'>[]
  /** Os turnos de quem veio sem ser da equipe. */
  deFora: readonly Turno[]
  /** As batidas que podiam cobrir um turno, e as de quem foi a mais. */
  pontos: readonly Ponto[]
  deReforco: readonly Ponto[]
  /** As que ficaram no posto em que a pessoa ainda constava: só depois se disse que já estava neste. */
  noPostoDeAntes?: readonly Ponto[]
  hoje?: Dia
}

/** Os que uma prova dá, do mais forte ao mais fraco. */
const PELA_PROVA = ['presenca-sem-batida', 'sem-entrada', 'ronda-do-escalado'] as const

const doDia = (postoId: string | null | undefined, dia: Dia) => `${postoId} ${dia}`

/** O que cada prova de que alguém veio, sem ter batido a entrada, deixa por conferir. */
const DA_PROVA: Partial<Record<TipoDeProva, PorqueConferir>> = {
  'outra-batida': 'sem-entrada',
  ronda: 'ronda-do-escalado',
  dp: 'presenca-sem-batida',
  lote: 'presenca-sem-batida',
  marcada: 'presenca-sem-batida',
}

export interface QuemVeio {
  doTurno: (turno: Turno) => Prova[]
  /** De quem devia fazer o turno. */
  doEscalado: (turno: TurnoMedido) => Prova[]
}

export const provasDosTurnos = (registrosDe: (funcionarioId: string) => RegistrosDePresenca): QuemVeio => ({
  doTurno: turno => provasDePresenca(turno, registrosDe(turno.funcionarioId)),
  doEscalado({ postoId, data, horario, escaladoId }) {
    const registros = registrosDe(escaladoId)
    const lotacao = registros.lotacoes?.find(uma => uma.postoId === postoId)
    const saida = (horario && lotacao && jornadaNaData(lotacao, data).horaSaida) || ''
    return provasDePresenca({ postoId, data, horario: `${horario}–${saida}` }, registros)
  },
})

const bateuAEntrada = (provas: readonly Prova[]): boolean => provasQueValem('cliente', provas).length > 0

const porquesDe = (provas: readonly Prova[]): readonly PorqueConferir[] =>
  provas.flatMap(({ prova }) => (QUEM_ACEITA.cliente[prova] === 'avisa' && DA_PROVA[prova]) || [])

/** O que se sabe de quem devia fazer o turno. Quem bateu a entrada e não o cobriu chegou tarde, ou a batida dele cobriu outro. */
function deQuemDevia({ quemVeio }: OQueSeSabe, turno: TurnoMedido): readonly PorqueConferir[] {
  const provas = quemVeio.doEscalado(turno)
  return porquesDe(provas).filter(motivo => motivo === 'presenca-sem-batida' || !bateuAEntrada(provas))
}

/** Quantos, em cada posto e dia, vieram no lugar de alguém sem bater a entrada, cada um com o porquê mais forte. */
function deQuemCobriu({ deFora, quemVeio, diarias = [], hoje = SEM_FIM }: OQueSeSabe) {
  const reforcos = new Set(turnosDeReforco(deFora))
  const passadas = diarias.filter(um => pagaODia(um) && um.data <= hoje)
  const pagas = new Set(passadas.map(um => idDoTurno(um.postoId, um.data, um.funcionarioId)))
  const porqueDe = (turno: Turno): PorqueConferir | undefined => {
    const provas = quemVeio.doTurno(turno)
    if (bateuAEntrada(provas)) return undefined
    const porques = porquesDe(provas)
    const temDiaria = pagas.has(idDoTurno(turno.postoId, turno.data, turno.funcionarioId))
    return PELA_PROVA.find(motivo => porques.includes(motivo)) ?? (temDiaria ? 'diaria-a-pagar' : undefined)
  }
  const porMotivo = agruparPor(
    deFora.filter(turno => !reforcos.has(turno)),
    porqueDe,
  )
  return (motivo: PorqueConferir): ReadonlyMap<string, readonly unknown[]> =>
    agruparPor(porMotivo.get(motivo) ?? [], ({ postoId, data }) => doDia(postoId, data))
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
  const daEquipe = new Map(turnos.flatMap(um => (um.coberto ? [] : [[um, deQuemDevia(sabe, um)] as const])))
  const deFora = deQuemCobriu(sabe)
  const juntarDeQuemVeio = (motivo: PorqueConferir) => {
    juntar(motivo, semPorque => semPorque.filter(turno => daEquipe.get(turno)?.includes(motivo)))
    juntar(motivo, semPorque => umPorPessoa(semPorque, deFora(motivo)))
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
  juntarDeQuemVeio('presenca-sem-batida')
  juntar('batida-no-posto-de-antes', semPorque => semPorque.filter(bateuNoPostoDeAntes(sabe)))
  juntar('ficou-do-turno-anterior', ficaramDoAnterior(sabe, turnos))
  juntar('fora-da-tolerancia', semPorque => semPorque.filter(({ duvida }) => duvida === 'entrada-fora-da-tolerancia'))
  juntarDeQuemVeio('sem-entrada')
  juntarDeQuemVeio('ronda-do-escalado')
  juntarDeQuemVeio('diaria-a-pagar')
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
  'sem-entrada': quantos => descontados(quantos, 'só não tem a batida da entrada', 'só não têm a batida da entrada'),
  'ronda-do-escalado': quantos =>
    descontados(quantos, 'teve uma ronda de quem estava escalado', 'tiveram uma ronda de quem estava escalado'),
  'diaria-a-pagar': quantos =>
    descontados(quantos, 'tem uma diária a pagar', 'têm uma diária a pagar', 'se a pessoa veio, '),
  'dia-de-reforco': quantos =>
    `${pluralizar(quantos, 'turno descontado é de dia', 'turnos descontados são de dias')} em que o posto teve reforço — se alguém veio no lugar de quem faltou, conte-o em Turnos cobertos antes de fechar`,
  'batida-por-chegar': quantos =>
    `${pluralizar(quantos, 'turno', 'turnos')} de ontem para cá sem batida: uma feita sem sinal ainda pode chegar — apure de novo antes de fechar`,
}

/** Uma frase para cada porquê, com os turnos que ele tem. */
export const avisosDosTurnosAConferir = (porque: ReadonlyMap<TurnoMedido, PorqueConferir>): string[] =>
  [...agruparPor([...porque.values()], motivo => motivo)].map(([motivo, { length }]) => FRASES[motivo](length))
