import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { batidaSeCorrige, ehEntrada } from '@/escalas/batidas/tiposDeBatida'
import { agruparTurnos, MS_POR_MINUTO } from '@/escalas/batidas/turnosDeBatidas'
import { foraDoContrato } from '../../frequencia/apurarDia'
import type { Batida } from '../../tipos'
import { type BatidaAImportar, minutoDe } from './batidaImportada'
import { PLANTAO_MAIS_LONGO_MIN } from './tiposDasBatidas'

export const noVinculo = ({ admissao, desligamentoEm, contratosAnteriores }: Funcionario, dia: Dia): boolean =>
  !foraDoContrato(dia, { admissao, desligamento: desligamentoEm, contratosAnteriores })

/** Os dias com uma jornada inteira batida num relógio ou celular: a do arquivo seria a mesma, noutro relógio. */
const diasBatidos = (noSistema: readonly Batida[]): Set<Dia> =>
  new Set(
    agruparTurnos(
      noSistema.filter(batida => !batidaSeCorrige(batida)),
      PLANTAO_MAIS_LONGO_MIN,
    ).flatMap(({ dia, aberto, marks }) => (!aberto && ehEntrada(marks[0]!.tipo) ? dia : [])),
  )

/** O que a página pergunta do dia em que uma jornada começou, e o servidor torna a perguntar ao gravar. */
export function porQueODiaNaoEntra(ficha: Funcionario, noSistema: readonly Batida[]) {
  const batidos = diasBatidos(noSistema)
  return (dia: Dia): 'dia-batido' | 'fora-do-vinculo' | null =>
    batidos.has(dia) ? 'dia-batido' : noVinculo(ficha, dia) ? null : 'fora-do-vinculo'
}

/** O dia da entrada que abriu a jornada desta batida: a saída de uma noite é da véspera, ainda que se entre logo noutro turno. */
export function diaDaJornada({ tipo, data }: BatidaAImportar, dela: readonly BatidaAImportar[]): Dia {
  const ms = Date.parse(data)
  const entradas = dela.flatMap(({ tipo, data }) => (ehEntrada(tipo) ? Date.parse(data) : []))
  const veioAntes = (entrada: number) => (ehEntrada(tipo) ? entrada <= ms : minutoDe(entrada) < minutoDe(ms))
  const aberta = entradas.filter(
    entrada => veioAntes(entrada) && ms - entrada <= PLANTAO_MAIS_LONGO_MIN * MS_POR_MINUTO,
  )
  return diaNoFuso(aberta.length ? Math.max(...aberta) : ms)
}
