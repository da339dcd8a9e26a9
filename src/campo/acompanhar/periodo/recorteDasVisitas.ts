import { abertoNoDia } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Dia } from '@/data/calendario/dias'
import { empresaDaOperacao, passaNaEmpresa } from '@/data/empresa/escopo'
import type { ContratoDaEmpresa } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { naData } from '@/data/passado/passado'
import type { PostoDeAntes } from '@/escalas/postos/servidor/postosQueMudaram.funcao'
import type { ExecucaoVisita } from '../../visitar/tipos'

interface Recorte {
  postos: readonly PostoDeAntes[]
  contratos: readonly ContratoDaEmpresa[]
  /** Vazio, todos. */
  clienteId: string
  empresaId: string
  /** O último dia do período. */
  ate: Dia
}

/**
 * As visitas de um cliente, ou de uma empresa, com os postos que se cobrem. Cada uma é de quem tinha o posto nesse dia, ainda que
 * ele tenha fechado ou passado a outro antes de o período acabar.
 */
export function recortarVisitas<E extends Pick<ExecucaoVisita, 'data' | 'visitas'>>(
  execucoes: readonly E[],
  { postos, contratos, clienteId, empresaId, ate }: Recorte,
): { execucoes: E[]; cobertos: PostoDeAntes[] } {
  const porId = mapaPorId(postos)
  function entra(postoId: string, data: Dia): boolean {
    const posto = porId.get(postoId)
    if (clienteId && (!posto || naData(posto, data).clienteId !== clienteId)) return false
    return !empresaId || passaNaEmpresa(empresaDaOperacao({ postoId, data }, porId, contratos), empresaId)
  }
  const ultimaVisita = new Map<string, Dia>()
  const doRecorte = execucoes.flatMap(execucao => {
    const { data } = execucao
    const visitas = execucao.visitas.filter(({ postoId }) => entra(postoId, data))
    for (const { postoId, chegadaEm } of visitas)
      if (chegadaEm && data > (ultimaVisita.get(postoId) ?? '')) ultimaVisita.set(postoId, data)
    if (!visitas.length) return []
    return visitas.length < execucao.visitas.length ? { ...execucao, visitas } : execucao
  })
  const cobertos = postos.flatMap(posto => {
    const dia = abertoNoDia(posto, ate) && entra(posto.id, ate) ? ate : ultimaVisita.get(posto.id)
    return dia ? naData(posto, dia) : []
  })
  return { execucoes: doRecorte, cobertos }
}
