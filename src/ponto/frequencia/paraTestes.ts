import { type Dia, somarDias } from '@/data/calendario/dias'
import type { Batida, TipoDeBatida } from '../tipos'

const SIGLAS: Record<string, TipoDeBatida> = { E: 'Entrada', A: 'Saída Almoço', R: 'Retorno Almoço', S: 'Saída' }

/** "E08:00 S17:00:30"; depois de "+", é no dia seguinte. A marca é o id da batida. */
export const batidasDoTexto = (texto: string, dia: Dia = '2026-03-10'): Batida[] =>
  (texto.match(/\S+/g) ?? []).map(marca => {
    const [, amanha, sigla, hora] = /^(\+?)(\w)(.+)$/.exec(marca)!
    const data = new Date(`${somarDias(dia, amanha ? 1 : 0)}T${hora}-03:00`).toISOString()
    return { id: marca, funcionarioId: 'ana', tipo: SIGLAS[sigla!]!, data, metodo: 'facial' }
  })
