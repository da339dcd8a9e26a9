import { type Dia, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import type { Batida, TipoDeBatida } from '../tipos'
import { type ApuracaoDoMes, apurarTurnosDoMes, type MesPorApurar, turnosDaEscala } from './apurarMes'

const DIAS: Record<string, number> = { '': 0, '+': 1, '-': -1 }
const SIGLAS: Record<string, TipoDeBatida> = { E: 'Entrada', A: 'Saída Almoço', R: 'Retorno Almoço', S: 'Saída' }

/**
 * "E08:00 S17:00:30"; depois de "+", é no dia seguinte, e de "-", na véspera. No fim, "m" é a que se digitou, e "x", a que se
 * desconsiderou. A marca é o id.
 */
export const batidasDoTexto = (texto: string, dia: Dia = '2026-03-10'): Batida[] =>
  (texto.match(/\S+/g) ?? []).map(marca => {
    const [, outroDia, sigla, hora] = /^([+-]?)(\w)([\d:]+)/.exec(marca)!
    const data = paraISO(`${somarDias(dia, DIAS[outroDia!]!)}T${hora}`)
    return {
      id: marca,
      funcionarioId: 'ana',
      tipo: SIGLAS[sigla!]!,
      data,
      metodo: marca.endsWith('m') ? 'manual' : 'facial',
      ...(marca.endsWith('x') && { desconsiderada: { por: 'RH', em: '' } }),
    }
  })

type DoMes = Pick<MesPorApurar, 'mes' | 'jornada'> & Partial<MesPorApurar> & { batidas?: readonly Batida[] }

export const apurarMes = ({ batidas = [], ...doMes }: DoMes): ApuracaoDoMes =>
  apurarTurnosDoMes({
    turnosBatidos: turnosDaEscala(batidas, doMes.mes, doMes.jornada),
    ausencias: [],
    opcoes: {},
    ...doMes,
  })
