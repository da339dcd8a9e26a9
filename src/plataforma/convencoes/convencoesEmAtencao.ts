/*
 * Picks the agreements that need a new term soon or still have pay terms pending, most overdue
 * first. An agreement drops out once the same list holds a later one for the same union and base,
 * so callers need to pass the whole library.
 */
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { mesmaBase } from './mesmaBase'

export interface ConvencaoEmAtencao {
  convencao: ConvencaoDaBiblioteca
  situacao: 'chegando' | 'vencida' | 'economico-pendente'
  /** Negativos depois do dia. */
  diasAte: number
  /** Até quando vale o piso. */
  dataBase: Dia
}

const DIAS_DE_AVISO = 60

/**
 * The strict comparison on the start date keeps an agreement from counting as its own successor.
 */
const temSeguinte = (convencao: ConvencaoDaBiblioteca, convencoes: readonly ConvencaoDaBiblioteca[]) =>
  convencoes.some(
    outra =>
      outra.vigenteDe > convencao.vigenteDe &&
      chaveDoNome(outra.sindicatoLaboral) === chaveDoNome(convencao.sindicatoLaboral) &&
      mesmaBase(outra, convencao),
  )

/** As que pedem uma vigência nova, da mais atrasada para a mais folgada. */
export function convencoesEmAtencao(convencoes: readonly ConvencaoDaBiblioteca[], hoje: Dia): ConvencaoEmAtencao[] {
  return convencoes
    .flatMap((convencao): ConvencaoEmAtencao[] => {
      if (temSeguinte(convencao, convencoes)) return []
      const dataBase = convencao.pisoValeAte || convencao.vigenteAte || ''
      const diasAte = diasEntre(hoje, dataBase)
      // Tested before the 60-day cut, so a pending agreement in force today shows however far off
      // its date is; a null distance becomes 0.
      if (convencao.economicoPendente && convencao.vigenteDe <= hoje && (convencao.vigenteAte ?? hoje) >= hoje)
        return [{ convencao, situacao: 'economico-pendente', diasAte: diasAte ?? 0, dataBase }]
      if (diasAte === null || diasAte > DIAS_DE_AVISO) return []
      return [{ convencao, situacao: diasAte < 0 ? 'vencida' : 'chegando', diasAte, dataBase }]
    })
    .sort((a, b) => a.diasAte - b.diasAte)
}
