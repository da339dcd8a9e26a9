import type { Dia } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { diasAjustadosValidos, folgaPelaEscala } from '../jornada/escala'
import type { DiaAjustado, Jornada } from '../tipos'

const porData = (dias: unknown) => new Map(diasAjustadosValidos(dias).map(dia => [dia.data, dia]))
const emOrdem = (dias: Iterable<DiaAjustado>) => [...dias].sort((a, b) => compararTexto(a.data, b.data))

/** O que a escala manda sozinha, sem dia trocado nem escala zerada. */
export const trabalhaPeloPadrao = ({ tipoJornada, diaBase, diasFolga }: Jornada, dia: Dia): boolean =>
  !folgaPelaEscala(dia, { tipoJornada, diaBase, diasFolga })

/** O dia passa para o outro lado; se assim volta a ser o que a escala manda, a troca some. */
export function alternarDia(dias: readonly DiaAjustado[], padrao: Jornada, data: Dia): DiaAjustado[] {
  const trocados = porData(dias)
  const peloPadrao = trabalhaPeloPadrao(padrao, data)
  const trabalha = !(trocados.get(data)?.trabalha ?? peloPadrao)
  if (trabalha === peloPadrao) trocados.delete(data)
  else trocados.set(data, { data, trabalha })
  return emOrdem(trocados.values())
}

/** O que esta pessoa mudou no formulário, por cima do que está guardado agora; no mesmo dia, vale quem gravou antes. */
export function juntarDiasAjustados(
  guardados: unknown,
  aoAbrir: unknown,
  noFormulario: unknown,
): { lista: DiaAjustado[]; mantidos: Dia[] } {
  const agora = porData(guardados)
  const antes = porData(aoAbrir)
  const meus = porData(noFormulario)
  const mantidos: Dia[] = []
  for (const data of new Set([...antes.keys(), ...meus.keys()])) {
    const guardado = agora.get(data)
    const aberto = antes.get(data)
    const meu = meus.get(data)
    if (aberto?.trabalha === meu?.trabalha && aberto?.serie === meu?.serie) continue
    if (guardado?.trabalha !== aberto?.trabalha) {
      if (guardado?.trabalha !== meu?.trabalha) mantidos.push(data)
    } else if (meu) agora.set(data, meu)
    else agora.delete(data)
  }
  return { lista: emOrdem(agora.values()), mantidos: mantidos.sort() }
}

/** Sem os que, do corte em diante, só repetem o que a escala nova já manda. */
export const limparDiasAjustados = (dias: readonly DiaAjustado[], padrao: Jornada, corte: Dia): DiaAjustado[] =>
  dias.filter(({ data, trabalha }) => data < corte || trabalha !== trabalhaPeloPadrao(padrao, data))

/** Os dias da série que já passaram foram vividos, e ficam. */
export const semASerie = (dias: unknown, serieId: string, hoje: Dia): DiaAjustado[] =>
  diasAjustadosValidos(dias).filter(({ data, serie }) => serie !== serieId || data < hoje)
