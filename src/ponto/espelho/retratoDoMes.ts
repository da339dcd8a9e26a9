import { type Dia, diasDoMes, type Mes } from '@/data/calendario/dias'
import { somaDoTexto } from '@/data/texto/somaDoTexto'
import type { FrequenciaDaPessoa } from '../frequencia/frequenciaDaPessoa'

const LETRAS_POR_DIA = 4

/**
 * Um código curto de cada dia do mês: as batidas, as horas e a situação. Vai com o espelho que se manda assinar, e diz depois que
 * dias mudaram.
 */
export function retratoDoMes({ freq, turnosBatidos }: Pick<FrequenciaDaPessoa, 'freq' | 'turnosBatidos'>): string {
  const batidas = new Map<Dia, string>()
  for (const { dia, marks } of turnosBatidos)
    for (const { tipo, data, desconsiderada } of marks)
      if (!desconsiderada) batidas.set(dia, `${batidas.get(dia) ?? ''}|${tipo} ${data.slice(0, 16)}`)
  return freq.dias
    .map(({ data, status, trabalhadoMin }) => {
      // Só os turnos da agenda dizem quem se atrasou, e a lista do mês passa sem eles.
      const situacao = status === 'atraso' ? 'presente' : status
      return somaDoTexto(`${situacao} ${trabalhadoMin}${batidas.get(data) ?? ''}`).slice(-LETRAS_POR_DIA)
    })
    .join('')
}

/** Os dias que já não são o que eram no espelho enviado; nenhum, se ele é de antes de se guardar o retrato. */
export function diasQueMudaram(mes: Mes, enviado: string | undefined, agora: string | undefined): Dia[] {
  if (!enviado || !agora || enviado === agora) return []
  const doDia = (retrato: string, i: number) => retrato.slice(i * LETRAS_POR_DIA, (i + 1) * LETRAS_POR_DIA)
  return diasDoMes(mes).filter((_, i) => doDia(enviado, i) !== doDia(agora, i))
}
