import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { mudancasOrdenadas } from '@/folha/contrato/vigenciaContratual'
import type { Mesa } from '../../eventos/servidor/mesa'
import { retirarEvento } from '../../eventos/servidor/rascunhos'
import { estaParado } from './porContaPropria'

/** Descarta o S-2206 parado de um dia que deixou de ter mudança de contrato; devolve os descartados. */
export async function descartarS2206DoDia(mesa: Mesa, funcionarioId: string, dia: Dia) {
  const ficha = await mesa.ler<Funcionario>('funcionarios', funcionarioId)
  if (mudancasOrdenadas(ficha?.vigenciasContratuais).some(({ aPartirDe }) => aPartirDe === dia)) return []
  const parados = (await mesa.eventos(['referencia.funcionarioId', '==', funcionarioId])).filter(
    evento => evento.codigo === 'S-2206' && evento.entrada?.dtAlteracao === dia && estaParado(evento),
  )
  for (const evento of parados) await retirarEvento(mesa, evento, 'descartado', 'A mudança foi desfeita na ficha.')
  return parados
}
