import { type Dia, diasDoMes, type Mes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { conteudoDoPapel } from '@/data/papel/documentoLayout'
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

/** De que dia fala cada linha do papel; a que não o diz é outro turno do mesmo. */
const DIA_DA_LINHA = /^(?:<[^>]*>)*(\d{2}\/\d{2})/
const O_QUE_O_DIA_DIZ = /\d{1,2}:\d{2}|\d+h\d{2}|Falta(?! justificada)/g

function diasDoPapel(html: string): Map<string, string> {
  const dias = new Map<string, string>()
  let dia = ''
  const [tabela = ''] = conteudoDoPapel(html).split('<tfoot>')
  for (const linha of tabela.split('<tr>').slice(1)) {
    dia = DIA_DA_LINHA.exec(linha)?.[1] ?? dia
    dias.set(dia, [dias.get(dia) ?? '', ...(linha.match(O_QUE_O_DIA_DIZ) ?? [])].join(' '))
  }
  return dias
}

/** O de um espelho publicado antes de se guardar o retrato: os dias em que o papel diz o mesmo que o de agora são os de agora. */
export function retratoDoPapel(mes: Mes, papel: string, deAgora: { papel: string; retrato: string }): string {
  const [antes, agora] = [papel, deAgora.papel].map(diasDoPapel) as [Map<string, string>, Map<string, string>]
  return diasDoMes(mes)
    .map((dia, i) =>
      antes.get(diaEMes(dia)) === agora.get(diaEMes(dia))
        ? deAgora.retrato.slice(i * LETRAS_POR_DIA, (i + 1) * LETRAS_POR_DIA)
        : '-'.repeat(LETRAS_POR_DIA),
    )
    .join('')
}

/** Os dias que já não são o que eram no espelho enviado; nenhum, se ele é de antes de se guardar o retrato. */
export function diasQueMudaram(mes: Mes, enviado: string | undefined, agora: string | undefined): Dia[] {
  if (!enviado || !agora || enviado === agora) return []
  const doDia = (retrato: string, i: number) => retrato.slice(i * LETRAS_POR_DIA, (i + 1) * LETRAS_POR_DIA)
  return diasDoMes(mes).filter((_, i) => doDia(enviado, i) !== doDia(agora, i))
}

export interface EspelhoEntregue {
  competencia: Mes
  retrato?: string
  /** Quando se mandou assinar, ou se publicou. */
  em: unknown
}

/** O que se mandou antes de o mês acabar não tinha o resto dele: só depois é que lhe faltam dias. */
export function mudaramDepoisDe(espelho: EspelhoEntregue, agora: string | undefined, hoje: Dia): Dia[] {
  const { competencia, retrato, em } = espelho
  const doEnvio = competencia >= hoje.slice(0, 7) ? diaNoFuso(em) : ''
  return diasQueMudaram(competencia, retrato, agora).filter(dia => !doEnvio || dia < doEnvio)
}
