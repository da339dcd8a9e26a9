import { passaNosFiltros } from '@nuvem/comum/consulta'
import { semOcultos } from '@nuvem/servidor/acesso'
import type { Banco } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type ComPassado, naData, ultimoDiaEmQue } from '@/data/passado/passado'
import { leituraDe } from '@/sessao/permissoes/ator'
import { leColecaoInteira, SEM_VINCULO } from '@/sessao/permissoes/dados'
import { acesso } from '../../acesso'
import { instanteDaHora, programaEm } from '../../baseamento/janelas'
import type { PontoDeRonda, Ronda } from '../../tipos'

/** De que clientes foi depois, quem a teve não precisa saber. */
const PASSADO = 'anteriores.valor'

type RondaDeAntes = Pick<Ronda, 'nome' | 'clienteId' | 'postoId'> & { rondaId: string; checkpoints?: PontoDeRonda[] }

/** O nome e os pontos que o cliente de então conhecia; os que o seguinte lhe pôs são dele. */
async function comOsPontosDeEntao<R extends Ronda>(banco: Banco, raiz: string, rondas: readonly R[]): Promise<R[]> {
  const guardadas = await banco.buscar<RondaDeAntes>(`${raiz}/rondas_anteriores`, {
    filtros: [['rondaId', 'in', rondas.map(({ id }) => id)]],
  })
  const porRonda = agruparPor(guardadas, ({ rondaId }) => rondaId)
  const lugarDe = ({ clienteId, postoId }: Pick<Ronda, 'clienteId' | 'postoId'>) =>
    `${clienteId ?? ''}/${postoId ?? ''}`
  return rondas.map(ronda => {
    const dela = porRonda.get(ronda.id)?.findLast(um => um.checkpoints && lugarDe(um) === lugarDe(ronda))
    const { nome, checkpoints } = dela ?? ronda
    return { ...ronda, nome, checkpoints }
  })
}

/**
 * Quem só alcança alguns clientes ou postos já não lê a ronda que passou a outro, e as noites de antes ainda são dele: vai só
 * ela como era no último dia em que a leu.
 */
export default funcao({
  entrada: z.object({}),
  quem: quem => leColecaoInteira('rondas', quem) || quem.role === 'Cliente',
  async executar(_, { banco, ator }): Promise<(Ronda & ComPassado)[]> {
    const linhas = leituraDe('rondas').linhas(ator)
    if (!linhas.length) return []
    const alcanca = ({ id, ...dados }: Ronda) => passaNosFiltros(linhas, { id, dados })
    const ocultos = (acesso.rondas?.ocultos?.(ator) ?? []).filter(campo => campo !== PASSADO)
    const raiz = `orgs/${ator.orgId}`
    const todas = await banco.buscar<Ronda & ComPassado>(`${raiz}/rondas`)
    const passaram = todas.flatMap(ronda => {
      const ultimo = ultimoDiaEmQue(ronda, alcanca)
      if (!ultimo) return []
      const fimMs = instanteDaHora(somarDias(ultimo, 1), '')
      const deEntao: Ronda & ComPassado = programaEm(naData(ronda, ultimo), fimMs - 1)
      return {
        ...deEntao,
        programasAnteriores: deEntao.programasAnteriores?.filter(({ ate }) => Date.parse(ate) < fimMs),
        anteriores: deEntao.anteriores?.map(um =>
          um.campo === 'clienteId' && um.valor !== deEntao.clienteId ? { ...um, valor: SEM_VINCULO } : um,
        ),
      }
    })
    return (await comOsPontosDeEntao(banco, raiz, passaram)).map(dela => semOcultos(dela, ocultos) as unknown as Ronda)
  },
})
