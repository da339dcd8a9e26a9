/*
 * Rechecks shifts that already carry a no-show stamp, or an undone one, against the punches,
 * absences and postings that now stand, and writes the corrected stamps inside a transaction.
 * acertarAlarmes narrows the shifts before loading any context, then brings the alarm back when
 * nothing proves or excuses the person, and otherwise recomputes the stamp. The stamps an undone
 * alarm had stay in alarmeDesfeito, which is what lets it return. acertarAlarmesDe does the same
 * for callers that hold no punches.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Ler } from '@/data/leituras/colecoes'
import type { AjusteDeFrequencia, Ponto } from '@/ponto/tipos'
import { buscasDoPonto, daPessoa, porPessoa } from '../../batidas/registrosDoPonto'
import { type Ausencia, ausenciasParciaisPorDia, intervalosDasAusenciasParciais } from '../../jornada/ausenciasPorDia'
import { minutosDoHorario } from '../../jornada/escala'
import { type Tolerancias, toleranciasDoPonto } from '../../jornada/jornadaParaFrequencia'
import { lotacaoEmVigor } from '../../jornada/lotacao'
import type { Posto, Turno } from '../../tipos'
import { expedientesDosPostos } from '../../valendo/expedientes'
import { type BatidaNoPosto, presencasPorPessoa, provasDePresenca } from '../../valendo/presenca'
import { valeOTurno } from '../../valendo/turnosValendo'
import { type Carimbos, carimboDoAlarme, carimbosSemProva, dizemOMesmo, esperaAlguem } from '../carimboDoAlarme'
import { entradaDoTurno } from '../entradaDoTurno'
import type { FeriadosDoAmbiente } from '../feriadosDosPostos'
import { leitorDasAusencias } from '../rotulosDeAusencia'
import { horasDoTurno, inicioDoTurno } from '../turno'
import { lerAusencias } from './lerAusencias'

/** Os de quem nada prova que veio a este turno: nem chegou atrasado, e pode ter batido noutro posto. */
function alarmesSemProvas(turno: Turno, batidas: readonly BatidaNoPosto[] = []): Carimbos {
  // An undone alarm keeps its stamps in alarmeDesfeito, a standing one on the shift itself. One of
  // the two must exist, since `em` is read from it without a check; turnosARever lets through just
  // such shifts.
  const { semComparecimento, semFonteDePresenca } = turno.alarmeDesfeito ?? turno
  const { em } = (semComparecimento ?? semFonteDePresenca)!
  const noutroPosto = entradaDoTurno(inicioDoTurno(turno) ?? 0, batidas)
  // The old `em` is handed on, so an alarm that returns keeps its first moment instead of taking
  // that of this commit.
  return carimbosSemProva(turno, { temFonte: !semFonteDePresenca, noutroPosto, em })
}

function abonaAEntrada(ausencias: readonly Ausencia[], { data, horario }: Turno): boolean {
  // An unreadable entry hour becomes -1, below every minute of the day, so it excuses nobody.
  const entrada = minutosDoHorario(horasDoTurno(horario).entrada) ?? -1
  const trechos = intervalosDasAusenciasParciais(ausenciasParciaisPorDia(ausencias).get(data) ?? [])
  // The end is exclusive: for a 07:00 entry (420), an absence from 420 to 540 excuses it, and one
  // from 360 to 420 does not.
  return trechos.some(([de, ate]) => de <= entrada && entrada < ate)
}

/** Se uma ausência dispensa a pessoa de entrar. A falta que o DP lança não dispensa ninguém: confirma que ela não apareceu. */
export function leitorDasDispensas(
  { ocorrencias, ferias }: Awaited<ReturnType<typeof lerAusencias>>,
  ajustes: readonly AjusteDeFrequencia[],
): (turno: Turno) => boolean {
  // ausenciasDaFrequencia keeps the adjustment's id on the absence it builds, so a `falta` is
  // recognised among the absences by id.
  const faltas = new Set(ajustes.flatMap(({ id, status }) => (status === 'falta' ? id : [])))
  const dispensam = ocorrencias.filter(({ id }) => !faltas.has(id))
  const porQueFalta = leitorDasAusencias(dispensam, ferias)
  const daPessoa = agruparPor(dispensam, ({ funcionarioId }) => funcionarioId)
  // leitorDasAusencias ignores absences with a time range, so those need the second check, against
  // the entry hour.
  return turno => !!porQueFalta(turno) || abonaAEntrada(daPessoa.get(turno.funcionarioId) ?? [], turno)
}

interface Pedido {
  quem: readonly string[]
  /** Os dias dos turnos. */
  periodo: Periodo
  /** As que estas pessoas têm em volta desses dias, já com o que este commit grava ou tira. */
  batidas: readonly BatidaNoPosto[]
  /**
   * Epoch milliseconds, as `+em` gives below.
   */
  agora: number
}

async function turnosARever(t: Transacao, raiz: string, { quem, periodo }: Pick<Pedido, 'quem' | 'periodo'>) {
  const turnos = await t.buscar<Turno>(`${raiz}/turnos`, {
    filtros: [
      ['funcionarioId', 'in', [...quem]],
      ['data', '>=', periodo.de],
      ['data', '<=', periodo.ate],
    ],
  })
  // A shift with none of the three stamps is dropped: no first alarm is raised here.
  return turnos.filter(
    turno => esperaAlguem(turno) && (turno.semComparecimento || turno.semFonteDePresenca || turno.alarmeDesfeito),
  )
}

/**
 * O alarme só olha para ontem e hoje: a batida que chega depois, ou se importa, e o dia que o DP só depois acerta desfazem-no aqui, e se
 * saírem ele volta. Vai no commit que muda as batidas.
 */
export async function acertarAlarmes(t: Transacao, raiz: string, { quem, periodo, batidas, agora }: Pedido) {
  if (!quem.length) return
  const aRever = await turnosARever(t, raiz, { quem, periodo })
  if (!aRever.length) return
  const deQuem: Filtro = ['funcionarioId', 'in', [...porPessoa(aRever).keys()]]
  const ler = ((colecao: string, ...filtros: Filtro[]) =>
    t.buscar(`${raiz}/${colecao}`, { filtros: [deQuem, ...filtros] })) as Ler
  const peloId = <T>(colecao: string, ids: Iterable<string>) =>
    t.buscar<T>(`${raiz}/${colecao}`, { filtros: [[CAMPO_ID, 'in', [...new Set(ids)]]] })
  // Rounds are read one day past the period, since a shift that crosses midnight may have its
  // round dated the next day.
  const [escalas, ajustes, rondas, parametros, ausencias, postos, pessoas] = await Promise.all([
    ler('escalas'),
    ler<AjusteDeFrequencia>('frequencia_ajustes', ...buscasDoPonto(periodo).ajustes.filtros),
    ler('rondas_sem_trilha', ['data', '>=', periodo.de], ['data', '<=', somarDias(periodo.ate, 1)]),
    t.ler<Tolerancias & NonNullable<FeriadosDoAmbiente>>(`${raiz}/config/dp`),
    lerAusencias(ler, periodo),
    peloId<Posto>(
      'postos',
      aRever.map(({ postoId }) => postoId),
    ),
    peloId<Funcionario>('funcionarios_quadro', porPessoa(aRever).keys()),
  ])
  // Tolerances come from postings in force; presence and validity below get all of them, ended
  // ones too.
  const lotacoes = porPessoa(escalas.filter(lotacaoEmVigor))
  const registrosDe = presencasPorPessoa({ batidas, rondas, ajustes, lotacoes: escalas })
  const estaDispensada = leitorDasDispensas(ausencias, ajustes)
  const expedientes = expedientesDosPostos({ postos, config: parametros })
  const vale = valeOTurno({ lotacoes: escalas, pessoas, expedientes })
  for (const turno of aRever) {
    const { id, funcionarioId, postoId, alarmeDesfeito } = turno
    const registros = registrosDe(funcionarioId)
    const provas = provasDePresenca(turno, registros)
    const dispensada = !vale(turno) || estaDispensada(turno)
    if (!provas.length && !dispensada) {
      const alarmes = alarmesSemProvas(turno, registros.batidas)
      // The alarm stands again, so its saved copy is cleared. Nothing is written when the shift
      // already says the same.
      if (!dizemOMesmo(alarmes, turno)) t.atualizar(`${raiz}/turnos/${id}`, { ...alarmes, alarmeDesfeito: null })
      continue
    }
    const suas = daPessoa(lotacoes, funcionarioId)
    // The posting at this post wins, then the person's first one, then an empty object.
    const { faltaMin } = toleranciasDoPonto(suas.find(l => l.postoId === postoId) ?? suas[0] ?? {}, parametros ?? {})
    const carimbo = carimboDoAlarme(turno, { agora, faltaMin, provas, dispensada, temFonte: true })
    // An earlier saved copy is kept, so a second correction does not replace the stamps of the
    // first alarm.
    if (carimbo)
      t.atualizar(`${raiz}/turnos/${id}`, { ...carimbo, alarmeDesfeito: alarmeDesfeito ?? alarmesSemProvas(turno) })
  }
}

/** O mesmo, para quem não tem as batidas na mão. */
export async function acertarAlarmesDe(banco: Banco, raiz: string, funcionarioId: string, periodo: Periodo, em: Date) {
  // One day more on each side: a 23:50–07:00 shift has its exit on the following date.
  const { de, ate } = limitesDoPeriodo({ de: somarDias(periodo.de, -1), ate: somarDias(periodo.ate, 1) })
  const quem = [funcionarioId]
  await banco.transacao(async t => {
    // Um lote dá meses de presença a milhares de pessoas, e quase nenhuma tem um alarme.
    if (!(await turnosARever(t, raiz, { quem, periodo })).length) return
    const batidas = await t.buscar<Ponto>(`${raiz}/pontos`, {
      filtros: [
        ['funcionarioId', '==', funcionarioId],
        ['data', '>=', de],
        ['data', '<=', ate],
      ],
    })
    // The shifts are searched again inside, in the same transaction as the punches.
    await acertarAlarmes(t, raiz, { quem, periodo, batidas, agora: +em })
  })
}
