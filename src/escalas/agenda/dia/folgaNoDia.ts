import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { diasAjustadosValidos } from '../../jornada/escala'
import { folgaNaData, jornadaNaData } from '../../jornada/jornadaPorData'
import { alternarDia } from '../../lotar/diasAjustados'
import type { Autoria, DiaAjustado, Lotacao } from '../../tipos'

/** A que a agenda deu; a de uma troca se desfaz pela troca. */
export const temFolgaDada = ({ diasAjustados }: Lotacao, dia: Dia): boolean =>
  diasAjustadosValidos(diasAjustados).some(({ data, trabalha, por }) => data === dia && !trabalha && !!por)

interface DiaMudado extends Omit<DiaAjustado, 'por'> {
  /** Só na folga que alguém deu. */
  por?: unknown
}

/** As folgas dadas que não ficaram no lugar de outro dia de trabalho do mesmo mês. O que se repete é a escala da pessoa, e não uma troca. */
export function folgasDadas(dias: readonly DiaMudado[] | undefined): ReadonlySet<Dia> {
  const soUmaVez = (diasAjustadosValidos(dias) as DiaMudado[]).filter(({ serie }) => !serie)
  const porMes = agruparPor(soUmaVez, ({ data }) => data.slice(0, 7))
  return new Set(
    [...porMes.values()].flatMap(doMes => {
      const folgas = doMes.filter(({ trabalha }) => !trabalha).sort((a, b) => Number(!!a.por) - Number(!!b.por))
      const trocadas = doMes.length - folgas.length
      return folgas.slice(trocadas).flatMap(({ data, por }) => (por ? data : []))
    }),
  )
}

interface Pedido {
  dia: Dia
  hoje: Dia
  dar: boolean
  por: Autoria
  /** O turno publicado deste dia sai com a folga. */
  turnoSai?: boolean
}

/** Os dias ajustados depois de dar, ou de retirar, a folga de um dia. */
export function folgaNoDia(
  lotacao: Lotacao,
  { dia, hoje, dar, por, turnoSai }: Pedido,
): { erro: string } | { dias: DiaAjustado[] } {
  if (!ehDiaIso(dia)) return { erro: 'Dia ilegível — nada foi gravado.' }
  if (dia < hoje) return { erro: 'Este dia já passou: o que aconteceu nele se acerta na Frequência da pessoa.' }
  const ajustados = diasAjustadosValidos(lotacao.diasAjustados)
  const jaDada = ajustados.some(({ data, trabalha }) => data === dia && !trabalha)
  if (!dar)
    return jaDada
      ? { dias: alternarDia(ajustados, jornadaNaData(lotacao, dia), dia) }
      : { erro: 'Não há folga dada neste dia para desfazer.' }
  if (jaDada) return { erro: 'A folga deste dia já está dada.' }
  if (folgaNaData(lotacao, dia)) return { erro: 'Pela escala a pessoa já folga neste dia.' }
  const outros = (lado: (data: Dia) => boolean) => ajustados.filter(({ data }) => lado(data))
  const folga = { data: dia, trabalha: false, por, ...(turnoSai && { turnoSaiu: true }) }
  return { dias: [...outros(data => data < dia), folga, ...outros(data => data > dia)] }
}
