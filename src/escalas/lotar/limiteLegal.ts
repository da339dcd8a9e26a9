/*
 * Finds which assignments in force break the legal working limits and proposes a schedule that
 * fits, without writing anything. `planoDoLimiteLegal` groups assignments with the same schedule,
 * judges one of each group, and sorts the groups into those lacking the required rests, those over
 * the daily limit, and single assignments for which no new exit time was found. `escalaQueCabe`
 * runs the same plan on one loose schedule to suggest a replacement. The last two functions turn a
 * group into a filled-in batch proposal that someone still has to check.
 */
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { resumoDaJornadaLegal } from '../conferir/resumoDaJornadaLegal'
import { cargaDaEscala, horarioValido, intervaloDeclarado, minutosDoHorario } from '../jornada/escala'
import { avisoDosRepousos, repousosDaEscala, type VeredictoDosRepousos } from '../jornada/escalaLei'
import { horarioDosMinutos } from '../jornada/horas'
import { limiteDiarioDaEscala } from '../jornada/jornadaLegal'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Jornada, Lotacao } from '../tipos'
import type { MudancaEmLote } from './mudancaEmLote'

interface GrupoDeJornada {
  chave: string
  tipoJornada: string
  entrada: string
  saidaAtual: string
  intervaloMin: number | null
  /**
   * Holds every assignment of the group, while `pessoas` counts distinct people: someone with two
   * assignments here adds two ids and one person.
   */
  escalaIds: string[]
  pessoas: number
}

export interface GrupoAcimaDoLimite extends GrupoDeJornada {
  saidaNova: string
  cargaAtualMin: number
  cargaNovaMin: number
  limiteDiarioMin: number
  excessoMin: number
}

export interface GrupoSemOsRepousos extends GrupoDeJornada {
  motivo: string
  aviso: string
  propostaTipo: '5x2'
  propostaFolgas: number[]
  /**
   * Null when no exit time gives the wanted load; `propostaCargaMin` is then null too.
   */
  propostaSaida: string | null
  propostaCargaMin: number | null
}

export interface PlanoDoLimiteLegal {
  vigenteDe: Dia
  limiteSemanalHoras: number
  grupos: GrupoAcimaDoLimite[]
  mudarDeEscala: GrupoSemOsRepousos[]
  semProposta: { escalaId: string; funcionarioNome: string; motivo: string }[]
}

/**
 * In minutes: 42 hours over five days is 2520 / 5 = 504, or 8h24 a day. Used only when the legal
 * summary gives no daily limit.
 */
const LIMITE_DO_5X2 = 504
const SEM_HORARIO = 'a escala não tem entrada e saída cadastradas — preencha o horário e o sistema propõe o novo'
const SEM_SAIDA = 'não achei uma saída que feche a carga legal sem mudar o intervalo — ajuste à mão'

const temHorario = ({ horaEntrada, horaSaida }: Jornada): boolean =>
  horarioValido(horaEntrada) && horarioValido(horaSaida)

/** A saída que dá esta carga com a mesma entrada e o mesmo intervalo; o presumido é o de um dia com ela. */
function saidaParaACarga(jornada: Jornada, cargaMin: number): string | null {
  // Also protects the `!` below, which needs a readable entry time.
  if (!temHorario(jornada)) return null
  const saidaApos = (minutos: number) => horarioDosMinutos(minutosDoHorario(jornada.horaEntrada)! + minutos)
  // The break is read from a trial shift that ends right after the load. For 07:00 and 504 minutes
  // the trial exit is 15:24; if that gives a 60-minute break, the real exit becomes 16:24.
  const intervalo = cargaDaEscala({ ...jornada, horaSaida: saidaApos(cargaMin) }).intervaloMin ?? 0
  const horaSaida = saidaApos(cargaMin + intervalo)
  // A presumed break may change once the shift is longer, so the load is measured again and
  // anything but an exact match is discarded.
  return cargaDaEscala({ ...jornada, horaSaida }).minutos === cargaMin ? horaSaida : null
}

/**
 * The days off are not part of the key, so schedules that differ only in them share a group. A
 * declared break and a presumed one stay apart, even if they last the same.
 */
const chaveDaJornada = ({ tipoJornada, horaEntrada, horaSaida, intervaloMin }: Jornada): string =>
  [tipoJornada, horaEntrada, horaSaida, intervaloDeclarado(intervaloMin) ?? 'presumido'].join('|')

/**
 * Expects a non-empty list whose members share `chave`, since the first one supplies the times for
 * the whole group.
 */
function grupoDe(chave: string, lotacoes: readonly Lotacao[]): GrupoDeJornada {
  const { tipoJornada = '', horaEntrada = '', horaSaida = '', intervaloMin } = lotacoes[0]!
  return {
    chave,
    tipoJornada,
    entrada: horaEntrada,
    saidaAtual: horaSaida,
    intervaloMin: intervaloDeclarado(intervaloMin),
    escalaIds: lotacoes.map(({ id }) => id),
    pessoas: new Set(lotacoes.map(({ id, funcionarioId }) => funcionarioId || id)).size,
  }
}

/**
 * Ties are settled by key, so groups of equal size keep the same order between runs.
 */
const maioresPrimeiro = (a: GrupoDeJornada, b: GrupoDeJornada) =>
  b.pessoas - a.pessoas || compararTexto(a.chave, b.chave)

export function planoDoLimiteLegal(lotacoes: readonly Lotacao[], hoje: Dia): PlanoDoLimiteLegal | null {
  const { vigenteDe, limiteSemanalHoras, limiteDiarioMin } = resumoDaJornadaLegal([], hoje)
  // With no limit in force there is nothing to compare against; callers must handle the null.
  if (!vigenteDe) return null
  const plano: PlanoDoLimiteLegal = { vigenteDe, limiteSemanalHoras, grupos: [], mudarDeEscala: [], semProposta: [] }

  // Milhares de lotações cumprem meia dúzia de escalas: simula-se uma de cada.
  const veredictos = new Map<string, VeredictoDosRepousos>()
  const repousosDe = (lotacao: Lotacao) => {
    // The cache is right only while the rest verdict depends on these two fields alone. If it
    // comes to depend on another, that field must join this key.
    const padrao = `${lotacao.tipoJornada}|${lotacao.diasFolga}`
    if (!veredictos.has(padrao)) veredictos.set(padrao, repousosDaEscala(lotacao))
    return veredictos.get(padrao)!
  }
  const descumpre = (lotacao: Lotacao) => repousosDe(lotacao).situacao === 'descumpre'
  // The prefix keeps assignments that fail the rests away from others with the same times. Without
  // it, the first of a mixed group would decide for all of them.
  const iguais = agruparPor(lotacoes.filter(lotacaoEmVigor), l => (descumpre(l) ? 'repouso|' : '') + chaveDaJornada(l))

  for (const [chave, doGrupo] of iguais) {
    const uma = doGrupo[0]!
    // Rests are judged before the daily load, and the `continue` keeps a group that fails both out
    // of `grupos`: its proposal already sets a new load.
    if (descumpre(uma)) {
      const veredicto = repousosDe(uma)
      const carga = limiteDiarioMin ?? LIMITE_DO_5X2
      const propostaSaida = saidaParaACarga(uma, carga)
      plano.mudarDeEscala.push({
        ...grupoDe(chave, doGrupo),
        motivo: veredicto.motivo,
        aviso: avisoDosRepousos(veredicto, hoje) ?? veredicto.motivo,
        propostaTipo: '5x2',
        propostaFolgas: [0, 6],
        propostaSaida,
        propostaCargaMin: propostaSaida ? carga : null,
      })
      continue
    }
    const limite = limiteDiarioDaEscala(uma.tipoJornada, vigenteDe)
    const cargaAtualMin = cargaDaEscala(uma).minutos
    // A load equal to the limit passes. With a limit of 504, a shift of 528 minutes goes on with
    // an excess of 24.
    if (limite === null || cargaAtualMin <= limite) continue
    const saidaNova = saidaParaACarga(uma, limite)
    const cargas = { cargaAtualMin, cargaNovaMin: limite, limiteDiarioMin: limite, excessoMin: cargaAtualMin - limite }
    // Without a new exit time the group is broken up into one row per assignment, so each can be
    // settled by hand with its own reason.
    if (saidaNova) plano.grupos.push({ ...grupoDe(chave, doGrupo), saidaNova, ...cargas })
    else
      for (const { id, funcionarioNome } of doGrupo)
        plano.semProposta.push({
          escalaId: id,
          funcionarioNome: funcionarioNome || 'colaborador',
          motivo: temHorario(uma) ? SEM_SAIDA : SEM_HORARIO,
        })
  }
  plano.grupos.sort(maioresPrimeiro)
  plano.mudarDeEscala.sort(maioresPrimeiro)
  return plano
}

export interface EscalaQueCabe {
  /** Só o que muda. */
  mudanca: Pick<Jornada, 'tipoJornada' | 'diasFolga' | 'horaSaida'>
  /** "Cabe: 5x2, 07:00 às 16:24." */
  frase: string
}

/** O que caberia na lei em lugar desta jornada; nulo quando ela mesma cabe, ou quando não se acha outra. */
export function escalaQueCabe(jornada: Jornada, hoje: Dia): EscalaQueCabe | null {
  // A null plan becomes two empty lists, so the function falls through to null. Otherwise the
  // single schedule lands in at most one group.
  const { grupos = [], mudarDeEscala = [] } =
    planoDoLimiteLegal([{ ...jornada, id: '', funcionarioId: '', postoId: '' }], hoje) ?? {}
  // A group without a proposed exit is passed over, as there would be no complete schedule to
  // suggest.
  for (const { propostaTipo, propostaFolgas, propostaSaida, entrada } of mudarDeEscala)
    if (propostaSaida)
      return {
        mudanca: { tipoJornada: propostaTipo, diasFolga: propostaFolgas, horaSaida: propostaSaida },
        frase: `Cabe: ${propostaTipo}, ${entrada} às ${propostaSaida}.`,
      }
  for (const { saidaNova } of grupos)
    return { mudanca: { horaSaida: saidaNova }, frase: `Cabe: saída às ${saidaNova}.` }
  return null
}

/** Um lote já preenchido, à espera de quem o confira. */
export interface PropostaDeLote {
  escalaIds: readonly string[]
  mudanca: MudancaEmLote
  motivo: string
}

export const propostaDeHorario = ({ escalaIds, entrada, saidaNova }: GrupoAcimaDoLimite): PropostaDeLote => ({
  escalaIds,
  mudanca: { horario: { entrada, saida: saidaNova } },
  motivo: 'Jornada de 42 horas semanais — EC 141/2026 (Decreto 13.173/2026)',
})

export const propostaDeEscala = (grupo: GrupoSemOsRepousos): PropostaDeLote => ({
  escalaIds: grupo.escalaIds,
  mudanca: {
    horario: { entrada: grupo.entrada || '07:00', saida: grupo.propostaSaida || grupo.saidaAtual || '16:24' },
    tipoJornada: grupo.propostaTipo,
    diasFolga: grupo.propostaFolgas,
  },
  motivo: 'Dois repousos semanais — EC 141/2026 (art. 7º, XV)',
})
