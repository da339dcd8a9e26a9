/*
 * Turns a set of leave records into short deadline notices, each with a person, a due day and a
 * sentence. Three independent functions share the same input: catsPorEmitir covers accidents whose
 * CAT is still to be issued, passagensAoInss the certificates that run into days paid by the INSS,
 * and prazosDoInss the follow-up of leave already with the INSS. The rules themselves live in the
 * imported helpers; here the records are narrowed to a time window, joined by person or id, and
 * mapped to one shape. The result is not sorted across the three.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { Calendario } from '@/data/calendario/feriados'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { afastamentoPeloInss } from '@/escalas/jornada/escalaZerada'
import type { PeriodoZerado } from '@/escalas/tipos'
import {
  afastamentosParaOInss,
  afastamentosPorResponder,
  datasDoAfastamento,
  passadosTardeAoInss,
} from '../afastamentosParaOInss'
import { type AfastamentoInss, inicioDoPeriodo } from '../inss/acompanhamento'
import { DIAS_DE_ACOMPANHAMENTO_DEPOIS_DA_VOLTA, pendenciasDoInss } from '../inss/pendenciasDoInss'
import type { Ferias } from '../tipos'
import { acidentesDeTrabalho, foiFatal } from './acidentesDeTrabalho'
import { prazosDaCat } from './prazosDaCat'

export interface RegistrosDosAfastamentos {
  hoje: Dia
  /** As dos últimos meses, com o motivo. */
  ausencias: readonly Ausencia[]
  zerados: readonly (PeriodoZerado & { funcionarioId: string })[]
  acompanhamentos: readonly AfastamentoInss[]
  ferias?: readonly Ferias[]
  /**
   * Used by catsPorEmitir to tell whether an accident was fatal; without it, foiFatal gets
   * undefined in place of the person's record.
   */
  fichas?: readonly Funcionario[]
}

export interface PrazoDoAfastamento {
  funcionarioId: string
  venceEm: Dia
  frase: string
}

/** O que é mais antigo já não se resolve por um aviso de prazo. */
const DIAS_DE_COBRANCA = 180
/** Mais do que se cobra: um lançamento cortado pela leitura perderia o primeiro dia, que é o que traz a CAT. */
export const DIAS_DE_AUSENCIAS_NOS_PRAZOS = 365

export function catsPorEmitir(
  registros: RegistrosDosAfastamentos,
  feriadosExtras: Calendario['feriadosExtras'],
): PrazoDoAfastamento[] {
  const { hoje, fichas = [] } = registros
  // Refused absences are taken out before the accidents are worked out, so none of them can give
  // rise to a CAT notice.
  const ausencias = registros.ausencias.filter(({ aprovacao }) => aprovacao !== 'recusada')
  // The filtered list must come after the spread, or the refused absences in registros would
  // return. The 180-day window is applied to the accident's first day: with today at 2025-07-01,
  // those from 2025-01-02 on are kept.
  const acidentes = acidentesDeTrabalho({ ...registros, ausencias })
    .filter(({ de }) => de >= somarDias(hoje, -DIAS_DE_COBRANCA))
    .map(acidente => ({
      ...acidente,
      obito: foiFatal(
        acidente,
        fichas.find(({ id }) => id === acidente.funcionarioId),
      ),
    }))
  // The obito flag set above moves the deadline to the day of the accident itself.
  return prazosDaCat({ acidentes, hoje, feriadosExtras })
    .filter(({ situacao }) => situacao !== 'emitida')
    .map(({ funcionarioId, prazoISO, oQue }) => ({ funcionarioId, venceEm: prazoISO, frase: oQue }))
}

export function passagensAoInss({ ausencias, zerados, ferias, hoje }: RegistrosDosAfastamentos): PrazoDoAfastamento[] {
  // One request serves the three lists below, so they look at the same records and the same
  // window.
  const pedido = { ausencias, periodos: zerados, ferias, desde: somarDias(hoje, -DIAS_DE_COBRANCA) }
  // In all three lists the notice falls due on the eve of the first day the INSS pays: if that day
  // is 2025-03-16, venceEm is 2025-03-15.
  return [
    ...afastamentosParaOInss(pedido).map(({ funcionarioId, inicio, fim, primeiroDoInss }) => ({
      funcionarioId,
      venceEm: somarDias(primeiroDoInss, -1),
      frase: `Atestado de ${diaBr(inicio)} a ${diaBr(fim)}: encaminhar ao INSS, que paga de ${diaBr(primeiroDoInss)} em diante.`,
    })),
    ...passadosTardeAoInss(pedido).map(({ funcionarioId, primeiroDoInss, frase }) => ({
      funcionarioId,
      venceEm: somarDias(primeiroDoInss, -1),
      frase,
    })),
    ...afastamentosPorResponder(pedido).map(({ funcionarioId, periodoId, anterior, seriaDoInss, ...datas }) => ({
      funcionarioId,
      venceEm: somarDias(seriaDoInss, -1),
      frase: `${periodoId ? 'Afastamento' : 'Atestado'} ${datasDoAfastamento(datas)}: diga na ficha se é a mesma doença do ${datasDoAfastamento(anterior)}. Se for, o INSS paga de ${diaBr(seriaDoInss)} em diante.`,
    })),
  ]
}

export function prazosDoInss(registros: RegistrosDosAfastamentos): PrazoDoAfastamento[] {
  const { hoje, zerados } = registros
  const ausenciasDe = porPessoa(registros.ausencias)
  const periodosDe = porPessoa(zerados)
  // A follow-up shares the id of its zeroed period, which is how the two are joined further down.
  const acompanhamentos = mapaPorId(registros.acompanhamentos)
  const desde = somarDias(hoje, -DIAS_DE_ACOMPANHAMENTO_DEPOIS_DA_VOLTA)
  // A period with no end counts as running until today, so it stays in; a closed one stays until
  // the follow-up days after its end have passed.
  return zerados
    .filter(({ motivo, fim }) => afastamentoPeloInss(motivo) && (fim || hoje) >= desde)
    .flatMap(periodo => {
      const { id, funcionarioId } = periodo
      // The start is worked out from all the person's absences and periods, not just from this
      // period.
      const inicio = inicioDoPeriodo(periodo, ausenciasDe.get(funcionarioId) ?? [], periodosDe.get(funcionarioId) ?? [])
      // The computed start is spread after the period so that its fields win. A period with no
      // follow-up yet passes inss as undefined.
      const pendencias = pendenciasDoInss({ ...periodo, ...inicio, inss: acompanhamentos.get(id)?.inss }, hoje)
      return pendencias.map(({ venceEm, texto }) => ({ funcionarioId, venceEm, frase: texto }))
    })
}
